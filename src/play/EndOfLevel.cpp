// When a level is won or lost, and how it ends: the bonus for what is left over, the exit of the board, and the
// hand-over to the level state, which shows the result or the offer to go on.
#include "board/GameUitil.h"
#include "core/GameEnviroment.h"
#include "core/GameState.h"
#include "core/GlobalVars.h"
#include "core/PlayerFacts.h"
#include "core/PurchaseFacts.h"
#include "core/StatisticsData.h"
#include "engine/base/Log.h"
#include "leveldata/CapsConfig.h"
#include "play/GameLogic.h"

namespace {

// Seconds.
constexpr float PopUpDelay = 1;
constexpr float FailurePopUpDelay = 0.5f;
constexpr float SpecialInterval = 0.3f;      // between two specials that go off in the bonus
constexpr float StepRewardInterval = 0.06f;  // between two left-over moves
constexpr double StuckTime = 12;
constexpr float ExitColumnInterval = 0.08f;
constexpr float ExitEatTime = 0.4f;
constexpr float ExitSlideTime = 0.6f;
constexpr float FailureSlideTime = 0.8f;
constexpr float LiftTime = 0.3f;

constexpr int LowestStepChange = -5;

// What the player's pace tells of how hard the level was; none for an ordinary one.
std::optional<HardScores> SignalOfPace(double secondsPerMove) {
    if (secondsPerMove > 3.3) return HardScores::SlowAct2;
    if (secondsPerMove > 2.3) return HardScores::SlowAct1;
    if (secondsPerMove < 0.8) return HardScores::FastAct2;
    if (secondsPerMove < 1.3) return HardScores::FastAct1;
    return std::nullopt;
}

}  // namespace

LevelResult GameLogic::Result() const {
    LevelResult result{.Score = m_progress, .Reason = m_failReason, .Run = m_blockArea.RuntimeStatistics};
    result.IsWon = IsStageFinish() && m_failReason == TGameFailReason::None;
    if (!result.IsWon) return result;
    const auto reached =
        std::ranges::count_if(LoadedLevel()->StarScore, [this](int score) { return m_progress >= score; });
    result.Stars = std::max(1, static_cast<int>(reached));
    return result;
}

bool GameLogic::CheckLimit() const {
    return CurStageData().StepLimit >= 1 && PlayingStageData.StepLimit == 0;
}

bool GameLogic::CheckGetEnoughScore() const {
    return m_progress >= PlayingStageData.StarScore[0];
}

void GameLogic::CheckStageFinish() {
    if (IsStageFinish()) {
        WinLevel();
        return;
    }
    if (GameEnviroment::Instance().OpenCheckFuuu) Checks.AICheckFUUU();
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
    ReportWin(CurStageData().StepLimit - PlayingStageData.StepLimit);
    if (hasBonus) {
        StartEndBonus();
        return;
    }
    if (StatisticsData* statistics = Statistics()) ++statistics->LeftZeroStepInGame;
    EndGameWon();
}

void GameLogic::ReportWin(int usedSteps) {
    GameRuntimeStatistics& run = RuntimeStatistics();
    StatisticsData* statistics = Statistics();
    if (!GlobalVars::AutoJumpStage && statistics != nullptr) statistics->GetStageStatistics().UseSteps = usedSteps;
    m_player->AddTotalStep(usedSteps);

    if (usedSteps < 3 * run.wrongMoveTotalCount) m_player->ChangeHardScore(HardScores::WrongMoves);
    if (usedSteps > 0)
        if (const auto signal = SignalOfPace(run.thinkTime / usedSteps)) m_player->ChangeHardScore(*signal);
    if (GameEnviroment::Instance().OpenAddOneStep) m_gameHeadUI->HideAddStep();
    Head().HideAdsBomb();
    run.endCoins = PlayerFacts::Current().Coins();
    run.endPaymentCount = PurchaseFacts::Current().Count();
    run.endPayments = PurchaseFacts::Current().InTotal();
}

