// An effect made of particles, and of whatever tweens and clips its template has besides.
#pragma once

#include "anim/EffectBase.h"
#include "anim/EffectParts.h"

class ParticleEffect : public EffectBase {
public:
    engine::Ref<engine::ParticleSystem> Particle() const { return particle; }
    float GetDuration() const override;

protected:
    void InitData() override;
    void PlayEffect() override { m_parts->Play(); }
    void StopEffect() override { m_parts->Stop(); }
    bool CanRecovery() const override;

private:
    engine::Ref<engine::ParticleSystem> particle;  // on the effect's own object
    engine::Ref<EffectParts> m_parts;
};
