#include "app/UILogin.h"

#include "app/Match3Application.h"
#include "core/DB.h"
#include "core/GameAudio.h"
#include "core/GameEnviroment.h"
#include "core/GlobalVars.h"
#include "core/LoginState.h"
#include "core/StringHelper.h"
#include "core/Timer.h"
#include "engine/scene/Label.h"
#include "engine/scene/Localization.h"
#include "engine/scene/Templates.h"
#include "engine/services/Device.h"
#include "map/UIComic.h"
#include "profile/LocalUser.h"
#include "ui/UILoading.h"
#include "ui/UIToolkits.h"
#include "ui/UIWindowManager.h"

void UILogin::OnCreate() {
    UIWindow::OnCreate();
    AddButtonClick("PlayBtn", Tied([this] { OnPlayBtnClick(); }));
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
    ShowLogo();
}

// One title has a logo for Chinese, and another whose first reward the log-in brings.
void UILogin::ShowLogo() const {
    const GameEnviroment& build = GameEnviroment::Instance();
    if (build.CurSkin != SkinName::Nimbrel) return;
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
}

void UILogin::Leave() {
    HideWindow(true);
    UIWindowManager::Singleton->DestroyWindow(this, false);
}

void UILogin::EnterGame(engine::Call onEnter) {
    GameEnviroment& build = GameEnviroment::Instance();
    if (!build.NetReachAble) Match3Application::Singleton->TryToLogin();
    if (build.CurSkin == SkinName::Lumenvale) build.UseNewChallenge = GlobalVars::ABTest == 1;
    if (LocalUser::Current.StageAvailableCount == 1 && !LocalUser::HasSocialLogin())
        return EnterForTheFirstTime(std::move(onEnter));

    constexpr double CoverTime = 0.4;
    UILoading::ShowLoading(engine::Free([onEnter] {
        FlowOperations& flow = Match3Application::Singleton->Flow();
        flow.EnterLoading();
        GlobalVars::SetCurAppFlow(TAppFlow::Map);
        flow.CheckMapInit();
        flow.EnterToMapStep1();
        flow.EnterToMapStep2();
        if (onEnter) onEnter();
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
        if (onEnter) onEnter();
        return;
    }
    const bool asksForConsent = (build.CurSkin == SkinName::Marisquo || build.CurSkin == SkinName::Pennarow) &&
                                DB::GetInt("KEY_ShowPrivacyPolicy") <= 0;
    UILoading::ShowLoading(engine::Free([onEnter, asksForConsent] {
        if (onEnter) onEnter();
        if (asksForConsent)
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
            if (UIWindow* question = UIWindowManager::Singleton->OpenByName("UIPrivacyPolicy"))
                return question->ShowWindow();
            UILoading::ShowLoading([] {
                UIWindowManager::Singleton->GetUIWindow<UILogin>()->Leave();
                UIComic::EnterGame();
            });
        });
    });
}
