/*
 * Replays its own parts in OnEnable and works out when each further object is due; OnUpdate then
 * switches each on once. Where such an object has a ReplayTweener too, that one is enabled and
 * carries the chain on.
 */
#include "anim/ReplayTweener.h"

#include <numeric>

#include "engine/base/Time.h"

void ReplayTweener::Describe(engine::Fields& fields) {
    fields.Add("anims", &ReplayTweener::anims).Add("durations", &ReplayTweener::durations);
}

void ReplayTweener::OnEnable() {
    if (tweeners.empty()) {
        tweeners = Owner().GetAll<engine::Tween>();
        particles = Owner().GetAll<engine::ParticleSystem>();
    }
    starTime = engine::Time::SinceStart();
    m_delys.resize(durations.size());
    // Durations of 0.5 and 0.3 become 0.5 and 0.8 since the start.
    std::partial_sum(durations.begin(), durations.end(), m_delys.begin());
    for (const auto& tween : tweeners)
        if (tween) tween->Restart();
    for (const auto& system : particles)
        if (system) system->Play(false);
    // Without further objects there is nothing to wait for, so the updates end until it is enabled
    // again.
    if (m_delys.empty()) SetEnabled(false);
}

void ReplayTweener::OnUpdate() {
    const double passed = engine::Time::SinceStart() - starTime;
    for (size_t i = 0; i < m_delys.size() && i < anims.size(); ++i) {
        if (m_delys[i] <= 0 || m_delys[i] >= passed) continue;
        // Marks it as done, so that later frames don't switch it on again.
        m_delys[i] = 0;
        if (!anims[i]) continue;
        anims[i].SetActive(true);
        if (const auto next = anims[i].Get<ReplayTweener>()) next->SetEnabled(true);
    }
}
