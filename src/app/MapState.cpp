#include "app/MapState.h"

#include "anim/CameraEffectManager.h"
#include "app/BackKey.h"
#include "app/FlowOperations.h"
#include "app/Match3Application.h"
#include "app/PopUpLook.h"
#include "core/DB.h"
#include "core/GameAudio.h"
#include "core/GlobalVars.h"
#include "engine/app/Input.h"
#include "engine/app/MainLoop.h"
#include "engine/base/Errors.h"
#include "engine/base/Time.h"
#include "leveldata/CapsConfig.h"
#include "leveldata/FestivalFacts.h"
#include "modes/UIChallengeList.h"
#include "play/LevelKind.h"
#include "profile/LocalUser.h"
#include "rewards/ArchivementManager.h"
#include "social/Inbox.h"
#include "tutorial/FtueManager.h"
#include "ui/HudManager.h"
#include "ui/MapPopManager.h"
#include "ui/MapVisit.h"
#include "ui/UIQuitConfirm.h"

namespace {

constexpr const char* StageInfo = "UIStageInfo";

FlowOperations& Flow() {
    return Match3Application::Singleton->Flow();
}

}  // namespace

void MapState::DoInitState() {
    GlobalVars::InvokeStarterStep(StarterStep::ShowLogin);
    MapVisit::Begin();
    // Before the head begins its walk.
    if (FtueManager::Instance != nullptr) FtueManager::Instance->LoadStageFtue(FtueType::Map);
    if (GlobalVars::CurAppFlow() == TAppFlow::Map)
        if (MapController* map = Flow().CheckMapInit(); map != nullptr && !FestivalFacts::Current().IsFestivalMode())
            map->Show();
    ShowHud();
    // A level ago there may have been no network.
    if (GlobalVars::InitFinished) Match3Application::Singleton->TryToLogin();
    Inbox::Instance->Load();
    CameraEffectManager::Singleton->EndBlurRapid();
    if (LocalUser::Current.StageAvailableCount > 1) ArchivementManager::RefreshArchivement();
    CapsConfig::Instance->GameSpeed = 1;
    m_bFocus = m_isStageOffered = false;
}

void MapState::DoDeInitState() {
    RemoveLoadingPanel();
}

// What the screen shows while no pop-up is up.
void MapState::ShowHud() {
    HudManager& hud = HudManager::Current();
    if (FestivalFacts::Current().IsFestivalMode()) return hud.HideAllItem(false);
    switch (GlobalVars::CurAppFlow()) {
        case TAppFlow::Map:
            return hud.ShowMapItems();
        case TAppFlow::LoginScreen:
        case TAppFlow::ChallengeScreen:
        case TAppFlow::RiddleScreen:
            return hud.HideAllItem(false);
        case TAppFlow::TreeScreen:
            return hud.SetShowItem({});
        default:
            return hud.JustShowMainMenu();
    }
}

void MapState::Update() {
    constexpr int FramesWithPanel = 4;
    if (MapController::Instance != nullptr) MapController::Instance->KeepPicturesAtHand();
    if (GlobalVars::CurAppFlow() == TAppFlow::Map) engine::Guard("map", [this] { UpdateMap(); });
    if (m_updateCount < FramesWithPanel && ++m_updateCount == FramesWithPanel) RemoveLoadingPanel();
}

void MapState::UpdateMap() {
    Rest();
    if (MapController::Instance != nullptr)
        MapController::Instance->Update();
    else if (!GlobalVars::IsLoading && GetPopUpWindow() == nullptr)
        OfferStage();
}

void MapState::Rest() {
    constexpr double Calm = 3;  // seconds: until what was thrown or won has come to rest
    const double now = engine::Time::SinceStart();
    if (engine::Input::IsInUse() || !MapPopManager::IsMapQuiet()) m_restsFrom = now + Calm;
    if (now >= m_restsFrom) engine::MainLoop::TakeTime();
}

void MapState::OfferStage() {
    if (std::exchange(m_isStageOffered, !m_isStageOffered)) return Flow().BackToTitle();
    PopUpStageInfoToAviliableStage();
}

