// A question about the player's identity, with two answers.
#pragma once

#include <utility>

#include "ui/UIWindow.h"
#include "ui/UIWindowManager.h"

class UIFacebookSwitchNotice : public UIWindow {
public:
    // One of the two calls runs, once, when the player has answered.
    static void ShowNotice(engine::Call ok, engine::Call cancel) {
        auto* window = UIWindowManager::Singleton->GetUIWindow<UIFacebookSwitchNotice>();
        window->m_ok = std::move(ok);
        window->m_cancel = std::move(cancel);
        window->PopUp(false);
    }

    void OnCreate() override {
        UIWindow::OnCreate();
        AddButtonClick("OKBtn", [this] { Answer(m_ok); });
        AddButtonClick("CancelBtn", [this] { Answer(m_cancel); });
    }

private:
    void Answer(engine::Call& action) {
        Close();
        std::exchange(action, {})();
    }

    engine::Call m_ok, m_cancel;
};
