/*
 * Keeps a short list of timed effects and rebuilds the camera's own list from it on each Update.
 * Shake, ShockWave and Focus only queue an entry, so nothing reaches the camera before the next
 * Update. An entry's time starts at minus its delay, shows from zero on, and the entry is dropped
 * once its time reaches its length.
 */
#include "boardview/CameraEffects.h"

#include "engine/render/Screen.h"
#include "engine/scene/Scene.h"

namespace {

constexpr float WaveSeconds = 0.7f;
// More at a time are lost in the noise.
constexpr size_t MostEffects = 6;
// The pieces must stay readable while the eye is drawn to a point.
constexpr float FocusStrength = 0.3f;

}  // namespace

CameraEffects::CameraEffects() {
    m_camera = engine::Scene::FindAny(engine::ScreenRoot::GameName).Get<engine::ScreenRoot>()->ViewCamera;
    m_camera->Effects.reserve(MostEffects);
    m_running.reserve(MostEffects);
}

// Both axes in screen widths, as the effects take it.
engine::Vector2 CameraEffects::PointOf(engine::Vector3 world) const {
    const float width = static_cast<float>(engine::Screen::Width());
    return {0.5f + world.x / width, 0.5f + world.y / width};
}

void CameraEffects::Add(const Running& effect) {
    // When the list is full the newcomer is dropped, and those already running go on.
    if (m_running.size() < MostEffects) m_running.push_back(effect);
}

void CameraEffects::Shake(float x, float y, float speed, float seconds, float delay) {
    Add({Kind::Shake, -delay, seconds, {x, y}, speed});
}
void CameraEffects::ShockWave(engine::Vector3 world) {
    Add({Kind::ShockWave, 0, WaveSeconds, PointOf(world), 0});
}
void CameraEffects::Focus(engine::Vector3 world, float startSeconds, float endSeconds, float intensity, float delay) {
    Add({Kind::Focus, -delay, startSeconds + endSeconds, PointOf(world), intensity, startSeconds});
}

void CameraEffects::Update(float seconds) {
    if (m_running.empty()) return;
    m_camera->Effects.clear();
    for (size_t i = 0; i < m_running.size();) {
        Running& effect = m_running[i];
        effect.time += seconds;
        if (effect.time >= effect.length) {
            m_running.erase(m_running.begin() + static_cast<std::ptrdiff_t>(i));
            continue;
        }
        // Step on before a waiting effect is skipped, or the loop would stay on it forever.
        ++i;
        if (effect.time < 0) continue;
        if (effect.kind == Kind::Shake) {
            // Squared below, so halfway through only a quarter of the shake is left.
            const float left = 1 - effect.time / effect.length;
            m_camera->Effects.push_back(
                engine::ShakeEffect{effect.strength, effect.point.x * left * left, effect.point.y * left * left});
        } else if (effect.kind == Kind::ShockWave) {
            m_camera->Effects.push_back(engine::ShockWaveEffect{effect.time, effect.point});
        } else {
            // With a rise of 0.2 and a length of 1, the strength is half at 0.1 and half again at
            // 0.6. A rise of 0 goes straight to the second branch and is never divided by.
            const float part = effect.time < effect.rise
                                   ? effect.time / effect.rise
                                   : 1 - (effect.time - effect.rise) / (effect.length - effect.rise);
            m_camera->Effects.push_back(engine::RadialBlurEffect{effect.strength * part * FocusStrength, effect.point});
        }
    }
}

void CameraEffects::Clear() {
    m_running.clear();
    m_camera->Effects.clear();
}
