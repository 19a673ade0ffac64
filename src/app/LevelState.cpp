#include "app/LevelState.h"

#include "anim/CameraEffectManager.h"
#include "app/BackKey.h"
#include "app/PopUpLook.h"
#include "core/BaseApplication.h"
#include "core/GameAudio.h"
#include "core/GameObjectPool.h"
#include "core/GlobalVars.h"
#include "core/ScreenFlow.h"
#include "core/StatisticsData.h"
#include "core/Timer.h"
#include "economy/GameUserItemManager.h"
#include "engine/app/Input.h"
#include "engine/base/Log.h"
#include "engine/base/Time.h"
#include "engine/render/Screen.h"
#include "engine/scene/Scene.h"
#include "engine/services/Files.h"
#include "leveldata/CapsConfig.h"
#include "leveldata/FestivalFacts.h"
#include "map/MapOffers.h"
#include "map/VornicHudManager.h"
#include "ui/HudManager.h"
#include "ui/UILoading.h"
#include "ui/UIWindowManager.h"

namespace {

// The first frames of a level are slow; the intro waits until they are over.
constexpr int FramesBeforeIntro = 3;
constexpr double PauseAfterLevel = 2;
constexpr float BannerTime = 0.3f;  // it stays so long once it is open

bool IsNumber(const std::string& text) {
    return !text.empty() && text.find_first_not_of("0123456789") == text.npos;
}

}  // namespace

void LevelState::Choose(const std::string& level) {
    if (!level.empty() && !IsNumber(level) && !engine::Files::Exists(level))
        throw engine::Error("there is no level " + level);
    s_chosen = level;
}

LevelState::LevelState()
    : m_logic(m_screen), m_background(*UIWindowManager::Singleton->GetUIWindow<UIGameBackground>()) {
    m_logic.SetHead(&m_head);
    m_logic.SetScreen(engine::Screen::Width(), engine::Screen::Height(), engine::Screen::PixelHeight());
    m_logic.SetWindows(&m_windows);
    if (GameUserItemManager::Instance != nullptr) m_logic.SetPlayer(&m_player);
    m_screen.SetItemPlace([this](PurchasedItem item) -> std::optional<engine::Vector3> {
        const engine::Object icon = m_windows.Bar.GetItemTransByItem(item);
        return icon ? std::optional(icon.Position()) : std::nullopt;
    });
    ConnectTouches();
}

LevelState::~LevelState() {
    engine::Input::GestureEvents& gestures = engine::Input::Gestures();
    gestures.TouchStart.Remove(m_gestures[0]);
    gestures.Drag.Remove(m_gestures[1]);
    gestures.TouchUp.Remove(m_gestures[2]);
    gestures.SimpleTap.Remove(m_gestures[3]);
}

void LevelState::ConnectTouches() {
    using engine::Input::Gesture;
    engine::Input::GestureEvents& gestures = engine::Input::Gestures();
    m_gestures[0] = gestures.TouchStart.Add(Tied([this](const Gesture& touch) {
        if (!touch.StartedOnUi) m_logic.OnTouchBegin(touch.Finger, touch.Position);
    }));
    m_gestures[1] = gestures.Drag.Add(Tied([this](const Gesture& touch) {
        if (!touch.StartedOnUi) m_logic.OnTouchMove(touch.Finger, touch.Position);
    }));
    m_gestures[2] = gestures.TouchUp.Add(Tied([this](const Gesture& touch) {
        if (!touch.StartedOnUi) m_logic.OnTouchEnd(touch.Finger, touch.Position);
    }));
    m_gestures[3] = gestures.SimpleTap.Add(
        Tied([this](const Gesture& touch) { m_logic.OnTap(touch.Finger, touch.Position, touch.StartedOnUi); }));
}

void LevelState::DoInitState() {
    engine::Log::Info("DoInitGameState");
    m_waitLoadingCount = -1;
    m_isUnplayable = false;
}

void LevelState::StartLevel() {
    if (m_logic.m_bAvailable) m_logic.ClearGame();
    LoadChosenLevel();
    m_outcome = Outcome::Running;
    m_endTime = 0;
    m_logic.Init();
    m_bGameLogicStarted = false;
    m_background.ShowGameBackground();
    m_waitLoadingCount = 0;
    if (CameraEffectManager::Singleton != nullptr) CameraEffectManager::Singleton->EndBlurRapid();
    CapsConfig::Instance->GameSpeed = 1;
}

void LevelState::LoadChosenLevel() {
    GlobalVars::SetCurAppFlow(TAppFlow::GameMode_Normal);
    GlobalVars::CurStageData = StageData::CreateStageData();
    if (s_chosen.empty() || IsNumber(s_chosen)) {
        if (!s_chosen.empty()) GlobalVars::CurStageNum = std::stoi(s_chosen);
        GlobalVars::CurStageData->LoadCurrentStage();
    } else {
        GlobalVars::CurStageNum = 0;
        GlobalVars::CurStageData->ReadText(engine::Files::Read(s_chosen).value_or(""));
    }
    if (GlobalVars::CurStageData->IsPlayable()) return;
    if (GlobalVars::CurStageNum <= 1) throw engine::Error("the level has no cells: " + s_chosen);
    // After the last one it begins again.
    Choose("1");
    LoadChosenLevel();
}

