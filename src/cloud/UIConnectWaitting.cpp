/*
 * Holds an action back until the log-in is over. WhenLoggedIn runs it at once or hands it to the
 * window and starts the log-in again; OnLoginState then runs it or reports the failure. The action
 * waits in m_callback, which is emptied when the window hides.
 */
#include "cloud/UIConnectWaitting.h"

#include "cloud/CloudLoginManager.h"
#include "engine/scene/Localization.h"
#include "ui/UIMessageBox.h"
#include "ui/UIWindowManager.h"
#include "ui/WindowHelper.h"

void UIConnectWaitting::WhenLoggedIn(engine::Call action) {
    BackEnd& backEnd = BackEnd::Current();
    const KiiLoginState state = backEnd.CurrLoginState();
    if (state == KiiLoginState::LoginSuccess || state == KiiLoginState::OffLine) return action();
    // The window must be up before the retry begins, because OnLoginState ignores what it hears
    // while hidden.
    UIWindowManager::Singleton->GetUIWindow<UIConnectWaitting>()->ShowConnecting(std::move(action));
    backEnd.RetryAutoLogin();
}

void UIConnectWaitting::OnCreate() {
    UIWindow::OnCreate();
    if (CloudLoginManager::Instance != nullptr)
        CloudLoginManager::Instance->OnLoginStateChange.Add(Tied([this](KiiLoginState state) { OnLoginState(state); }));
    AddButtonClick("CloseBtn", [this] { HideWindow(true); });
}

void UIConnectWaitting::OnHide() {
    UIWindow::OnHide();
    // Closing by the button or the back key drops the action, so a later success runs nothing.
    m_callback = {};
}

bool UIConnectWaitting::OnBackKey() {
    HideWindow(true);
    return true;
}

void UIConnectWaitting::ShowConnecting(engine::Call action) {
    m_callback = std::move(action);
    ShowWindow();
    WindowHelper::LoadingData(*this, true);
}

void UIConnectWaitting::OnLoginState(KiiLoginState state) {
    if (!Visible() || (state != KiiLoginState::LoginSuccess && state != KiiLoginState::LoginFailed)) return;
    // Taken out before the window hides, since OnHide would empty it.
    const engine::Call action = std::exchange(m_callback, {});
    HideWindow(true);
    if (state == KiiLoginState::LoginFailed)
        UIMessageBox::Show(engine::Localization::Get("Can't connect server!"), false);
    else
        action();
}
