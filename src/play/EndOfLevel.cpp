// When a level is won or lost, and how it ends: the exit of the board, and the hand-over to the level state, which
// shows the result or the offer to go on.
#include "board/GameUitil.h"
#include "core/GameEnviroment.h"
#include "core/GameState.h"
#include "core/GlobalVars.h"
#include "core/PlayerFacts.h"
#include "core/PurchaseFacts.h"
#include "core/StatisticsData.h"
#include "leveldata/CapsConfig.h"
#include "obstacles/TimeBombTurns.h"
#include "play/DeveloperChecks.h"
#include "play/EndBonus.h"
#include "play/GameLogic.h"
#include "play/LevelScore.h"
#include "play/PlayerSkill.h"

namespace {

// Seconds.
constexpr float PopUpDelay = 1;
constexpr float FailurePopUpDelay = 0.5f;
// Between the starts of neighbouring columns when the pieces leave a won board.
constexpr float ExitColumnInterval = 0.08f;
constexpr float ExitEatTime = 0.4f;
constexpr float ExitSlideTime = 0.6f;
constexpr float FailureSlideTime = 0.8f;
constexpr float LiftTime = 0.3f;

}  // namespace

LevelResult GameLogic::Result() const {
    LevelResult result{.Score = GetProgress(), .Reason = m_failReason, .Run = m_blockArea.RuntimeStatistics};
    result.Run.endCoins = PlayerFacts::Current().Coins();
    result.Run.endPaymentCount = PurchaseFacts::Current().Count();
    result.Run.endPayments = PurchaseFacts::Current().InTotal();
    // Both are needed: a level that was given up as failed doesn't count as won, even if its
    // targets are met.
    result.IsWon = IsStageFinish() && m_failReason == TGameFailReason::None;
    if (!result.IsWon) return result;
    const auto reached =
        std::ranges::count_if(LoadedLevel()->StarScore, [this](int score) { return GetProgress() >= score; });
    // Winning is worth one star even where the score reaches none of the marks.
    result.Stars = std::max(1, static_cast<int>(reached));
    return result;
}

bool GameLogic::CheckLimit() const {
    // A level whose own limit is below 1 is played without one, and can't run out of moves.
    return CurStageData().StepLimit >= 1 && PlayingStageData.StepLimit == 0;
}

bool GameLogic::CheckGetEnoughScore() const {
    return GetProgress() >= PlayingStageData.StarScore[0];
}

void GameLogic::CheckStageFinish() {
    // The win is looked at before the limit, so a last move that meets the targets wins.
    if (IsStageFinish()) {
        WinLevel();
        return;
    }
    if (GameEnviroment::Instance().OpenCheckFuuu) Checks->AICheckFUUU();
    // The cascade and the turns of the last move may still bring what is missing.
    if (CheckLimit() && IsBoardStill() && !m_blockArea.Dropping) EndGameFailed(TGameFailReason::StepLimit);
}

void GameLogic::WinLevel() {
    bool hasBonus = PlayingStageData.StepLimit > 0;
    for (const Position cell : UsedCells()) {
        const LogicBlock* block = m_blockArea.GetBlock(cell);
        hasBonus |= block != nullptr && block->special != TSpecialBlock::Normal;
    }
    // What still falls may yet make a special.
    if (!hasBonus && !IsBoardStill()) return;

    m_blockArea.OnStageFinished();
    Tell(&LevelListener::OnTargetsMet);
    // The bonus counts StepLimit down to zero, so the moves used have to be worked out before it
    // starts. With a limit of 25 and 4 left, 21 were used.
    ReportWin(CurStageData().StepLimit - PlayingStageData.StepLimit);
    KeepRecords();
    if (hasBonus) {
        // QuickEnd needs the number at the moment of the win to tell which moves were already
        // paid.
        m_passStageLeftStep = PlayingStageData.StepLimit;
        Bonus->StartEndBonus();
        return;
    }
    EndGameWon();
}

void GameLogic::ReportWin(int usedSteps) {
    if (StatisticsData* statistics = Statistics()) {
        if (!GlobalVars::AutoJumpStage) statistics->GetStageStatistics().UseSteps = usedSteps;
        if (CheckLimit()) ++statistics->LeftZeroStepInGame;
    }
    m_player->AddTotalStep(usedSteps);

    Skill->ReportPace(usedSteps);
    if (GameEnviroment::Instance().OpenAddOneStep) m_gameHeadUI->HideAddStep();
    Head().HideAdsBomb();
}

