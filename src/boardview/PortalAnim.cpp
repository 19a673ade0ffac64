#include "boardview/PortalAnim.h"

#include "engine/base/Time.h"

namespace {

constexpr float Period = 2;
constexpr float RingInterval = 0.5f;
constexpr float Highest = -35, Deepest = -60;
constexpr float Smallest = 0.1f;

}  // namespace

void PortalAnim::OnCreate() {
    for (size_t i = 0; i < m_rings.size(); ++i)
        m_rings[i] = Owner().Get<engine::Widget>("Ring" + std::to_string(i + 1));
    m_startTime = engine::Time::SinceStart();
}

void PortalAnim::OnUpdate() {
    const float time = static_cast<float>(std::fmod(engine::Time::SinceStart() - m_startTime, Period));
    float phase = isStartPortal ? time : Period - time;
    for (const engine::Ref<engine::Widget>& ring : m_rings) {
        const float part = phase / Period;
        const float height = engine::Lerp(Highest, Deepest, part);
        const engine::Object object = ring->Owner();
        object.SetLocalScale(engine::Lerp(Smallest, 1, part));
        object.SetLocalPosition({0, isStartPortal ? height : -height});
        ring->SetAlpha(std::min({1.0f, 2 * phase, 2 * (Period - phase)}));
        phase = std::fmod(phase + RingInterval, Period);
    }
}
