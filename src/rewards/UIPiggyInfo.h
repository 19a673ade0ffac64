// The piggy bank as its button on the map shows it: how much is in it, what lies on top, and when it can be opened.
#pragma once

#include <array>

#include "engine/scene/Label.h"
#include "engine/scene/Sprite.h"
#include "engine/scene/Tween.h"
#include "ui/UIWindow.h"

class UIPiggyInfo : public UIWindow {
public:
    void OnCreate() override;
    void OnShow() override;
    void OnRecordChanged() override { RefreshView(); }
    void OnHide() override;
    void OnUpdate() override;
    bool HasEnded() override;

private:
    struct Slot {
        engine::Ref<engine::Sprite> item;
        engine::Object mark;  // in its place while the bank can't be opened
        engine::Ref<engine::Label> count;
    };

    void RefreshView();
    void ShowRewards();
    void ShowCoins();
    void ShowCountDown();
    void ShowItemTip(const Slot& slot);
    void OnOpenClicked();

    std::array<Slot, 3> m_slots;
    engine::Ref<engine::Label> m_countDown;
    engine::Ref<engine::TweenScale> m_tip;
};