void GameLogic::StartEndBonus() {
    m_view.PlaySound("ShowTime");
    m_passStageLeftStep = PlayingStageData.StepLimit;
    m_inEndBonus = true;
    m_bonusStartTime = Now();
    ChangeFlow(TGameFlow::EGameState_SugarDevirAnim);
    m_windows->ShowEndBonus(GameEnviroment::Instance().ShowTimeDuration);
    Hints.ClearHelpPoint();
}

void GameLogic::EatRemainingSpecials() {
    if (m_quickEnd) return;
    if (Now() - m_lastEndingActTime > StuckTime)
        engine::Log::ErrorOnce("Stuck in EGameState_EndEatingSpecial in level" +
                               std::to_string(GlobalVars::CurStageNum));
    if (!IsBoardStill()) return;

    float delay = 0;
    for (const Position cell : UsedCells()) {
        const LogicBlock* block = m_blockArea.GetBlock(cell);
        if (block == nullptr || !GameUitil::IsBomb(block->special) || block->CurState() != BlockState::Normal ||
            m_blockArea.IsBehindClosedDoor(cell) || m_blockArea.IsShielded(cell))
            continue;
        m_blockArea.EatBlock(cell, {.effect = CapsConfig::EatEffect, .delay = delay});
        m_lastEndingActTime = Now();
        delay += SpecialInterval;
    }
    // A flying bomb takes the flow along; the bonus goes on when it has landed.
    if (!IsBoardStill() || m_gameFlow != TGameFlow::EGameState_EndEatingSpecial) return;
    if (PlayingStageData.StepLimit < 1)
        FinishEndBonus();
    else
        StartStepRewards();
}

void GameLogic::FinishEndBonus() {
    if (IsStageFinish()) return EndGameWon();
    Head().Hide();
    EndGameFailed(TGameFailReason::StepLimit);
}

// A rise that no piece on the board stands for.
void GameLogic::RaiseProgress(int points) {
    if (points <= 0) return;
    m_progress += points;
    Tell(&LevelListener::OnScoreRises, points);
    Head().OnChangeProgress(points);
}

void GameLogic::StartStepRewards() {
    m_endStepRewordEffect = m_blockArea.m_gameSeed.Next(0, 1) == 0 ? TSpecialBlock::EatLineDir1 : TSpecialBlock::Bomb;
    ChangeFlow(TGameFlow::EGameState_EndStepRewarding);
    m_lastStepRewardTime = Now();
    m_stepRewardCount = 0;

    const int stepsLeft = PlayingStageData.StepLimit;
    if (GameEnviroment::Instance().ABTestIncreaseIAP && RuntimeStatistics().addStepCount == 0 && stepsLeft >= 3)
        m_player->SetTestStepChange(
            std::max(PlayerFacts::Current().TestStepChange() - (stepsLeft > 5 ? 2 : 1), LowestStepChange));
}

// Sends off one left-over move after the other; each turns a plain piece into a line bomb.
void GameLogic::RewardSteps() {
    const double now = Now();
    if (m_quickEnd || PlayingStageData.StepLimit < 1 || now - m_lastStepRewardTime <= StepRewardInterval) return;
    m_lastStepRewardTime = now;

    float duration = 0;
    const Position cell = m_blockArea.FindRandomPos();
    if (cell.IsAvailable()) {
        duration = m_view.GetDuration("EndRewardEffect");
        m_view.PlayStepReward(cell);
        WhenEnded(duration, [this, cell] { LandStepReward(cell); });
        --PlayingStageData.StepLimit;
        m_lastEndingActTime = Now();
        ++m_stepRewardCount;
        Head().OnChangeStep(PlayingStageData.StepLimit);
    } else {
        PlayingStageData.StepLimit = 0;
    }
    if (PlayingStageData.StepLimit > 0) return;
    AddDelayFunc(duration + m_stepRewardCount * StepRewardInterval, [this] {
        if (m_gameFlow == TGameFlow::EGameState_EndStepRewarding) ChangeFlow(TGameFlow::EGameState_EndEatingSpecial);
    });
    m_stepRewardCount = 0;
}

