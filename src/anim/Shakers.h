// Short shakes of windows, and of a camera by its zoom. A request while one runs is dropped.
#pragma once

#include "engine/scene/Camera.h"

// Shakes its object up and down.
class UIShaker : public engine::Component {
public:
    // Strength (0.3 to 0.6 for an ordinary one), seconds, and changes a second.
    void AddAShake(float level, float time, float frequency);

    void OnUpdate() override;

private:
    void MoveTo(engine::Vector2 offset);

    bool m_bStart = false;
    double m_shakeStartTime = 0, m_lastShakeTime = 0;
    float m_shakeTime = 0, m_shakeLevel = 0, m_shakeInterval = 0;
    engine::Vector2 m_lastShakePos;  // how far it stands from its place
    int m_lastShakeDir = 1;
};

// Zooms the 2D camera on its object in and out again.
class UICameraShaker : public engine::Component {
public:
    // The power, 0 to 1, is how far it zooms in; the level is the speed, in that measure a second.
    void Shake(float duration, float power, int shakeLevel);

    void OnCreate() override;
    void OnUpdate() override;

private:
    void Show(float size);

    engine::Ref<engine::Camera> m_camera;
    bool m_isShake = false;
    double m_startShakeTime = 0;
    float m_duration = 0, m_currCamSize = 1, m_targetCamSize = 1;
    int m_level = 0;
};