void MapState::PopChallengeListUI() {
    UIChallengeList::Open();
}

void MapState::RemoveLoadingPanel() {
    Match3Application::Singleton->RemoveLoadingPanel();
}

void MapState::PopUpWindow(ModalWindow* window) {
    if (window == nullptr) return;
    PopUpLook::ForgetShowAction(*window);
    State::PopUpWindow(window);
    if (GetPopUpWindow() != window) return;  // it has opened another one
    if (window->TemplateName() == StageInfo) m_bFocus = true;
    PopUpLook::Show(window->TemplateName(), PopUpLook::Screen::Map, m_bFocus);
}

bool MapState::ClosePopUpWindow(bool bClose) {
    if (ModalWindow* window = GetPopUpWindow()) {
        const std::string& name = window->TemplateName();
        PopUpLook::ForgetHideAction(*window);
        PopUpLook::Clear();
        if (GlobalVars::CurAppFlow() != TAppFlow::Map || SubWindowCount() == 0) ShowHud();
        if (name == StageInfo) m_bFocus = false;
        // Whoever has spent coins there may have reached an achievement. On the way into a level is no time to tell.
        if (bClose) ArchivementManager::RefreshArchivement();
        if (name == "UIBlockerSelector" || name == "UIComment") {
            CameraEffectManager::Singleton->EndBlurRapid();
            GameAudio::PlaySound("BoardOut");
        }
    }
    return State::ClosePopUpWindow(bClose);
}

void MapState::PopUpStageInfo() {
    if (UIWindow* window = UIWindowManager::Singleton->OpenByName(StageInfo))
        window->PopUp(false);
    else
        FlowOperations::StartStage();
}

void MapState::PopUpStageInfoToAviliableStage() {
    LevelKind::Road().Choose(LocalUser::Current.StageAvailableCount);
    PopUpStageInfo();
}

// The first rule that holds ends the way of the key.
void MapState::OnBackKey() {
    if (GlobalVars::IsLoading || !Match3Application::Singleton->LoadingFinished() || GlobalVars::LockBackButton) return;
    // A tutorial goes on into the riddles.
    if (UIWindowManager::Singleton->IsVisible("UIFTUE")) return;
    if (GlobalVars::CurAppFlow() == TAppFlow::Map)
        for (const char* window : {"UIFTUENew", "UINoticeAlert", "UINewItem"})
            if (UIWindowManager::Singleton->IsVisible(window)) return;
    if (VornicHudManager* hud = VornicHudManager::Instance; hud != nullptr && hud->IsMainMuneShowingExtend())
        return hud->OnMainBtn();
    if (TakesBackKey({"UIConnectWaitting", "UIADVideoTip", "UIGift", "UISocialLoginConnect", "UIStory", "UIChangeName",
                      "UIGiftGuide"}))
        return;
    if (UIWindowManager::Singleton->IsVisible("UIStore") && UIWindowManager::Singleton->IsVisible("UIGetItem"))
        UIWindowManager::Singleton->GetUIWindow("UIGetItem")->HideWindow(true);
    if (TakesBackKey({"UIUserInfo", "UIMessageBox", "UIChallengeMap"})) return;
    if (ClosesPopUp()) return;
    if (TakesBackKey({"UIChallengeList", "UIHalloweenMap", "UIChristmasMap", "UIRiddle"})) return;
    AskToQuit();
}

bool MapState::ClosesPopUp() {
    const std::string popUp = GetPopUpWindow() == nullptr ? "" : GetPopUpWindow()->TemplateName();
    if (popUp.find("UIDownloadProgress") != std::string::npos) return true;
    return TakesBackKey({"UITimeStage", "UINewVersion", "UIComic", popUp}) || ClosePopUpWindow(true);
}

void MapState::AskToQuit() {
    DB::Save();
    UIWindowManager::Singleton->GetUIWindow<UIQuitConfirm>()->PopUp(false);
    GlobalVars::ReportAtFirstScreen("ClickBack");
}
