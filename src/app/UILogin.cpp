#include "app/UILogin.h"

#include "app/Match3Application.h"
#include "core/GA.h"
#include "core/GameAudio.h"
#include "core/GameEnviroment.h"
#include "core/GlobalVars.h"
#include "core/LoginState.h"
#include "core/ServerFlag.h"
#include "core/StringHelper.h"
#include "core/Timer.h"
#include "core/TitleTraits.h"
#include "engine/render/Screen.h"
#include "engine/scene/Label.h"
#include "engine/scene/Localization.h"
#include "engine/scene/Sprite.h"
#include "engine/scene/Templates.h"
#include "engine/services/Device.h"
#include "map/MapWindows.h"
#include "map/UIComic.h"
#include "notices/UIPrivacyPolicy.h"
#include "profile/LocalUser.h"
#include "rewards/ClaimRules.h"
#include "social/FBLoginAdapter.h"
#include "social/SocialLoginManager.h"
#include "ui/UILoading.h"
#include "ui/UIToolkits.h"
#include "ui/UIWindowManager.h"

void UILogin::OnCreate() {
    UIWindow::OnCreate();
    AddButtonClick("PlayBtn", Tied([this] { OnPlayBtnClick(); }));
    AddButtonClick("SocialLoginBtn", [this] { OnSocialBtnClick(); });
    const engine::Object board = mUIObject.Find("DebugBoard");
    UIToolkits::SetActive(board, false);
    const GameEnviroment& build = GameEnviroment::Instance();
    if (engine::Device::IsDevelopmentEditor() || build.OpenDevModeOnMobile)
        m_developerBoard = std::make_unique<DeveloperBoard>(board);
    if (m_developerBoard || !build.UseRewardCode) AddButtonClick("DebugBtn", Tied([this] { CountTap(); }));
}

void UILogin::OnShow() {
    UIWindow::OnShow();
    const GameEnviroment& build = GameEnviroment::Instance();
    UIToolkits::SetActive(mUIObject.Find("DevelopWarning"), build.OpenDevModeOnMobile);
    if (const auto group = mUIObject.Get<engine::Label>("QQGroup"))
        group->SetText(engine::Localization::Get(StringHelper::GetQQGroupStr()));
    const auto scene = mUIObject.Get<engine::Sprite>("Background");
    UIToolkits::SetActive(mUIObject.Find("Sides"), static_cast<float>(engine::Screen::Width()) > scene->Width());
    ShowLogo();
    RefreshLoginUI();
    if (SocialLoginManager* login = SocialLoginManager::Instance; login != nullptr && m_successHandler == 0)
        m_successHandler = login->OnLoginSuccess.Add(Tied([this] { Instance_OnLoginSuccess(); }));
}

// In one title the operator decides whether there is a log-in, and Play is for guests then.
void UILogin::RefreshLoginUI() const {
    const SocialLoginManager* login = SocialLoginManager::Instance;
    bool isOffered = login != nullptr && login->HasCreatedSocialLoginAdapter();
    if (TitleTraits::Current().OperatorOpensLogin) {
        const bool isOpen = ServerFlag::Instance().GetIntFlag("OpenFB") != 0 || !FBLoginAdapter::LastId->empty();
        isOffered = isOffered && isOpen;
        UIToolkits::SetActive(mUIObject.Find("FacebookLoginRewards"), isOpen);
        mUIObject.Find("PlayBtn").GetBelow<engine::Label>()->SetText(
            engine::Localization::Get(isOpen ? "Guest" : "Play"));
    }
    mUIObject.Find("SocialLoginBtn").SetActive(isOffered);
}

void UILogin::OnSocialBtnClick() const {
    constexpr int Reward = 50;
    GlobalVars::ReportAtFirstScreen("ClickSocial");
    if (!ClaimRules::CanClaim()) return;
    GlobalVars::GiveFacebookGold = Reward;
    GA::LogEvent("Social:UI Login Facebook Login");
    SocialLoginManager::Instance->Login({}, {});
}

void UILogin::Instance_OnLoginSuccess() {
    ClosePopUp();
    OnPlayBtnClick();
    MapWindows::Queue("UISocialLoginConnect", MapWindows::OfferSlot);
}

