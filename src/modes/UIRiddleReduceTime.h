// A riddle's box that is opening: how long it takes, and what shortens that.
#pragma once

#include "engine/scene/Label.h"
#include "ui/UIWindow.h"

class UIRiddleReduceTime : public UIWindow {
public:
    void OnCreate() override;
    void OnShow() override;
    void OnUpdate() override;

private:
    void ShowHelpers();
    void ShowPrice();
    void OnOpenImmediate();

    engine::Ref<engine::Label> m_timeCountDown;
    int m_shownPrice = 0;
};