void GameLogic::LandStepReward(Position cell) {
    LogicBlock* block = m_blockArea.GetBlock(cell);
    if (block == nullptr) return;
    const bool isColumn = m_endStepRewordEffect == TSpecialBlock::EatLineDir1 && m_blockArea.m_gameSeed.Next() % 2 == 0;
    m_blockArea.TurnInto(*block, isColumn ? TSpecialBlock::EatLineDir0 : m_endStepRewordEffect);
    block->RefreshBlockSprite();
    PlayGenSpecialEffect(block->special, cell, block->m_color);
    AddProgress(CapsConfig::SugarDevirStepReward + CapsConfig::SugarDevirStepIncrease * m_stepRewardCount, cell);
}

void GameLogic::QuickEnd() {
    if (m_quickEnd || !m_inEndBonus) return;
    m_quickEnd = true;
    int bonus = 0;
    for (int step = 1; step <= m_passStageLeftStep; ++step)
        bonus += CapsConfig::SugarDevirStepReward + step * CapsConfig::SugarDevirStepIncrease;
    RaiseProgress(std::max(m_progress + bonus, PlayingStageData.StarScore[0]) - m_progress);
    PlayingStageData.StepLimit = 0;
    m_stepRewardCount = 0;
    EndGameWon();
}

// A level that is won has its first star, however few its points.
void GameLogic::EndGameWon() {
    HideUI(true);
    RaiseProgress(PlayingStageData.StarScore[0] - m_progress);
    PlayEndGameAnim(true);
    AddDelayFunc(PopUpDelay, [this] {
        if (!m_editor->TakesEnd() && GameState::Instance != nullptr) LevelKind::Current().ShowResult(false);
    });
}

void GameLogic::PlayEndGameAnim(bool win) {
    ChangeFlow(TGameFlow::EGameState_End);
    m_inEndBonus = false;
    if (!win) {
        m_isLosing = true;
        m_view.SlideBoardOut(0, FailureSlideTime);
        return;
    }
    for (const Position cell : UsedCells()) {
        LogicBlock* block = m_blockArea.GetBlock(cell);
        if (block == nullptr) continue;
        const int column = cell.y % 2 == 0 ? cell.x - BlockXStart : BlockXEnd - cell.x;
        block->SetEatEffect(CapsConfig::EatEffect, "Eat", CapsConfig::EatAnim);
        block->Eat(column * ExitColumnInterval);
    }
    m_view.SlideBoardOut((BlockXEnd - BlockXStart) * ExitColumnInterval + ExitEatTime, ExitSlideTime);

    Tell(&LevelListener::OnLevelWon);
}

float GameLogic::GameEndTweenUp(bool forward) {
    m_view.LiftBoard(forward, LiftTime);
    return LiftTime;
}

void GameLogic::EndGameFailed(TGameFailReason reason) {
    m_failReason = reason;
    ChangeFlow(TGameFlow::EGameState_End);
    m_inEndBonus = false;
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
    const TGameFailReason reason = std::exchange(m_failReason, TGameFailReason::None);
    const bool lacksMoves = reason != TGameFailReason::TimeBombIsBombed;
    if (!lacksMoves || reason == TGameFailReason::StepLimitAndTimeBombIsBombed) TimeBombs.AddTimeBombCountDownStep(moves);
    ChangeFlow(TGameFlow::EGameState_Playing);
    if (!lacksMoves) return;
    AddStep(moves);
    m_extraStepAdded = moves;
    PlayAddStepAnim();
}

void GameLogic::AddStep(int steps) {
    if (CurStageData().StepLimit < 1) return;  // there is no limit to raise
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
        Head().OnChangeStep(PlayingStageData.StepLimit);
        m_extraStepAdded = 0;
    });
}
