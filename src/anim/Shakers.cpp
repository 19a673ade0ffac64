/*
 * Both shakers work alike: a request stores its values and the start time and raises a flag, and
 * OnUpdate moves or scales the object until the time is up, then restores it. Another request is
 * accepted only after that.
 */
#include "anim/Shakers.h"

#include <algorithm>

#include "core/Timer.h"
#include "engine/base/Log.h"
#include "engine/base/Random.h"
#include "engine/base/Time.h"

void UIShaker::AddAShake(float level, float time, float frequency) {
    if (m_bStart) return;
    m_bStart = true;
    m_shakeStartTime = Timer::GetSysTimeSinceStartUp();
    // Lets the first change come without waiting for an interval.
    m_lastShakeTime = 0;
    m_shakeTime = time;
    m_shakeLevel = level;
    // 20 changes a second give 0.05 seconds.
    m_shakeInterval = 1 / frequency;
    m_lastShakeDir = 1;
}

void UIShaker::MoveTo(engine::Vector2 offset) {
    // Adds only the difference to the last offset: from 10 to -10 it moves by -20. So whatever
    // else moves the object meanwhile is kept, and an offset of zero takes out the shake alone.
    Owner().SetLocalPosition(Owner().LocalPosition() + engine::Vector3(offset - m_lastShakePos));
    m_lastShakePos = offset;
}

void UIShaker::OnUpdate() {
    if (!m_bStart) return;
    const double now = Timer::GetSysTimeSinceStartUp();
    if (now - m_shakeStartTime >= m_shakeTime) {
        MoveTo({});
        m_bStart = false;
    } else if (now - m_lastShakeTime > m_shakeInterval) {
        constexpr float Aside = 10, Up = 20;
        m_lastShakeTime = now;
        m_lastShakeDir = -m_lastShakeDir;
        const auto side = static_cast<float>(engine::Random::Range(-1, 1));
        // The direction was flipped just before, so a shake of level 0.5 goes to -10 first, then
        // to 10.
        MoveTo({m_shakeLevel * side * Aside, m_shakeLevel * static_cast<float>(m_lastShakeDir) * Up});
    }
}

void UICameraShaker::Shake(float duration, float power, int shakeLevel) {
    if (m_isShake) return;
    if (power > 1 || power < 0) return engine::Log::Error("震动值的范围是(1,0)");
    m_duration = duration;
    m_startShakeTime = Timer::GetSysTimeSinceStartUp();
    m_currCamSize = 1;
    // A power of 0.3 zooms to a size of 0.7.
    m_targetCamSize = 1 - power;
    m_level = shakeLevel;
    m_isShake = true;
}

void UICameraShaker::OnCreate() {
    m_camera = Owner().Get<engine::Camera>();
    if (!m_camera) engine::Log::Error("这个脚本必须挂在摄像机下!");
}

// A smaller camera sees less, and that larger.
void UICameraShaker::Show(float size) {
    constexpr float Smallest = 0.01f;
    m_currCamSize = size;
    // A power of 1 aims at size 0, and a scale of 0 would flatten everything.
    const float scale = std::max(size, Smallest);
    if (m_camera) m_camera->Owner().SetLocalScale({scale, scale, 1});
}

void UICameraShaker::OnUpdate() {
    if (!m_isShake) return;
    const double time = Timer::GetSysTimeSinceStartUp() - m_startShakeTime;
    // Level 2 changes the size by 2 a second, so a power of 0.3 is reached after 0.15 seconds.
    const float step = static_cast<float>(engine::Time::FrameTime()) * static_cast<float>(m_level);
    if (time >= m_duration) {
        m_isShake = false;
        // Slow steps may not have come back to full size by now, so it is set outright.
        Show(1);
    } else if (time < m_duration / 2) {
        // The first half zooms in and waits at the target; the second goes back.
        Show(std::max(m_currCamSize - step, m_targetCamSize));
    } else {
        Show(std::min(m_currCamSize + step, 1.0f));
    }
}
