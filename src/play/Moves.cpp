// A move of the player: when he may begin one, what becomes of his swap, and what there is to do when all that it has
// set off is over.
#include "core/GameEnviroment.h"
#include "core/StatisticsData.h"
#include "leveldata/CapsConfig.h"
#include "obstacles/TimeBombTurns.h"
#include "play/AimedItems.h"
#include "play/DeveloperChecks.h"
#include "play/GameLogic.h"
#include "play/LevelScore.h"
#include "play/MoveHints.h"
#include "play/PieceSwap.h"
#include "play/PlayerSkill.h"

namespace {

constexpr int HurryUpSteps = 5;
constexpr float HurryUpTime = 2.5f;  // seconds, as the next one
constexpr float BloomingTime = 1.2f;
constexpr int PraisedCombo = 5;

template <typename Number>
void Raise(Number& record, Number value) {
    record = std::max(record, value);
}

}  // namespace

bool GameLogic::IsMoveAble() const {
    return TakesTouches() && !IsSwapMoving();
}

bool GameLogic::TakesTouches() const {
    if (CapsConfig::Instance->GameSpeed == 0 || m_windows->IsBlurred()) return false;
    if (m_gameFlow != TGameFlow::EGameState_Playing && m_gameFlow != TGameFlow::EGameState_FTUE) return false;
    if (m_blockArea.m_needProcessDropDownEnd || Now() < m_blockArea.flamesRiseUntil) return false;
    if (CheckLimit() || Now() < m_boardSeenTime || Items->IsSweeping()) return false;
    return GameEnviroment::Instance().EnableMoveWhenDroping || IsBoardStill();
}

bool GameLogic::IsSwapMoving() const {
    return Swap->IsSwapMoving();
}

void GameLogic::MoveSelected(Position p1, Position p2) {
    m_editor->OnSwap();
    // What follows depends on the swap alone, not on when the resting board was looked at.
    if (IsBoardStill()) m_nextCheckGameZoneTime = Now();
    m_idleBoardChecked = false;
    Skill->StartMove(static_cast<int>(Hints->HelpCells().size()));
    ClearHelpPoint();
    m_view.PlaySound("Move");
    m_view.PlayExchangeEffect(p1, p2);
    Swap->MoveSelected(p1, p2);
}

// The board decides about a swap when its pieces have arrived.
void GameLogic::ProcessMoveBlock() {
    const PieceSwap::Arrival arrival = Swap->ProcessMoveBlock();
    if (arrival == PieceSwap::Arrival::None) return;
    Head().HideAdsBomb();
    if (arrival == PieceSwap::Arrival::AtRest) return Skill->CountWrongMove();
    const auto [p0, p1] = Swap->Cells();
    if (m_blockArea.ProcessExchange(p0, p1) && GameEnviroment::Instance().OpenAITest) Checks->AITest();
    m_blockArea.UpdateSwapLock();
}

void GameLogic::ChangeBackSelected(Position p0, Position p1) {
    m_view.PlaySound("MoveFailed");
    Swap->ChangeBackSelected(p0, p1);
}

void GameLogic::OnExchanged() {
    if (m_blockArea.GetSpecialCounter(TSpecialBlock::TimeBomb).currentCount() > 0)
        TimeBombs->ProcessTimeBombCountDown();
    GameRuntimeStatistics& run = RuntimeStatistics();
    run.thinkTime += Now() - run.dropEndTime;
    run.dropEndTime = Now();
    run.wrongMoveCount = 0;
    if (StatisticsData* statistics = Statistics()) ++statistics->TotalMoveSteps;
    Head().OnChangeStep(PlayingStageData.StepLimit);
}

void GameLogic::OnGameDropFinish(bool) {
    const bool playing = m_gameFlow == TGameFlow::EGameState_Playing;
    if (!m_bHurryAnimPlayed && playing && PlayingStageData.StepLimit == HurryUpSteps) {
        m_bHurryAnimPlayed = true;
        m_windows->ShowHurryUp(HurryUpTime);
        m_view.PlaySound("StepLeft5Warning");
    }
    const bool isLost = CheckLimit() || m_blockArea.m_timeBombIsBombed;
    if (Score->ComboCount() >= PraisedCombo && playing && !IsStageFinish() && !isLost) {
        m_view.PlaySound("ComboBlooming");
        m_windows->ShowBlooming(BloomingTime);
    }
    RuntimeStatistics().dropEndTime = Now();
    Hints->Forget();
    m_idleBoardChecked = false;
    // The first step comes when the targets have arrived in the head.
    if (!hideTarget) CheckFTUE();
    Skill->ReportProgressSignals();
    KeepRecords();
    Tell(&LevelListener::OnMoveClosed);
    Score->EndCombo();
    ForgetEaten();

    Checks->CompareWithForecast();
    if (m_blockArea.m_timeBombIsBombed && !IsStageFinish())
        EndGameFailed(PlayingStageData.StepLimit == 0 ? TGameFailReason::StepLimitAndTimeBombIsBombed
                                                      : TGameFailReason::TimeBombIsBombed);
}

void GameLogic::KeepRecords() {
    StatisticsData* statistics = Statistics();
    if (statistics == nullptr) return;
    Raise(statistics->MaxOneStepEatIce, m_eatIceCount);
    Raise(statistics->MaxOneStepEatBottle, m_eatBootleCount);
    Raise(statistics->MaxOneStepEatCage, m_eatCageCount);
    Raise(statistics->MaxOneStepEatCream, m_eatCreameCount);
    Raise(statistics->MaxOneStepEatColorBomb, m_eatColorBombCount);
    Raise(statistics->MaxOneStepEatTimeBomb, m_eatOneStepTimeBomb);
    Raise(statistics->MaxCombo, Score->ComboCount());
}
