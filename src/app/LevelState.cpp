/*
 * Runs the screen of a level, from loading it to leaving it. DoInitState just marks the level as
 * not entered; the next Update loads it, waits for a smooth start of the intro, and from then on
 * drives the game logic each frame. Gestures go to the board, pop-ups pause the logic and closing
 * them resumes it. m_outcome leaves Running once per level, when the result is booked, and guards
 * against booking it twice. The static s_chosen carries a level named at launch into the first
 * load.
 */
#include "app/LevelState.h"

#include "anim/CameraEffectManager.h"
#include "app/BackKey.h"
#include "app/PopUpLook.h"
#include "cloud/UICloudConnect.h"
#include "core/BaseApplication.h"
#include "core/GameObjectPool.h"
#include "core/GlobalVars.h"
#include "core/ScreenFlow.h"
#include "core/StatisticsData.h"
#include "core/Timer.h"
#include "economy/EconomyEvents.h"
#include "economy/GameUserItemManager.h"
#include "engine/app/Input.h"
#include "engine/app/MainLoop.h"
#include "engine/base/Log.h"
#include "engine/render/Screen.h"
#include "engine/scene/Localization.h"
#include "engine/scene/Scene.h"
#include "engine/services/Files.h"
#include "events/WinningStreak.h"
#include "leveldata/CapsConfig.h"
#include "levelui/LostLevel.h"
#include "levelui/UIGameEnd.h"
#include "levelui/UIGameEndSpecial.h"
#include "levelui/UIQuitGame.h"
#include "levelui/UIStageInfo.h"
#include "map/MapRoles.h"
#include "map/VornicHudManager.h"
#include "modes/ChallengeCourse.h"
#include "modes/LevelBooking.h"
#include "modes/UIChallengeStage.h"
#include "play/BoardTouches.h"
#include "tutorial/FtueManager.h"
#include "ui/HudManager.h"
#include "ui/UILoading.h"
#include "ui/UIMessageBox.h"
#include "ui/UIWindowManager.h"

namespace {

// The first frames of a level are slow; the intro waits until they are over.
constexpr int FramesBeforeIntro = 3;

// Digits alone: "7" is a number, while "", "-7" and "7.txt" are not.
bool IsNumber(const std::string& text) {
    return !text.empty() && text.find_first_not_of("0123456789") == text.npos;
}

}  // namespace

// A name that is no number has to be an existing file, so a typing error shows at launch. Whether
// a numbered level exists isn't checked here. An empty text drops the choice.
void LevelState::Choose(const std::string& level) {
    if (!level.empty() && !IsNumber(level) && !engine::Files::Exists(level))
        throw engine::Error("there is no level " + level);
    s_chosen = level;
}

LevelState::LevelState()
    : m_logic(m_screen),
      m_background(*UIWindowManager::Singleton->GetUIWindow<UIGameBackground>()),
      m_head(*UIWindowManager::Singleton->GetUIWindow<UIGameHead>()),
      m_challengeHead(*UIWindowManager::Singleton->GetUIWindow<UIGameChallengeHead>()) {
    // The logic gets pointers to members of this state and to windows that the window manager
    // holds.
    m_logic.SetHead(&m_head);
    m_logic.SetChallengeHead(&m_challengeHead);
    m_logic.SetScreen(engine::Screen::Width(), engine::Screen::Height(), engine::Screen::PixelHeight());
    m_logic.SetWindows(&m_windows);
    m_logic.SetMoveGate(&m_tutorial);
    m_logic.SetEditor(&m_editor);
    m_logic.AddListener(&m_counter);
    m_logic.AddListener(&m_events);
    m_logic.AddListener(&m_unbookedWin);
    m_logic.AddListener(&m_unplayed);
    ConnectTouches();
    // The answer is true when there are unsaved edits, and then the question is up; if the player
    // chooses to leave, it calls RequestQuit.
    engine::MainLoop::SetCloseQuestion(Tied([this] {
        const bool isUnsaved = m_editor.HasEdits();
        if (isUnsaved) AskToLeaveEditor(engine::MainLoop::RequestQuit);
        return isUnsaved;
    }));
    // A purchase that comes to nothing leaves the level paused with no window over it; this takes
    // the player back.
    EconomyEvents::PurchaseIsOff.Add(Tied([this] { ReturnToLevel(); }));
}

