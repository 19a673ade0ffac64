// The window before a level: its number, what it asks for, the stars won so far, and the boosters that the player may
// take along. Play costs a heart.
//
//     LevelKind::Road().Choose(12);
//     LoginState::Instance->PopUpStageInfo();
#pragma once

#include <array>
#include <optional>

#include "core/PurchasedItem.h"
#include "engine/scene/Button.h"
#include "engine/scene/Label.h"
#include "engine/scene/Sprite.h"
#include "levelui/FreeItemOffer.h"
#include "ui/LowerPanel.h"
#include "ui/UIWindow.h"

class UIStageInfo : public UIWindow, public LowerPanel {
public:
    void OnCreate() override;
    void OnShow() override;
    void OnRecordChanged() override;
    void OnHide() override;
    using UIWindow::OnShowEffectPlayOver;
    void OnShowEffectPlayOver(const std::string& effectName) override;
    void OnUpdate() override;
    bool HasEnded() override;
    void OnCloseWindow() override;

    bool HasTimeStages() const override;
    void ShowTimeStages() override;
    void ShowRanks() override;

private:
    struct Slot {
        PurchasedItem item;
        engine::Ref<engine::Button> button;
        engine::Ref<engine::Label> count;
        engine::Ref<engine::Sprite> state;
        bool isFree = false;
    };

    void ChangeBottom(UIWindow* panel);
    void ShowLook();
    void ShowStars();
    void ShowTargets();
    void RefreshAllItems();
    void RefrushItems(int slot);
    void OnUseItem(int slot);
    void OnPlayClicked();
    void StartFromMap();

    std::array<Slot, 3> m_slots;
    std::array<engine::Object, 4> m_collectTarget;
    std::optional<FreeItemOffer> m_freeItem;
    UIWindow* m_popBottom = nullptr;
    bool m_hasClickPlay = false;
    int m_shownStage = 0;
    int m_collectcount = 0;
    int m_starCount = 0;
};
