/*
 * Moves the sign between its four parts and decides when it goes. Callers open it with
 * ShowWifiState or ShowSyncData; the log-in manager's states and EndSync then bring it to its last
 * look. They share m_displayTime: zero keeps the sign open, and a time since start-up lets
 * OnUpdate hide it two seconds later.
 */
#include "cloud/UICloudConnect.h"

#include <algorithm>

#include "cloud/CloudLoginManager.h"
#include "core/GlobalVars.h"
#include "core/Timer.h"
#include "engine/scene/Sprite.h"
#include "ui/UIToolkits.h"
#include "ui/UIWindowManager.h"

void UICloudConnect::OnCreate() {
    UIWindow::OnCreate();
    if (CloudLoginManager::Instance != nullptr)
        CloudLoginManager::Instance->OnLoginStateChange.Add(Tied([this](KiiLoginState state) { OnLoginState(state); }));
    m_place = mUIObject.Find("Place");
    m_connecting = GetChildComponent<engine::TweenPosition>("Connecting");
    m_sync = GetChildComponent<engine::TweenPosition>("Syncing");
    m_connected = GetChildComponent<engine::TweenPosition>("Connected");
    m_connectFailedBtn = GetChildComponent<engine::TweenPosition>("ConnectFailedBtn");
    AddButtonClick("ConnectFailedBtn", [this] { OnReconnectBtn(); });
}

void UICloudConnect::OnShow() {
    UIWindow::OnShow();
    for (const auto& part : {m_connecting, m_sync, m_connected, m_connectFailedBtn}) UIToolkits::SetActive(part, false);
}

void UICloudConnect::ShowAlone(const engine::Ref<engine::TweenPosition>& part) {
    if (BackEnd::Current().CurrLoginState() == KiiLoginState::OffLine) return;
    // The window is shown first, because OnShow turns all four parts off and would undo the choice
    // made below.
    ShowWindow();
    // Stops a countdown left from an earlier look, which would otherwise hide the new one at the
    // next update.
    m_displayTime = 0;
    for (const auto& other : {m_connecting, m_sync, m_connected, m_connectFailedBtn})
        UIToolkits::SetActive(other, other == part);
    part->PlayForward();
}

void UICloudConnect::ShowWifiState() {
    ShowAlone(m_connecting);
}

// Over the windows that tell of the won level.
void UICloudConnect::ShowSyncData() {
    constexpr int InFront = 300;
    // SyncFailed leaves its own picture on this sprite, so each new save has to put the first one
    // back.
    SetSyncPicture("pic-netindicater-save");
    ShowAlone(m_sync);
    SetDepth(InFront);
}

void UICloudConnect::SetSyncPicture(const char* sprite) const {
    m_sync->Owner().Get<engine::Sprite>()->SetSprite(sprite);
}

// A SyncEnd that follows only starts the two seconds again and leaves the picture alone, so a
// failed part stays visible after later ones succeed.
void UICloudConnect::SyncFailed() {
    if (!IsSyncing()) return;
    SetSyncPicture("pic-netindicater-savefailed");
    m_displayTime = Timer::GetSysTimeSinceStartUp();
}

void UICloudConnect::SyncEnd() {
    if (IsSyncing()) m_displayTime = Timer::GetSysTimeSinceStartUp();
}

void UICloudConnect::EndSync(bool isSaved) {
    // Asks only for a sign that exists, so the end of a save doesn't create a window just to close
    // it.
    auto* sign = UIWindowManager::Singleton->GetUIWindowIfExist<UICloudConnect>();
    if (sign != nullptr) isSaved ? sign->SyncEnd() : sign->SyncFailed();
}

void UICloudConnect::TakeTheOtherPlace(const engine::Ref<engine::TweenPosition>& part) const {
    // This part is left out of the loop below and stays active, so that it can be seen gliding
    // back while the other comes in.
    m_connecting->PlayReverse();
    for (const auto& other : {m_sync, m_connected, m_connectFailedBtn}) UIToolkits::SetActive(other, other == part);
    part->PlayForward();
}

// A failure matters only while the connecting part is active. Success replaces whatever a visible
// sign shows, even a save; m_sync is then inactive, and the end of that save changes nothing more.
void UICloudConnect::OnLoginState(KiiLoginState state) {
    if (!Visible()) return;
    if (state == KiiLoginState::LoginFailed && m_connecting->Owner().IsActive()) {
        TakeTheOtherPlace(m_connectFailedBtn);
        // The button has no countdown and waits for the player.
        m_displayTime = 0;
    }
    if (state == KiiLoginState::LoginSuccess) {
        TakeTheOtherPlace(m_connected);
        m_displayTime = Timer::GetSysTimeSinceStartUp();
    }
}

void UICloudConnect::OnReconnectBtn() {
    // Comes before the retry, since OnLoginState shows a new failure only if the connecting part
    // is already active.
    ShowWifiState();
    BackEnd::Current().RetryAutoLogin();
}

// Below what stands at the top of the screen. It glides there when the level's head comes or goes.
void UICloudConnect::KeepClear() const {
    constexpr float BelowCounters = -58, BelowHead = -164, Speed = 500;
    const bool isOnTitle = GlobalVars::CurAppFlow() == TAppFlow::LoginScreen;
    const bool isBelowHead = UIWindowManager::Singleton->IsVisible("UIGameHead");
    const float aim = isOnTitle ? 0 : isBelowHead ? BelowHead : BelowCounters;
    const float step = Speed * static_cast<float>(Timer::s_deltaTime);
    const float y = m_place.LocalPosition().y;
    // Moves by at most one step a frame and lands exactly on the aim. At 0.02 seconds a step is
    // 10, so on the way from -58 to -164 the first frame gives -68, and the whole way takes about
    // 0.2 seconds.
    m_place.SetLocalPosition({0, std::clamp(aim, y - step, y + step), 0});
}

void UICloudConnect::OnUpdate() {
    constexpr double ReadingTime = 2;
    UIWindow::OnUpdate();
    KeepClear();
    if (m_displayTime > 0 && Timer::GetSysTimeSinceStartUp() - m_displayTime > ReadingTime) HideWindow(true);
}
