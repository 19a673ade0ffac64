// Poses as an ad: it covers the screen, and goes when the player closes it.
#pragma once

#include "engine/scene/Label.h"
#include "ui/UIWindow.h"

class UIMockADS : public UIWindow {
public:
    static void MockADS(const std::string& ads);
    void SetText(const std::string& text) { m_message->SetText(text); }

    void OnCreate() override;
    void OnHide() override;
    // Like that of a real one.
    bool OnBackKey() override { return true; }

private:
    engine::Ref<engine::Label> m_message;
};
