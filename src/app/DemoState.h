// The map as the player finds it after the start: the road, the heads-up display over it, and the way into a level.
#pragma once

#include <memory>

#include "core/LoginState.h"
#include "map/MapController.h"
#include "map/VornicHudManager.h"

class DemoState : public LoginState {
public:
    void Update() override { m_map->Update(); }
    bool ClosePopUpWindow(bool bClose, bool bCloseAfterHide) override;
    void PopUpWindow(ModalWindow* window) override;
    void OnBackKey() override { ClosePopUpWindow(true, false); }

    void PopUpStageInfo() override;
    void PopChallengeListUI() override {}
    void PopUpInviteFriend() override {}
    void RemoveLoadingPanel() override {}

protected:
    void DoInitState() override;
    void DoDeInitState() override;

private:
    std::unique_ptr<VornicHudManager> m_hud;
    std::unique_ptr<MapController> m_map;
};
