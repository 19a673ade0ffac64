/*
 * Gathers the particle systems, tweens and clips of one effect object and drives them together. Of
 * looks for the component on the object and fills the three lists only when it has to add it, so a
 * part that is added later is not in them. The other methods walk these lists and search nothing.
 */
#include "anim/EffectParts.h"

#include <algorithm>

EffectParts& EffectParts::Of(engine::Object effect) {
    if (const engine::Ref<EffectParts> known = effect.Get<EffectParts>()) return *known;
    EffectParts& parts = *effect.Add<EffectParts>();
    effect.GetAll(parts.m_particles);
    effect.GetAll(parts.m_tweens);
    effect.GetAll(parts.m_clips);
    return parts;
}

void EffectParts::Play() const {
    for (const auto& system : m_particles)
        if (system) system->Play(false);
    for (const auto& tween : m_tweens)
        if (tween) tween->Restart();
    for (const auto& clip : m_clips)
        if (clip) clip->Play();
}

void EffectParts::Warm() const {
    for (const auto& system : m_particles) {
        system->Play(false);
        system->StopEmitting(false);
    }
    for (const auto& clip : m_clips)
        if (clip->Default) {
            clip->Play();
            clip->Rewind();
            clip->Stop();
        }
}

void EffectParts::Stop() const {
    for (const auto& system : m_particles)
        if (system) system->StopEmitting(false);
    for (const auto& clip : m_clips)
        if (clip) clip->Stop();
}

bool EffectParts::IsPlaying() const {
    // A part that is switched off, itself or by a parent, can't keep the effect busy.
    const auto isSeen = [](const auto& part) { return part && part->Owner().IsActiveInHierarchy(); };
    return std::any_of(m_particles.begin(), m_particles.end(),
                       [&](const auto& system) { return isSeen(system) && system->IsPlaying(); }) ||
           std::any_of(m_tweens.begin(), m_tweens.end(),
                       [&](const auto& tween) {
                           // A tween that plays once counts for as long as it is enabled.
                           return isSeen(tween) && tween->IsEnabled() && tween->Style == engine::TweenStyle::Once;
                       }) ||
           std::any_of(m_clips.begin(), m_clips.end(),
                       [&](const auto& clip) { return isSeen(clip) && clip->IsPlaying(); });
}

// A delay of 0.2 and a duration of 0.5 beside a clip of 0.6 seconds give 0.7. Particles add
// nothing, and without tweens and clips it is 0.
float EffectParts::Length() const {
    float seconds = 0;
    for (const auto& tween : m_tweens)
        if (tween) seconds = std::max(seconds, tween->Delay + tween->Duration);
    for (const auto& clip : m_clips)
        if (clip) seconds = std::max(seconds, clip->Length());
    return seconds;
}
