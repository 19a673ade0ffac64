/*
 * Draws a log-in window entirely from the present state of SocialLoginManager, so a refresh may
 * come at any moment and needs no memory of the state before. RefreshState picks the picture for
 * each state, while OnUpdate looks after what comes without a refresh: a changed head and a wait
 * that takes too long. GlobalVars::GiveFacebookGold is the promise itself: it brings the window
 * onto the map, decides whether the gold is shown, and falls to 0 when OnOk pays it.
 */
#include "social/UISocialLoginConnect.h"

#include "cloud/CloudLoginManager.h"
#include "cloud/HeadPictures.h"
#include "cloud/SocialHeadTexture.h"
#include "core/GA.h"
#include "core/GlobalVars.h"
#include "core/Timer.h"
#include "economy/PaymentManager.h"
#include "engine/base/Log.h"
#include "engine/scene/Label.h"
#include "engine/scene/Localization.h"
#include "map/MapWindows.h"
#include "profile/LocalUser.h"
#include "social/SocialLoginManager.h"
#include "ui/HudManager.h"
#include "ui/MapPopManager.h"
#include "ui/UIWindowManager.h"

using engine::Localization::Format, engine::Localization::Get;

void UISocialLoginConnect::RefreshLoginingState() {
    // A window that isn't visible can be passed over, since OnShow draws the state afresh.
    auto* window = UIWindowManager::Singleton->GetUIWindowIfExist<UISocialLoginConnect>();
    if (window != nullptr && window->Visible()) window->RefreshState();
}

void UISocialLoginConnect::PromiseReward() {
    if (GlobalVars::GiveFacebookGold <= 0) return;
    auto* window = UIWindowManager::Singleton->GetUIWindow<UISocialLoginConnect>();
    if (!window->IsPopUp()) MapPopManager::SetPopWindowInMap(window, MapWindows::OfferSlot);
}

void UISocialLoginConnect::OnCreate() {
    UIWindow::OnCreate();
    m_loadingImg = mUIObject.Find("Loading");
    m_Fbstate = mUIObject.Find("FBState");
    m_okbtn = mUIObject.Find("OKBtn");
    m_cancelBtn = mUIObject.Find("CancelBtn");
    m_socialHead = mUIObject.Find("SocialHead");
    m_gold = mUIObject.Find("Gold");
    m_tweenLoadingIcon = GetChildComponent<engine::TweenScale>("SocialLoadingFB");
    AddButtonClick("OKBtn", [this] { OnOk(); });
    AddButtonClick("CancelBtn", [this] { OnCancel(); });
}

void UISocialLoginConnect::OnShow() {
    UIWindow::OnShow();
    // The wait is counted from each showing of the window, not from a change of the state.
    m_askedTime = Timer::GetSysTimeSinceStartUp();
    RefreshState();
}

void UISocialLoginConnect::RefreshState() {
    const SocialLoginManager* login = SocialLoginManager::Instance;
    if (login == nullptr || !login->HasCreatedSocialLoginAdapter()) return;
    // Success brings the head and the gold back. The cancel button comes back in OnUpdate, so a
    // refresh during a long wait hides it only until the next update.
    for (const engine::Object part : {m_cancelBtn, m_socialHead, m_gold}) part.SetActive(false);
    m_tweenLoadingIcon->ResetToBeginning();
    switch (login->CurrentLoginState()) {
        case SocialLoginState::LoginingToSDK:
            return ShowWaiting("WaitConnectSocial");
        case SocialLoginState::LoginingToKii:
            return ShowWaiting("WaitDownloadSocialData");
        case SocialLoginState::Failed:
            return ShowEnd("connectFBState2", Get("WaitConnectSocialFaile"));
        case SocialLoginState::Success:
            return ShowSuccess();
        // The text, the loading picture and the OK button stay as the last state left them.
        case SocialLoginState::UnLogin:
            break;
    }
}

