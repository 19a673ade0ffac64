// Small components that keep scenery alive: layers that drift, lights, pictures that follow the phone's tilt.
#pragma once

#include "engine/scene/Label.h"

// A picture that shifts with the tilt of the device, inside a box around its parent's middle. A sprite grows by that
// box, so that its edges are never seen.
class MoveWithGravity : public engine::Component {
public:
    float Width = 100, Up = 100, Down = 100;
    bool bInvert = false;
    bool bScale = true;

    static void Describe(engine::Fields& fields);
    void OnCreate() override;
    void OnUpdate() override;
};

// A layer of the challenge's running scene; it comes in again on the right when it has left on the left.
class LayerMovement : public engine::Component {
public:
    static inline float SceneMoveSpeed = 0;  // of the whole scene; the challenge sets it

    float speed = 0;  // of this layer; negative ones run to the left
    float StartX = 510, EndX = -510;

    static void Describe(engine::Fields& fields);
    void OnUpdate() override;
};

class LightMover : public engine::Component {
public:
    engine::Vector3 WindDirction{10, 10, 10};  // units a second

    static void Describe(engine::Fields& fields);
    void OnUpdate() override;
};

// Stays upright while its parent turns.
class AutoHeadUp : public engine::Component {
public:
    void OnUpdate() override;
};

// Hides what a device with little memory can do without.
class AutoHide : public engine::Component {
public:
    bool hideWhenLowMem = false;

    static void Describe(engine::Fields& fields);
    void OnCreate() override;
};

// Sets the frame rate that the game aims at, and shows the one it reaches.
class FrameUpdate : public engine::Component {
public:
    int FPS = 60;
    engine::Ref<engine::Label> m_Text;

    static void Describe(engine::Fields& fields);
    void OnCreate() override;
    void OnUpdate() override;

private:
    int m_FpsAccumulator = 0;
    double m_FpsNextPeriod = 0;
};
