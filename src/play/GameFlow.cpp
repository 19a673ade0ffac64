// The flow of a running level. Each step decides first: it runs the current flow state, looks at the board when it is
// idle, ends levels, and starts hints. Then it moves the board on.
#include "board/AreaElements.h"
#include "core/GameEnviroment.h"
#include "core/GlobalVars.h"
#include "engine/base/Time.h"
#include "obstacles/BoardEffects.h"
#include "obstacles/BoardShuffle.h"
#include "obstacles/VirusTurns.h"
#include "play/AimedItems.h"
#include "play/EndBonus.h"
#include "play/GameLogic.h"
#include "play/LevelClock.h"
#include "play/MoveHints.h"
#include "play/PieceSwap.h"

namespace {

// Seconds.
constexpr double IntroTime = 2.2;
constexpr float ShowNoPossibleExhangeTextTime = 1;  // the no-move notice, before the shuffle
constexpr double SugarDevirAnimTime = 0.3;          // the win banner, before the bonus
constexpr double IdleCheckInterval = 0.25;
constexpr double IdleFlashInterval = 7;
constexpr float IdleFlashSpeed = 0.12f;

}  // namespace

void GameLogic::Update() {
    if (!m_bAvailable) return;
    // The time of a tutorial step is no play time.
    if (m_gameFlow == TGameFlow::EGameState_FTUE) m_gameStartTimeReal += engine::Time::FrameTime();
    std::exception_ptr failure;
    const auto run = [&](void (GameLogic::*part)()) {
        try {
            if (m_bAvailable) (this->*part)();
        } catch (...) {
            if (!failure) failure = std::current_exception();  // the later ones may only follow from it
        }
    };
    m_clock->AddFrame(engine::Time::FrameTime());
    while (m_bAvailable && m_clock->TakeStep()) {
        m_clock->RunDueCalls();
        run(&GameLogic::Decide);
        run(&GameLogic::MoveBoard);
    }
    run(&GameLogic::DrawGraphics);
    engine::Time::SetScale(Bonus->Speed());
    if (failure) std::rethrow_exception(failure);
}

void GameLogic::MoveBoard() {
    EditStopDroping = m_editor->StopsFalls();
    ProcessMoveBlock();
    m_blockArea.CurTime = Now();
    m_blockArea.ProcessDelayProcessGrid();
    m_blockArea.ProcessEatUpdate();
    m_blockArea.ProcessDropDownMove();
    GrantWonItems();
    if (m_blockArea.HasGenerated()) m_blockArea.Elements->ShowGenerated(IsNothingMoving(true));
    m_blockArea.ProcessDropDown();
    Items->FollowExchangeChoice();
}

void GameLogic::Decide() {
    if (m_bReadyToStart == Opening::Intro) {
        if (Now() - m_readyToStartTime > IntroTime) EndIntro();
        return;
    }

    ProcessState();
    if (!m_editor->HoldsBoard()) {
        if (m_gameFlow == TGameFlow::EGameState_Playing) CheckIdleBoard();
        if (m_gameFlow == TGameFlow::EGameState_Playing && IsNothingMoving(true)) ProcessHelp();
    }
    if (m_lastFlashBlockTime > 0 && Now() - m_lastFlashBlockTime > IdleFlashInterval)
        FlashBoard({-1, -1}, IdleFlashSpeed);
}

// The player may move, and nothing happens until he does.
void GameLogic::ProcessHelp() {
    if (!IsBoardStill() || !IsMoveAble() || IsStageFinish()) return;
    if (m_idleBoardChecked && !Hints->HasMove()) {
        m_windows->ShowTargetBanner(TargetMode::AutoResort);
        AddDelayFunc(ShowNoPossibleExhangeTextTime, [this] { m_windows->HideTargetBanner(); });
        ChangeFlow(TGameFlow::EGameState_ResortAnim);
    }
    Hints->ShowIfDue();
    Viruses->VirusRandomWink();
}