void UISocialLoginConnect::ShowWaiting(const char* text) {
    m_loadingImg.SetActive(true);
    for (const engine::Object part : {m_Fbstate, m_okbtn}) part.SetActive(false);
    GetChildComponent<engine::Label>("IntroduceLabel")->SetText(Get(text));
}

void UISocialLoginConnect::ShowEnd(const char* sign, const std::string& text) {
    m_loadingImg.SetActive(false);
    for (const engine::Object part : {m_Fbstate, m_okbtn}) part.SetActive(true);
    m_Fbstate.Get<engine::Sprite>()->SetSprite(sign);
    GetChildComponent<engine::Label>("IntroduceLabel")->SetText(text);
}

void UISocialLoginConnect::ShowSuccess() {
    LocalUser& user = LocalUser::Current;
    // Progress that came down with the log-in is told by the number of stages; without any, the
    // player is greeted by name.
    const bool hasNewProgress = CloudLoginManager::Instance->NewProgressStage() > 0;
    const std::string text =
        hasNewProgress ? Get("LoginSuccessProgressDownloaded", {std::to_string(user.StageAvailableCount.Get())})
                       : Get("LoginSuccess", {user.GetDisplayName()});
    ShowEnd("CollectComplete", text);
    ShowHead();
    // RefreshState has just set this tween back to its beginning, and only success sets it going.
    m_tweenLoadingIcon->Restart();
    m_gold.SetActive(GlobalVars::GiveFacebookGold > 0);
    GetChildComponent<engine::Label>("GoldNum")->SetText("x" + std::to_string(GlobalVars::GiveFacebookGold.Get()));
}

void UISocialLoginConnect::ShowHead() {
    // The string is kept so that OnUpdate can tell a new head from the one on show and doesn't
    // load the same one at each update.
    m_head = HeadPictures::GetUserHeadStr();
    m_socialHead.SetActive(true);
    m_socialHead.Get<SocialHeadTexture>()->TryDisplayHead(m_head);
}

void UISocialLoginConnect::OnUpdate() {
    constexpr double LongestSilence = 40;
    UIWindow::OnUpdate();
    const SocialLoginManager* login = SocialLoginManager::Instance;
    if (login == nullptr || !login->HasCreatedSocialLoginAdapter()) return;
    // The picture may still be on its way to where everybody sees it.
    if (login->CurrentLoginState() == SocialLoginState::Success && m_head != HeadPictures::GetUserHeadStr()) ShowHead();
    // Only the wait for the platform can be broken off, not the download after it. A window shown
    // at second 100 offers the button at the first update after second 140.
    if (login->CurrentLoginState() == SocialLoginState::LoginingToSDK &&
        Timer::GetSysTimeSinceStartUp() - m_askedTime > LongestSilence)
        m_cancelBtn.SetActive(true);
}

void UISocialLoginConnect::OnCancel() {
    Close();
    // Giving up counts as a failed log-in, so OnOk would pay nothing for it.
    SocialLoginManager::Instance->ChangeSDKState(SocialLoginState::Failed);
}

void UISocialLoginConnect::OnOk() {
    Close();
    // The amount is copied because the promise is cleared before the coins are paid, and the log,
    // the payment and the effect still need it. With the promise at 0, a second call pays nothing.
    // After a failed log-in the method returns earlier, and the promise stays for another try.
    const int coins = GlobalVars::GiveFacebookGold;
    if (SocialLoginManager::Instance->CurrentLoginState() != SocialLoginState::Success || coins <= 0) return;
    GlobalVars::GiveFacebookGold = 0;
    engine::Log::Info("give facebook " + std::to_string(coins) + " gold");
    PaymentManager::GetInstance().AddCoins(coins, "Facebook", true);
    HudManager::Current().PlayFlyEffect(HudFlyEffect::Gold, m_gold, coins);
    GA::LogEvent("GetFreeCoins:Connect To Facebook", coins);
}