void LevelState::Update() {
    if (m_isUnplayable) return;
    if (!m_logic.m_bAvailable && !engine::Guard("start of a level", [this] { StartLevel(); })) {
        m_isUnplayable = true;
        return ScreenFlow::Current().GotoMap();
    }
    if (m_endTime > 0 && engine::Time::SinceStart() - m_endTime > PauseAfterLevel) {
        if (m_outcome == Outcome::Won && GlobalVars::CurStageNum > 0)
            s_chosen = std::to_string(GlobalVars::CurStageNum + 1);
        StartLevel();
    }
    engine::Guard("level", [this] {
        if (!m_bGameLogicStarted) StartIntro();
        if (m_bGameLogicStarted) m_logic.Update();
    });
}

void LevelState::StartIntro() {
    if (++m_waitLoadingCount < FramesBeforeIntro || GameObjectPool::Instance().TimerLoadCount() > 0) return;
    m_waitLoadingCount = -1;
    HudManager::Current().HideAllItem(false);
    m_logic.PlayStartEffect();
    m_bGameLogicStarted = true;
    UILoading::HideLoading();
}

void LevelState::PopUpWindow(ModalWindow* window) {
    if (window == nullptr) return;
    PopUpLook::ForgetShowAction(*window);
    State::PopUpWindow(window);
    m_logic.PauseGame();
    PopUpLook::Show(window->TemplateName(), PopUpLook::Screen::Level, false);
}

bool LevelState::ClosePopUpWindow(bool bClose, bool) {
    if (ModalWindow* window = GetPopUpWindow()) {
        if (SubWindowCount() == 0 && m_logic.PlayingStageData.StepLimit != 0) {
            HudManager::Current().JustShowMainMenu();
            m_logic.ResumeGame(true);
        }
        PopUpLook::Clear();
        PopUpLook::ForgetHideAction(*window);
    }
    return State::ClosePopUpWindow(bClose, false);
}

// The first thing that can be left is left: a message, a booster's aim, a pop-up, the level.
void LevelState::OnBackKey() {
    if (GlobalVars::IsLoading || GlobalVars::LockBackButton || GlobalVars::NeedPlayArearTip == 1) return;
    if (TakesBackKey({"UIMessageBox", "UIChallengeMap", "UIGift", "UIGiftGuide", "UIDevilRewards"})) return;
    if (GlobalVars::UsingItem != PurchasedItem::None) return m_windows.Bar.HideUseItemState();
    if (TakesBackKey({"UIGameEnd", "UIGameEndConfirm"})) return;
    UIWindowManager& windows = *UIWindowManager::Singleton;
    for (const char* window : {"UIFTUE", "UIFTUENew", "UINewItem", "UIStageTarget"})
        if (windows.IsVisible(window)) return;
    VornicHudManager* const hud = VornicHudManager::Instance;
    if (hud != nullptr && hud->IsMainMenuShown()) return hud->OnQuitClicked();
    if (windows.IsVisible("UIGetItem") && !windows.GetUIWindow("UIGetItem")->IsPopUp())
        windows.GetUIWindow("UIGetItem")->HideWindow(true);
    if (TakesBackKey({"UIChallengeStage"})) return;
    if (GetPopUpWindow() == nullptr) return PopUpQuitGameUI(true);
    ClosePopUpWindow(true, true);
}

void LevelState::BackToMap() {
    ScreenFlow::Current().BackToMap();
}

// The challenge can't be entered yet.
void LevelState::QuitChallenge(bool) {
    GameUserItemManager::Instance->ClearTemporaryPetItem();
    ScreenFlow::Current().GotoMap();
}

void LevelState::QuitGame() {
    ClosePopUpWindow(true, false);
    m_logic.SetGameFailReason(TGameFailReason::QuitBySelf);
    LeaveLost();
}

// Nobody can take the offer yet. A time bomb that has run out goes off before the board leaves.
void LevelState::PopUpGameEndUI() {
    const TGameFailReason reason = m_logic.GetFailReason();
    const bool isBombed =
        reason == TGameFailReason::TimeBombIsBombed || reason == TGameFailReason::StepLimitAndTimeBombIsBombed;
    if (!isBombed) return LeaveLost();
    m_logic.AddDelayFunc(m_logic.PlayTimeBombBombedAnimation(), [this] { LeaveLost(); });
}

void LevelState::LeaveLost() {
    EndLevel(Outcome::Lost);
    m_logic.PlayEndGameAnim(false);
    m_logic.HideUI(true);
    UIStageTarget* banner = UIWindowManager::Singleton->GetUIWindow<UIStageTarget>();
    banner->Mode = TargetMode::GameFailed;
    banner->ShowWindow(banner->Tied(
        [banner] { Timer::AddDelayFunc(BannerTime, banner->Tied([banner] { banner->HideWindow(true); })); }));
    if (!GlobalVars::UseSFX) return;
    constexpr double SilenceFade = 1, Silence = 2, MusicFade = 2;
    GameAudio::Pause(SilenceFade);
    GameAudio::PlaySound("GameFailed");
    Timer::AddDelayFunc(Silence, [] { GameAudio::UnPause(MusicFade); });
}

void LevelState::EndLevel(Outcome outcome) {
    m_outcome = outcome;
    m_endTime = engine::Time::SinceStart();
    // A game that is killed keeps what has been counted.
    StatisticsData::Save();
    BaseApplication::BaseSingleton->StorePlayTime();
}

void LevelState::DoDeInitState() {
    m_head.HideRapid();
    m_windows.Bar.HideRapid();
    m_background.HideWindow(false);
    m_logic.ClearGame();
    s_chosen.clear();
    GlobalVars::JumpStageNum = 0;
    if (!FestivalFacts::Current().IsFestivalMode())
        MapOffers::AfterLevel(GlobalVars::LastFlow() == TAppFlow::GameMode_Normal);
}