LevelState::~LevelState() {
    engine::Input::GestureEvents& gestures = engine::Input::Gestures();
    // The slots have to match those filled in ConnectTouches, as each handler is removed from the
    // event that gave it.
    gestures.TouchStart.Remove(m_gestures[0]);
    gestures.Drag.Remove(m_gestures[1]);
    gestures.TouchUp.Remove(m_gestures[2]);
    gestures.SimpleTap.Remove(m_gestures[3]);
}

void LevelState::ConnectTouches() {
    using engine::Input::Gesture;
    engine::Input::GestureEvents& gestures = engine::Input::Gestures();
    // A touch that began on a button or window belongs to it to the end, so the board sees neither
    // its start nor its moves.
    m_gestures[0] = gestures.TouchStart.Add(Tied([this](const Gesture& touch) {
        if (!touch.StartedOnUi) m_logic.Touches->OnTouchBegin(touch.Finger, touch.Position);
    }));
    m_gestures[1] = gestures.Drag.Add(Tied([this](const Gesture& touch) {
        if (!touch.StartedOnUi) m_logic.Touches->OnTouchMove(touch.Finger, touch.Position);
    }));
    m_gestures[2] = gestures.TouchUp.Add(Tied([this](const Gesture& touch) {
        // Asked before StartedOnUi: a lost touch has no proper end, and the board has to let go of
        // whatever it holds.
        if (touch.IsLost) return m_logic.Touches->LetGo();
        if (!touch.StartedOnUi) m_logic.Touches->OnTouchEnd(touch.Finger, touch.Position);
    }));
    // Taps are passed on from the interface too, with the flag, and Touches decides what they
    // mean.
    m_gestures[3] = gestures.SimpleTap.Add(Tied(
        [this](const Gesture& touch) { m_logic.Touches->OnTap(touch.Finger, touch.Position, touch.StartedOnUi); }));
}

void LevelState::DoInitState() {
    engine::Log::Info("DoInitGameState");
    // Makes the next Update load the level, also when the same state is entered again.
    m_isEntered = false;
    if (UICloudConnect* sign = UIWindowManager::Singleton->GetUIWindowIfExist<UICloudConnect>()) sign->HideWindow(true);
}

void LevelState::OnLoadLevel() {
    // Guard answers whether the start ran through. If not, the half-built level is cleared under a
    // Guard of its own, since that may fail as well, and the player is sent back.
    if (engine::Guard("start of a level", [this] { StartLevel(); })) return;
    engine::Guard("end of a broken level", [this] { m_logic.ClearGame(); });
    LeaveUnplayed();
    const auto isBack = [] {
        return BaseApplication::BaseSingleton->CurStateEnum == StateEnum::Login && !GlobalVars::IsLoading;
    };
    // A message shown now would belong to the screen being left, so it waits until the change of
    // state and its loading are over.
    Timer::AddDelayFunc(engine::Free(isBack),
                        [] { UIMessageBox::Show(engine::Localization::Get("LevelUnreadable"), true); });
}

void LevelState::StartLevel() {
    // Set first, so that a level which fails to load isn't tried again in each Update.
    m_isEntered = true;
    m_editor.Forget();
    // A level started over still has the old board.
    if (m_logic.m_bAvailable) m_logic.ClearGame();
    LoadChosenLevel();
    // Without an item manager, or in a level that doesn't count, the logic gets no player at all.
    const bool hasPlayer = GameUserItemManager::Instance != nullptr && LevelKind::Current().CountsForPlayer();
    m_logic.SetPlayer(hasPlayer ? &m_player : nullptr);
    GlobalVars::SetCurAppFlow(LevelKind::Current().Flow());
    m_outcome = Outcome::Running;
    if (FtueManager* tutorials = FtueManager::Instance) {
        tutorials->InitFtue();
        tutorials->LoadStageFtue(FtueType::Game);
    }
    // Comes after the level data, the player, the flow and the tutorials, which have to stand when
    // the board is built.
    m_logic.Init();
    UnplayedLevel::Keep();
    // With this false and the count at 0, Update goes through StartIntro again.
    m_bGameLogicStarted = false;
    m_background.ShowGameBackground();
    m_waitLoadingCount = 0;
    if (CameraEffectManager::Singleton != nullptr) CameraEffectManager::Singleton->EndBlurRapid();
    CapsConfig::Instance->GameSpeed = 1;
}

