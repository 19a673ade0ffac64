// An effect made of particles, and of whatever tweens and clips its template has besides.
#pragma once

#include <vector>

#include "anim/EffectBase.h"
#include "engine/scene/Clip.h"
#include "engine/scene/ParticleSystem.h"
#include "engine/scene/Tween.h"

class ParticleEffect : public EffectBase {
public:
    engine::Ref<engine::ParticleSystem> Particle() const { return particle; }
    float GetDuration() const override;

protected:
    void InitData() override;
    void PlayEffect() override;
    void StopEffect() override;
    bool CanRecovery() const override;

private:
    engine::Ref<engine::ParticleSystem> particle;  // on the effect's own object
    std::vector<engine::Ref<engine::ParticleSystem>> particles;
    std::vector<engine::Ref<engine::Tween>> m_tweens;
    std::vector<engine::Ref<engine::ClipPlayer>> m_clips;
};
