// Shows on its label how much time is left ("51:04:05"). Where that has a tween of its size, it throbs in the last
// minute.
//
//     GetChildComponent<CountDownLabel>("Time")->Show([] { return WinningStreak::Instance->GetActiveCountDown(); });
#pragma once

#include "engine/base/DateTime.h"
#include "engine/base/Life.h"
#include "engine/scene/Component.h"

class CountDownLabel : public engine::Component {
public:
    void Show(engine::Callback<engine::TimeSpan()> left) { m_left = std::move(left); }

    void OnUpdate() override;

private:
    engine::Callback<engine::TimeSpan()> m_left;
    int64_t m_shownSeconds = -1;
};
