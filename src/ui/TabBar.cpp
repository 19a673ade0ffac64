/*
 * Connects the numbered tab buttons with one action and slides a frame to the chosen tab; Bind has
 * to run before the other methods.
 */
#include "ui/TabBar.h"

#include "engine/scene/Label.h"

void TabBar::Bind(UIWindow& window, int count, const std::function<void(int tab)>& onTap) {
    // Objects are numbered from 1, the action's tabs from 0.
    for (int i = 0; i < count; ++i)
        m_tabs.push_back(window.AddButtonClick("TabBtn" + std::to_string(i + 1), [onTap, i] { onTap(i); }));
    m_slidePos = window.GetChildComponent<engine::TweenPosition>("SlideBtn");
}

void TabBar::Choose(int tab) const {
    for (int i = 0; i < static_cast<int>(m_tabs.size()); ++i) {
        m_tabs[i]->SetTakesTaps(i != tab);
        m_tabs[i]->Owner().Get<engine::TweenScale>()->Play(i == tab);
    }
    // Starting where the frame is now avoids a jump when it is still sliding.
    const engine::Vector3 from = m_slidePos->Owner().LocalPosition();
    m_slidePos->From = from;
    m_slidePos->To = {m_tabs[tab]->Owner().LocalPosition().x, from.y, from.z};
    m_slidePos->Restart();
}

void TabBar::ShowCount(int tab, int count) const {
    const auto label = m_tabs[tab]->Owner().Get<engine::Label>("Count");
    label->SetText(count);
    label->Owner().Parent().SetActive(count > 0);
}
