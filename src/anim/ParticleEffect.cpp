/*
 * Runs an effect through the EffectParts of its object; one without an object is finished at once
 * and lasts 0 seconds.
 */
#include "anim/ParticleEffect.h"

void ParticleEffect::InitData() {
    particle = effectObj.Get<engine::ParticleSystem>();
    m_parts = &EffectParts::Of(effectObj);
}

bool ParticleEffect::CanRecovery() const {
    return !effectObj || (delay <= 0 && !m_parts->IsPlaying());
}

float ParticleEffect::GetDuration() const {
    if (!effectObj) return 0;
    // A system on the object itself decides alone, even where a tween takes longer.
    return particle ? particle->Duration : m_parts->Length();
}
