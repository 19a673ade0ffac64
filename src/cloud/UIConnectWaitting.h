// The player waits for the log-in, since what he has asked for needs the back end. Every such button asks so:
//
//     UIConnectWaitting::WhenLoggedIn([] { MapPopManager::PopDailyTasks(false); });
#pragma once

#include "core/BackEnd.h"
#include "ui/UIWindow.h"

class UIConnectWaitting : public UIWindow {
public:
    // Runs the action at once where the player is logged in or there is no back end. Else the log-in is tried again
    // behind this window, and the action comes when it has succeeded; never when the player has closed the window.
    static void WhenLoggedIn(engine::Call action);

    void OnCreate() override;
    void OnHide() override;
    bool OnBackKey() override;

    // Shows the window until the log-in is over, and then runs the action. The caller starts the log-in.
    void ShowConnecting(engine::Call action);

private:
    void OnLoginState(KiiLoginState state);

    engine::Call m_callback;
};