// One title has a logo for Chinese, and another whose first reward the log-in brings.
void UILogin::ShowLogo() const {
    const GameEnviroment& build = GameEnviroment::Instance();
    if (!TitleTraits::Current().HasChineseLogo) return;
    const bool isChinese = build.CurLanguage == Language::Chinese;
    UIToolkits::SetActive(mUIObject.Find("LogoCh"), isChinese);
    UIToolkits::SetActive(mUIObject.Find("NewLogo"), !isChinese);
    UIToolkits::SetActive(mUIObject.Find("FacebookLoginRewards"), !isChinese);
}

void UILogin::OnShowEffectPlayOver() {
    UIWindow::OnShowEffectPlayOver();
    GlobalVars::InitFinished = true;
    // While the player looks at the title, so that the way to the map is short.
    engine::Templates::Get("StartObjects/Map3D");
}

void UILogin::CountTap() {
    constexpr int TapsToOpen = 3;
    if (++m_clickDebugCount < TapsToOpen) return;
    if (m_developerBoard) return m_developerBoard->Show();
    GameEnviroment::Instance().UseRewardCode = true;
    GameEnviroment::Instance().TestAD = true;
}

void UILogin::OnPlayBtnClick() {
    if (GlobalVars::IsLoading) return;
    if (m_developerBoard) m_developerBoard->TakeSwitches();
    EnterGame(Tied([this] { Leave(); }));
    if (SocialLoginManager::Instance != nullptr)
        SocialLoginManager::Instance->OnLoginSuccess.Remove(std::exchange(m_successHandler, 0));
}

void UILogin::Leave() {
    HideWindow(true);
    UIWindowManager::Singleton->DestroyWindow(this, false);
}

void UILogin::EnterGame(engine::Call onEnter) {
    GameEnviroment& build = GameEnviroment::Instance();
    Match3Application::Singleton->TryToLogin();
    if (TitleTraits::Current().TriesNewChallenge) build.UseNewChallenge = GlobalVars::ABTest == 1;
    const SocialLoginManager* login = SocialLoginManager::Instance;
    const bool isKnown = login != nullptr && login->CurrentLoginState() != SocialLoginState::UnLogin;
    if (LocalUser::Current.StageAvailableCount == 1 && !isKnown) return EnterForTheFirstTime(std::move(onEnter));

    constexpr double CoverTime = 0.4;
    UILoading::ShowLoading(engine::Free([onEnter] {
        FlowOperations& flow = Match3Application::Singleton->Flow();
        flow.EnterLoading();
        GlobalVars::SetCurAppFlow(TAppFlow::Map);
        flow.CheckMapInit();
        flow.EnterToMapStep1();
        flow.EnterToMapStep2();
        onEnter();
        Timer::AddDelayFunc(CoverTime, [] {
            UILoading::HideLoading([] {
                if (MapController::Instance != nullptr && GlobalVars::UseFTUE) MapController::Instance->StartMapFtue();
                Match3Application::Singleton->Flow().ShowDueStory();
            });
        });
    }));
}

void UILogin::EnterForTheFirstTime(engine::Call onEnter) {
    GlobalVars::InvokeStarterStep(StarterStep::ClickPlayBtn);
    const GameEnviroment& build = GameEnviroment::Instance();
    if (build.useComic) {
        LoginState::Instance->PopUpWindow(UIWindowManager::Singleton->OpenByName("UIComic"));
        onEnter();
        return;
    }
    const bool asksForTerms = build.AsksForTerms && !UIPrivacyPolicy::AreTermsAccepted;
    UILoading::ShowLoading(engine::Free([onEnter, asksForTerms] {
        onEnter();
        if (asksForTerms)
            ShowGdprWindow();
        else
            UIComic::EnterGame();
    }));
}

void UILogin::ShowGdprWindow() {
    constexpr double Pause = 0.5;
    UILogin& title = *UIWindowManager::Singleton->GetUIWindow<UILogin>();
    title.ShowWindow();
    for (const char* part : {"Anchor", "AnchorTop"}) UIToolkits::SetActive(title.mUIObject.Find(part), false);
    GameAudio::AutoPlayMusic();
    Timer::AddDelayFunc(Pause, [] {
        UILoading::HideLoading([] {
            UIPrivacyPolicy& question = *UIWindowManager::Singleton->GetUIWindow<UIPrivacyPolicy>();
            // Only whoever accepts sees it go, behind the loading cover.
            question.SetHideWindowCallback([] {
                UIWindowManager::Singleton->GetUIWindow<UILogin>()->Leave();
                UIComic::EnterGame();
            });
            question.ShowWindow();
        });
    });
}
