// The screen of a riddle, over the map: its next box, what that needs, and the three boards. Below it lies
// UIRiddleBottom with all that the boxes give. RiddleManager::OnRiddleStageClick opens it.
#pragma once

#include <array>

#include "engine/scene/Button.h"
#include "engine/scene/Label.h"
#include "modes/RiddleManager.h"
#include "ui/UIWindow.h"

class UIRiddle : public UIWindow {
public:
    UIAnchor GetDefaultAnchor() const override { return UIAnchor::Top; }
    bool OnBackKey() override;

    void OnCreate() override;
    void OnShow() override;
    void OnHide() override;
    void OnUpdate() override;
    void OnRecordChanged() override { Refresh(); }

    // Shows everything as it stands.
    void Refresh();

private:
    using LevelState = RiddleManager::LevelState;

    void RefreshBox(LevelState state);
    void RefreshButtonState();
    void PlacePointer(engine::Object at) const;
    void OnStageBtn(int board);
    void OnOpenBox();
    void Pulse(engine::Object object) const;

    // The box begins to open: its rewards fly into the strip below.
    void StartOpening();
    void OpenBoxFlyTimeingItem();
    // A ready box makes way for the next one, and shows what was in it.
    void TakeBox();
    void ShowRewards();

    struct Board {
        engine::Ref<engine::Button> button;
        engine::Object pass, noPass;
        std::array<engine::Object, 3> stars;
    };
    std::array<Board, RiddleManager::LEVEL_NUM> m_boards;
    engine::Ref<engine::Button> m_currentBox;
    engine::Ref<engine::Label> m_totalStar, m_openCountDown;
    engine::Object m_boxOpen, m_ftuePointer, m_dark;
    bool m_isMoving = false;  // a box opens or goes: what is shown runs behind
    int m_shownSeconds = 0;
};