void LevelState::LoadChosenLevel() {
    // Taken and emptied in one step, so the choice holds for one start; later starts use the
    // current kind of level as it is.
    const std::string chosen = std::exchange(s_chosen, {});
    if (IsNumber(chosen)) {
        LevelKind::Road().Choose(std::stoi(chosen));
    } else if (!chosen.empty()) {
        std::shared_ptr<StageData> level = StageData::CreateStageData();
        // A file that can't be read counts as empty text; the check for cells below is there for
        // such levels.
        level->ReadText(engine::Files::Read(chosen).value_or(""));
        level->fileName = chosen;
        LevelKind::ChooseLoaded(std::move(level));
    }
    LevelKind::Current().Load();
    if (!GlobalVars::CurStageData->IsPlayable()) throw engine::Error("the level has no cells: " + chosen);
}

void LevelState::Update() {
    // Loading happens here and not on entering the state. If it fails, the logic isn't available
    // and the next line ends the frame.
    if (!m_isEntered) OnLoadLevel();
    if (!m_logic.m_bAvailable) return;
    const auto run = [this] {
        if (!m_bGameLogicStarted) StartIntro();
        // Asks again rather than using an else, so the logic gets its first update in the frame in
        // which the intro begins.
        if (m_bGameLogicStarted) m_logic.Update();
    };
    if (!engine::Guard("level", run)) m_editor.OnFailure();
}

void LevelState::StartIntro() {
    // Called once a frame until the intro starts: the first two calls just count, and the third is
    // the earliest that can pass, provided the object pool has nothing left to load.
    const bool isMade = ++m_waitLoadingCount >= FramesBeforeIntro && GameObjectPool::Instance().TimerLoadCount() == 0;
    if (!isMade || !m_screen.HasItsPictures() || !UILoading::IsScreenReady()) return;
    HudManager::Current().HideAllItem(false);
    // The intro is set off while the loading screen still covers the level, which is lifted last.
    m_logic.PlayStartEffect();
    m_bGameLogicStarted = true;
    UILoading::HideLoading();
}

void LevelState::PopUpWindow(ModalWindow* window) {
    if (window == nullptr) return;
    // Dropped before the window opens, so that an action left from an earlier showing can't run
    // now.
    PopUpLook::ForgetShowAction(*window);
    State::PopUpWindow(window);
    // Pausing comes before the check for another window, since the board has to stand still
    // whichever is on top.
    m_logic.PauseGame();
    m_windows.HideNotices();
    if (GetPopUpWindow() != window) return;  // it has opened another one
    PopUpLook::Show(window->TemplateName(), PopUpLook::Screen::Level, false);
}

bool LevelState::ClosePopUpWindow(bool bClose) {
    if (ModalWindow* window = GetPopUpWindow()) {
        // The game goes on when no further window is open and the limit isn't reached. With no
        // moves left it stays paused, as the end of the level is next.
        if (SubWindowCount() == 0 && !m_logic.CheckLimit()) {
            HudManager::Current().JustShowMainMenu();
            m_logic.ResumeGame(true);
        }
        PopUpLook::Clear();
        PopUpLook::ForgetHideAction(*window);
    }
    // The base class closes the window last, as the steps above still need to know which one it
    // is.
    return State::ClosePopUpWindow(bClose);
}

