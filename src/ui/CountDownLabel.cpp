#include "ui/CountDownLabel.h"

void CountDownLabel::Show(const std::string& countDown, CountDownManager::CountDownType clock) {
    m_countDown = countDown;
    m_clock = clock;
    m_shownSeconds = -1;
    OnUpdate();
}

void CountDownLabel::OnUpdate() {
    if (m_countDown.empty() || CountDownManager::Instance == nullptr) return;
    const engine::TimeSpan left = CountDownManager::Instance->GetCountDownValue(m_countDown, m_clock);
    const int64_t seconds = std::max<int64_t>(0, left.Ticks / engine::TimeSpan::PerSecond);
    if (std::exchange(m_shownSeconds, seconds) == seconds) return;
    Owner().Get<engine::Label>()->SetText(CountDownManager::Instance->GetCountDownStr(m_countDown, m_clock));
}

void CountDownLabel::Describe(engine::Fields& fields) {
    fields.Add("countDown", &CountDownLabel::m_countDown)
        .Add("clock", &CountDownLabel::m_clock, {"Local", "LocalUTC", "Server"});
}
