// Shows on its label how much time a named count-down has left ("51:04:05").
//
//     GetChildComponent<CountDownLabel>("Time")->Show("FreeSpin", CountDownManager::CountDownType::Local);
#pragma once

#include "core/CountDownManager.h"
#include "engine/scene/Label.h"

class CountDownLabel : public engine::Component {
public:
    void Show(const std::string& countDown, CountDownManager::CountDownType clock);

    static void Describe(engine::Fields& fields);
    void OnUpdate() override;

private:
    std::string m_countDown;
    CountDownManager::CountDownType m_clock = CountDownManager::CountDownType::Local;
    int64_t m_shownSeconds = -1;
};
