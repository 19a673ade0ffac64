/*
 * Asks the callback given to Show for the time left on each update, and writes the label only when
 * the whole second changes.
 */
#include "ui/CountDownLabel.h"

#include "core/StringHelper.h"
#include "engine/scene/Label.h"
#include "engine/scene/Tween.h"

void CountDownLabel::OnUpdate() {
    constexpr int64_t LastMinute = 60;
    if (!m_left || m_left.Ended()) return;
    const engine::TimeSpan left = std::max(m_left(), engine::TimeSpan());
    const int64_t seconds = left.Ticks / engine::TimeSpan::PerSecond;
    // The start value -1 matches no clamped second, so the first one is written.
    if (std::exchange(m_shownSeconds, seconds) == seconds) return;
    Owner().Get<engine::Label>()->SetText(StringHelper::GetTimeCountDownString(left));
    const auto throb = seconds < LastMinute ? Owner().Get<engine::TweenScale>() : nullptr;
    if (throb) throb->Restart();
}