// A level that is won has its first star, however few its points.
void GameLogic::EndGameWon() {
    HideUI(true);
    Score->RaiseProgress(PlayingStageData.StarScore[0] - GetProgress());
    PlayEndGameAnim(true);
    AddDelayFunc(PopUpDelay, [this] {
        // Asked when the delay is over, since the level state may be gone by then.
        if (!m_editor->TakesEnd() && GameState::Instance != nullptr) LevelKind::Current().ShowResult(false);
    });
}

void GameLogic::PlayEndGameAnim(bool win) {
    ChangeFlow(TGameFlow::EGameState_End);
    // Brings speed and sound back to normal, and makes landings of moves still in flight do
    // nothing.
    Bonus->Stop();
    if (!win) {
        m_isLosing = true;
        m_view.SlideBoardOut(0, FailureSlideTime);
        return;
    }
    for (const Position cell : UsedCells()) {
        LogicBlock* block = m_blockArea.GetBlock(cell);
        if (block == nullptr) continue;
        // Rows alternate: even ones empty from the left, odd ones from the right. On columns 0 to
        // 8, a piece at x = 2 waits 0.16 seconds in an even row and 0.48 in an odd one.
        const int column = cell.y % 2 == 0 ? cell.x - BlockXStart : BlockXEnd - cell.x;
        block->SetEatEffect(CapsConfig::EatEffect, "Eat", CapsConfig::EatAnim);
        block->Eat(column * ExitColumnInterval);
    }
    // The board starts to slide when the last column has begun to go and has had its time: with
    // nine columns, 8 * 0.08 + 0.4 = 1.04 seconds.
    m_view.SlideBoardOut((BlockXEnd - BlockXStart) * ExitColumnInterval + ExitEatTime, ExitSlideTime);

    Tell(&LevelListener::OnLevelWon);
}

// Gives back how long the lift takes, so that the caller can time what follows.
float GameLogic::GameEndTweenUp(bool forward) {
    m_view.LiftBoard(forward, LiftTime);
    return LiftTime;
}

void GameLogic::EndGameFailed(TGameFailReason reason) {
    // Kept in the field because the delayed PopUpFailure picks its window by it, and GoOn later
    // decides by it what to add.
    m_failReason = reason;
    ChangeFlow(TGameFlow::EGameState_End);
    Bonus->Stop();
    HideUI(false);
    AddDelayFunc(FailurePopUpDelay, [this] { PopUpFailure(); });
}

void GameLogic::PopUpFailure() {
    if (m_editor->TakesEnd() || GameState::Instance == nullptr) return;
    if (m_failReason == TGameFailReason::CanNotRestore || m_failReason == TGameFailReason::ScoreNotEnough)
        GameState::Instance->PopUpGameEndSpecialUI();
    else
        GameState::Instance->PopUpGameEndUI();
}

void GameLogic::GoOn(int moves) {
    // Clearing the reason matters for the end: while one is set, Result reports the level as lost.
    const TGameFailReason reason = std::exchange(m_failReason, TGameFailReason::None);
    // A bomb that went off gets a longer countdown but no moves, running out of moves gets moves
    // alone, and the combined reason gets both.
    const bool lacksMoves = reason != TGameFailReason::TimeBombIsBombed;
    if (!lacksMoves || reason == TGameFailReason::StepLimitAndTimeBombIsBombed)
        TimeBombs->AddTimeBombCountDownStep(moves);
    ChangeFlow(TGameFlow::EGameState_Playing);
    if (!lacksMoves) return;
    AddStep(moves);
    m_extraStepAdded = moves;
    PlayAddStepAnim();
}

void GameLogic::AddStep(int steps) {
    if (CurStageData().StepLimit < 1) return;  // there is no limit to raise
    // Both limits rise together, so the moves used, which are their difference, stay right: 25 and
    // 0 become 30 and 5, and 25 are still used.
    CurStageData().StepLimit += steps;
    PlayingStageData.StepLimit += steps;
    RuntimeStatistics().addStep += steps;
    // Drops that are spaced by moves keep their spacing.
    m_blockArea.GetSpecialCounter(TSpecialBlock::Nut).lastDropStep += steps;
    for (const TSpecialBlock kind : GameUitil::SpecialDropPrioritylevel)
        m_blockArea.GetSpecialCounter(kind).lastDropStep += steps;
}

void GameLogic::PlayAddStepAnim() {
    m_view.PlayAddStep(m_extraStepAdded);
    WhenEnded(m_view.GetDuration("Add5Agile0"), [this] {
        // The head shows the new number only when the animation has ended, though the moves
        // themselves count at once.
        Head().OnChangeStep(PlayingStageData.StepLimit);
        m_extraStepAdded = 0;
    });
}
