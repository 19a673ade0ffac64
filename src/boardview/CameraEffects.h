// What blasts do to the whole picture of the board: it shakes, waves run over it, and the eye is drawn to a point.
#pragma once

#include "engine/scene/Camera.h"

class CameraEffects {
public:
    CameraEffects();

    // Strengths are in tenths of the screen.
    void Shake(float x, float y, float speed, float seconds, float delay);
    void ShockWave(engine::Vector3 world);
    // Comes in, then goes; below 0 the picture is drawn outwards.
    void Focus(engine::Vector3 world, float startSeconds, float endSeconds, float intensity, float delay);

    void Update(float seconds);
    void Clear();

private:
    enum class Kind { Shake, ShockWave, Focus };
    struct Running {
        Kind kind;
        float time;  // below 0 until it begins
        float length;
        engine::Vector2 point;  // of the picture, or how far it shakes
        float strength;         // of the focus, or the speed of the shake
        float rise = 0;         // seconds until the focus is complete
    };

    void Add(const Running& effect);
    engine::Vector2 PointOf(engine::Vector3 world) const;

    engine::Ref<engine::Camera> m_camera;
    std::vector<Running> m_running;
};
