// The parts of a pooled effect that play. Every copy finds them once.
#pragma once

#include <vector>

#include "engine/scene/Clip.h"
#include "engine/scene/ParticleSystem.h"
#include "engine/scene/Tween.h"

class EffectParts : public engine::Component {
public:
    // Of the effect's own object; they are found here the first time.
    static EffectParts& Of(engine::Object effect);

    // From the beginning.
    void Play() const;
    // Takes what playing needs, ahead of time.
    void Warm() const;
    // Particles live out.
    void Stop() const;
    // Tweens that go on for ever don't count.
    bool IsPlaying() const;
    // Until the last tween or clip ends.
    float Length() const;

private:
    std::vector<engine::Ref<engine::ParticleSystem>> m_particles;
    std::vector<engine::Ref<engine::Tween>> m_tweens;
    std::vector<engine::Ref<engine::ClipPlayer>> m_clips;
};