void GameLogic::FlashBoard(Position start, float interval) {
    m_lastFlashBlockTime = Now();
    m_view.AddBlockFlash(start, interval);
}

void GameLogic::DrawGraphics() {
    Swap->PlaceSwap();
    m_view.DrawGraphics();
}

void GameLogic::GrantWonItems() {
    for (const auto& [key, item] : m_blockArea.m_genItems) {
        m_view.PlayGetItem(Position::CreatePosition(key), item);
        m_player->AddTemporaryItem(item);
        ++GetFreeItemCount;
    }
    m_blockArea.m_genItems.Clear();
}

// Where swaps are allowed while pieces fall, this looks at the board then too, so that a level ends as soon as its
// targets are met.
void GameLogic::CheckIdleBoard() {
    const double now = Now();
    if (now - m_nextCheckGameZoneTime <= IdleCheckInterval || !IsNothingMoving(true)) return;
    m_nextCheckGameZoneTime = now;
    const bool started = m_blockArea.DropDown();
    if (m_blockArea.m_needProcessDropDownEnd || started) {
        m_blockArea.ProcessDropDown();
    } else {
        // Pieces that are being eaten must not match once more.
        m_idleBoardChecked = IsBoardStill() && !m_blockArea.Match3GameZone();
        CheckStageFinish();
    }
}

bool GameLogic::IsAtRest() const {
    if (m_bReadyToStart != Opening::Over || m_blockArea.Dropping || !IsBoardStill() || !IsMoveAble()) return false;
    // A tutorial step comes only after the board was looked at.
    return m_editor->HoldsBoard() || m_gameFlow == TGameFlow::EGameState_FTUE || (m_idleBoardChecked && HelpMove());
}

void GameLogic::ChangeFlow(TGameFlow flow) {
    m_idleBoardChecked = false;
    m_gameFlow = flow;
    m_curStateStartTime = Now();
    if (flow == TGameFlow::EGameState_Playing) {
        RuntimeStatistics().dropEndTime = Now();
        m_nextCheckGameZoneTime = 0;
    }
}

bool GameLogic::IsNothingMoving(bool checkFlow) const {
    if (checkFlow && m_gameFlow != TGameFlow::EGameState_Playing && m_gameFlow != TGameFlow::EGameState_FTUE)
        return false;
    if (IsSwapMoving()) return false;
    return IsBoardStill() || GameEnviroment::Instance().EnableMoveWhenDroping;
}

bool GameLogic::IsStageFinish() const {
    if (GlobalVars::AutoJumpStage) return true;
    const StageData& loaded = CurStageData();
    for (int slot = 0; slot < StageData::CollectSlots; ++slot)
        if (loaded.CollectCount[slot] > 0 && PlayingStageData.CollectCount[slot] < loaded.CollectCount[slot])
            return false;
    return true;
}

void GameLogic::ProcessState() {
    const double timePast = Now() - m_curStateStartTime;
    switch (m_gameFlow) {
        case TGameFlow::EGameState_ResortAnim:
            if (timePast > ShowNoPossibleExhangeTextTime) Shuffle->PlayAutoResortEffect();
            break;
        case TGameFlow::EGameState_EffectTime:
            Effects->ProcessEffectTime();
            break;
        case TGameFlow::EGameState_SugarDevirAnim:
            if (timePast <= SugarDevirAnimTime || !IsBoardStill()) break;
            KeepRecords();  // only now is the winning move over
            ChangeFlow(TGameFlow::EGameState_EndEatingSpecial);
            break;
        case TGameFlow::EGameState_EndEatingSpecial:
            Bonus->EatRemainingSpecials();
            break;
        case TGameFlow::EGameState_EndStepRewarding:
            Bonus->RewardSteps();
            break;
        default:
            break;
    }
}

// A flying bomb of the end bonus has taken the flow along.
void GameLogic::GoOnAfterEffect() {
    ChangeFlow(Bonus->IsRunning() ? TGameFlow::EGameState_EndEatingSpecial : TGameFlow::EGameState_Playing);
}
