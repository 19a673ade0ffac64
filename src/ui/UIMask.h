// A mask over the whole screen, at a depth of the caller's choice.
#pragma once

#include "engine/scene/Panel.h"
#include "ui/UIWindow.h"

class UIMask : public UIWindow {
public:
    void ShowMask(int depth) {
        if (m_maskPanel) m_maskPanel->SetDepth(depth);
        ShowWindow();
    }

    void OnCreate() override {
        UIWindow::OnCreate();
        m_maskPanel = mUIObject.Get<engine::Panel>();
    }

private:
    engine::Ref<engine::Panel> m_maskPanel;
};
