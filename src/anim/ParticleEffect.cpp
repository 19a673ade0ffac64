#include "anim/ParticleEffect.h"

#include <algorithm>

void ParticleEffect::InitData() {
    particle = effectObj.Get<engine::ParticleSystem>();
}

void ParticleEffect::PlayEffect() {
    particles = effectObj.GetAll<engine::ParticleSystem>();
    m_tweens = effectObj.GetAll<engine::Tween>();
    m_clips = effectObj.GetAll<engine::ClipPlayer>();
    for (const auto& system : particles) system->Play(false);
    for (const auto& tween : m_tweens) tween->Restart();
    for (const auto& clip : m_clips) clip->Play();
}

void ParticleEffect::StopEffect() {
    for (const auto& system : particles)
        if (system) system->StopEmitting(false);
    for (const auto& clip : m_clips)
        if (clip) clip->Stop();
}

bool ParticleEffect::CanRecovery() const {
    if (!effectObj) return true;
    if (delay > 0) return false;
    const auto isSeen = [](const auto& part) { return part && part->Owner().IsActiveInHierarchy(); };
    return std::none_of(particles.begin(), particles.end(),
                        [&](const auto& system) { return isSeen(system) && system->IsPlaying(); }) &&
           std::none_of(m_tweens.begin(), m_tweens.end(),
                        [&](const auto& tween) {
                            return isSeen(tween) && tween->IsEnabled() && tween->Style == engine::TweenStyle::Once;
                        }) &&
           std::none_of(m_clips.begin(), m_clips.end(),
                        [&](const auto& clip) { return isSeen(clip) && clip->IsPlaying(); });
}

float ParticleEffect::GetDuration() const {
    if (!effectObj) return 0;
    if (particle) return particle->Duration;
    float seconds = 0;
    for (const auto& tween : effectObj.GetAll<engine::Tween>())
        seconds = std::max(seconds, tween->Delay + tween->Duration);
    for (const auto& clip : effectObj.GetAll<engine::ClipPlayer>()) seconds = std::max(seconds, clip->Length());
    return seconds;
}
