// The state outside levels: the title screen, the level map, and the screens reached from it. It drives the map, says
// how the screen behind a pop-up looks, and leads the back key from window to window.
#pragma once

#include "core/LoginState.h"

class MapState : public LoginState {
public:
    void Update() override;
    void OnBackKey() override;

    void PopUpWindow(ModalWindow* window) override;
    bool ClosePopUpWindow(bool bClose) override;

    void PopUpStageInfo() override;
    void PopUpStageInfoToAviliableStage() override;
    void PopChallengeListUI() override;
    void PopUpInviteFriend() override {}
    void RemoveLoadingPanel() override;

protected:
    void DoInitState() override;
    void DoDeInitState() override;

private:
    static void ShowHud();
    void UpdateMap();
    // While nobody touches the map, clouds and mills alone move there: half the frames show that as well, and take half
    // the battery.
    void Rest();
    // There is no map: the newest stage is offered in its place. Whoever closes that comes to the title screen.
    void OfferStage();
    bool ClosesPopUp();
    void AskToQuit();

    int m_updateCount = 0;  // frames, until the loading panel goes
    bool m_bFocus = false;  // the pre-level window draws the map closer
    bool m_isStageOffered = false;
    double m_restsFrom = 0;  // seconds since the start
};