// The first thing that can be left is left: a message, a booster's aim, a pop-up, the level.
void LevelState::OnBackKey() {
    // A story that is due waits for the end of the level.
    const bool isStoryNext = GlobalVars::NeedPlayArearTip == 1 && m_outcome != Outcome::Running;
    if (GlobalVars::IsLoading || GlobalVars::LockBackButton || isStoryNext) return;
    // The order of these blocks is the order in which things are left: each returns once it has
    // used the key, so one press does one step.
    if (TakesBackKey({"UIADVideoTip", "UIMessageBox", "UIQuitGame", "UIChallengeMap", "UIGift", "UIGiftGuide",
                      "UIDevilRewards", "UIDialog"}))
        return;
    if (m_windows.Bar.IsItemShown()) {
        m_windows.Bar.HideUseItemState();
        return;
    }
    if (TakesBackKey({"UIGameEnd", "UIGameEndConfirm"})) return;
    UIWindowManager& windows = *UIWindowManager::Singleton;
    if (MapTutorials::Current().HoldsScreen()) return;
    // While one of these is up, the key does nothing.
    for (const char* window : {"UIFTUENew", "UINewItem", "UIStageTarget"})
        if (windows.IsVisible(window)) return;
    VornicHudManager* const hud = VornicHudManager::Instance;
    if (hud != nullptr && hud->IsMainMenuShown()) return hud->OnQuitClicked();
    // There is no return here: the same press goes on to whatever lies below.
    if (windows.IsVisible("UIGetItem") && !windows.GetUIWindow("UIGetItem")->IsPopUp())
        windows.GetUIWindow("UIGetItem")->HideWindow(true);
    if (TakesBackKey({"UIChallengeStage"})) return;
    const ModalWindow* const popUp = GetPopUpWindow();
    // With nothing left to close, the level itself is next, and in a challenge the player is asked
    // first.
    if (popUp == nullptr) return PopUpQuitGameUI(true);
    // A pop-up that leads on when it is left does so itself.
    if (!TakesBackKey({popUp->TemplateName()})) ClosePopUpWindow(true);
}

void LevelState::BackToMap() {
    LevelKind::Current().Leave(false);
}

void LevelState::ReturnToLevel() {
    // A level that is over, or that has a window open, isn't touched: closing the window resumes
    // it.
    if (!m_logic.m_bAvailable || m_outcome != Outcome::Running || GetPopUpWindow() != nullptr || SubWindowCount() > 0)
        return;
    // If the moves have run out, there is nothing to resume, and the offer to play on comes up
    // again.
    if (m_logic.PlayingStageData.StepLimit != 0 || m_logic.GetFailReason() != TGameFailReason::StepLimit)
        m_logic.ResumeGame(true);
    else
        PopUpGameEndUI();
}

void LevelState::QuitChallenge(bool) {
    ChallengeCourse::Instance->End(ChallengeCourse::WayBack::Map);
}

// With `refresh`, the level is booked first.
void LevelState::PopUpChallengeStageUI(bool refresh) {
    if (refresh) {
        if (m_outcome != Outcome::Running) return;
        // The result is taken before booking and ending, and the same copy serves both.
        const LevelResult result = m_logic.Result();
        LevelBooking::Book(result);
        EndLevel(result.IsWon);
    }
    PopUpWindow(UIWindowManager::Singleton->GetUIWindow<UIChallengeStage>());
}

LevelState::Outcome LevelState::LastOutcome() const {
    // The state's own outcome comes first; while it says Running, a fail reason in the logic
    // already counts as lost, before anything is booked.
    if (m_outcome != Outcome::Running || !m_logic.m_bAvailable) return m_outcome;
    // The offer to play on is up.
    return m_logic.GetFailReason() == TGameFailReason::None ? Outcome::Running : Outcome::Lost;
}

