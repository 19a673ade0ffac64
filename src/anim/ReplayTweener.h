// Plays every tween and particle system of its object from the beginning each time it is enabled, and then switches on
// further objects one after another. Chained parts of an effect carry one each.
#pragma once

#include <vector>

#include "engine/scene/ParticleSystem.h"
#include "engine/scene/Tween.h"

class ReplayTweener : public engine::Component {
public:
    std::vector<engine::Object> anims;
    // Seconds from one of them to the next. A first one of 0 leaves that object off.
    std::vector<float> durations;

    static void Describe(engine::Fields& fields);
    void OnEnable() override;
    void OnUpdate() override;

private:
    double starTime = 0;
    std::vector<float> m_delys;  // since the start; 0 once done
    std::vector<engine::Ref<engine::Tween>> tweeners;
    std::vector<engine::Ref<engine::ParticleSystem>> particles;
};
