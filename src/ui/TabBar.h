// The tabs of a window, "TabBtn1" and so on, and the frame "SlideBtn" that moves to the chosen one: see
// assets/windows/Parts/Tab.xml.
#pragma once

#include <functional>
#include <vector>

#include "engine/scene/Button.h"
#include "engine/scene/Tween.h"
#include "ui/UIWindow.h"

class TabBar {
public:
    // The action runs at each tap on a tab that isn't chosen; the window then chooses it.
    void Bind(UIWindow& window, int count, const std::function<void(int tab)>& onTap);
    void Choose(int tab) const;
    // How many things wait in a tab.
    void ShowCount(int tab, int count) const;

private:
    std::vector<engine::Ref<engine::Button>> m_tabs;
    engine::Ref<engine::TweenPosition> m_slidePos;
};