// Before the first move the player simply leaves. A level that is lost is left already.
void LevelState::PopUpQuitGameUI(bool confirm) {
    if (!m_logic.m_bAvailable) return;
    // In the editor no game is at stake, so just unsaved edits call for a question.
    if (m_editor.IsEditing()) return m_editor.HasEdits() ? AskToLeaveEditor(LeaveUnplayed) : LeaveUnplayed();
    const bool isOfRun = LevelKind::Current().IsOfRun(), isBetweenLevels = m_outcome != Outcome::Running;
    // Within a run the player may also leave between two levels, when the outcome is no longer
    // Running. Elsewhere a level that is decided ignores the request.
    if (!(isOfRun && isBetweenLevels) && (LastOutcome() != Outcome::Running || m_logic.IsStageFinish())) return;
    if (isOfRun && !confirm) return QuitChallenge(true);
    // What a won level has brought waits below the question.
    if (isOfRun) return UIWindowManager::Singleton->GetUIWindow<UIQuitGame>()->PopUp(true);
    // No move made and a kind of level that is free to leave: nothing is lost, so nothing is
    // asked.
    if (m_logic.RuntimeStatistics().useStep == 0 && LevelKind::Current().IsFreeToLeave()) return LeaveUnplayed();
    // A streak at stake gets a window of its own, which says what would be broken.
    const bool hasStake = WinningStreak::Instance != nullptr && WinningStreak::Instance->HasStake();
    PopUpWindow(UIWindowManager::Singleton->OpenByName(hasStake ? "UIWinningBreak" : "UIQuitGame"));
}

// Leaves as if the level had never been started. It also serves a level that failed to load, so it
// relies on no board.
void LevelState::LeaveUnplayed() {
    EventsInLevel::ReturnEntry();
    UnplayedLevel::Forget();
    LevelKind::Current().Leave(true);
}

void LevelState::AskToLeaveEditor(void (*leave)()) {
    const auto text = [](const char* key) { return engine::Localization::Get(key); };
    const auto closeAndLeave = [leave] {
        // The question is closed before leaving, which may change the screen under it.
        UIWindow::ClosePopUp();
        leave();
    };
    UIMessageBox::ShowConfirm(text("EditorUnsaved"), true, engine::Free(closeAndLeave), UIWindow::ClosePopUp,
                              text("EditorLeave"), text("EditorStay"));
    UIMessageBox::MustBeSeen();
}

void LevelState::QuitGame() {
    // Closed first, so that the question is gone before the challenge or the level ends.
    ClosePopUpWindow(true);
    if (LevelKind::Current().IsOfRun()) return QuitChallenge(true);
    if (m_logic.IsStageFinish()) return;
    // The reason has to be set before LostLevel takes over, so that the loss counts as the
    // player's own choice.
    m_logic.SetGameFailReason(TGameFailReason::QuitBySelf);
    LostLevel::Leave();
}

void LevelState::PopUpGameEndUI() {
    PopUpWindow(UIWindowManager::Singleton->GetUIWindow<UIGameEnd>());
}
void LevelState::PopUpGameEndSpecialUI() {
    PopUpWindow(UIWindowManager::Singleton->GetUIWindow<UIGameEndSpecial>());
}

// What was won is booked and stored before anything is shown.
void LevelState::PopUpRetryUI(bool bShowReduceHeart) {
    MapTutorials::Current().EndStep();
    // A second call for the same level ends here, before anything could be booked twice.
    if (m_outcome != Outcome::Running) return;
    // Despite the method's name, won levels come this way too: Book tells which it was, and
    // ShowNext picks what follows.
    EndLevel(m_after.Book(bShowReduceHeart).IsWon);
    m_after.ShowNext();
}

// A game that is killed keeps what has been counted.
void LevelState::EndLevel(bool isWon) {
    m_outcome = isWon ? Outcome::Won : Outcome::Lost;
    // Stored at once rather than on leaving the screen.
    StatisticsData::Save();
    BaseApplication::BaseSingleton->StorePlayTime();
}

void LevelState::PopUpStageInfo() {
    PopUpWindow(UIWindowManager::Singleton->GetUIWindow<UIStageInfo>());
}

void LevelState::DoDeInitState() {
    m_windows.Bar.HideWindow(false);
    m_head.HideWindow(false);
    m_challengeHead.HideWindow(false);
    m_background.HideWindow(false);
    // The windows are hidden before the board they show is cleared, and the kind of level is told
    // last, when nothing of it is left on the screen.
    m_logic.ClearGame();
    m_editor.Forget();
    LevelKind::Current().OnScreenLeft();
}
