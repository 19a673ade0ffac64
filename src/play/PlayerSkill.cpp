#include "play/PlayerSkill.h"

#include "board/GameUitil.h"
#include "core/GlobalVars.h"
#include "core/StatisticsData.h"
#include "leveldata/CapsConfig.h"
#include "play/GameLogic.h"

namespace {

// What the player's pace tells of how hard the level was; none for an ordinary one.
std::optional<HardScores> SignalOfPace(double secondsPerMove) {
    if (secondsPerMove > 3.3) return HardScores::SlowAct2;
    if (secondsPerMove > 2.3) return HardScores::SlowAct1;
    if (secondsPerMove < 0.8) return HardScores::FastAct2;
    if (secondsPerMove < 1.3) return HardScores::FastAct1;
    return std::nullopt;
}

}  // namespace

void PlayerSkill::StartMove(int cellsOfHint) {
    m_cellsOfMissedHint = cellsOfHint;
    m_board.RuntimeStatistics.wrongClickCount = 0;
}

void PlayerSkill::TriggerGetBomb() {
    GameRuntimeStatistics& run = m_board.RuntimeStatistics;
    if (++run.getBombKeepCount > 1) m_player->ChangeHardScore(HardScores::KeepGettingBombs);
    if (++run.getBombCount > 1) m_player->ChangeHardScore(HardScores::FoundBombs);
}

void PlayerSkill::TriggerMatchWithoutBomb() {
    constexpr int SpecialMakingHint = 4;  // cells of a hint that would have made a special
    constexpr int ForgivenMisses = 3;
    constexpr int ForgivenMoves = 5;

    GameRuntimeStatistics& run = m_board.RuntimeStatistics;
    run.getBombKeepCount = 0;
    if (m_cellsOfMissedHint < SpecialMakingHint) return;
    if (++run.missBombStepCount > ForgivenMisses) m_player->ChangeHardScore(HardScores::MissBomb);
    if (++run.noBombStepCount > ForgivenMoves) m_player->ChangeHardScore(HardScores::NoBomb);
}

void PlayerSkill::CountWrongClick() {
    constexpr int ForgivenClicks = 2;
    if (++m_board.RuntimeStatistics.wrongClickCount > ForgivenClicks) m_player->ChangeHardScore(HardScores::WrongClick);
}

void PlayerSkill::CountWrongMove() {
    constexpr int ForgivenMoves = 1;
    if (++m_board.RuntimeStatistics.wrongMoveCount > ForgivenMoves) m_player->ChangeHardScore(HardScores::WrongMove);
    ++m_board.RuntimeStatistics.wrongMoveTotalCount;
}

// Moves in a row that bring the targets no nearer tell that the player finds the level hard.
void PlayerSkill::ReportProgressSignals() {
    constexpr int FewJellies = 4;
    constexpr int PatientMoves = 2;
    constexpr int PatientNutMoves = 9;

    int& moves = m_board.RuntimeStatistics.noCollectStepCount;
    if (m_board.Host().m_eatIceCount != 0) {
        moves = 0;
        return;
    }
    ++moves;
    if (m_board.PlayingStageData->JellyCount < FewJellies || m_board.PlayingStageData->MinBeeCount != 0) {
        if (m_board.GetSpecialCounter(TSpecialBlock::Nut).currentCount() >= 1) {
            if (moves > PatientNutMoves) m_player->ChangeHardScore(HardScores::WrongCollectNut);
        } else if (GameUitil::IsPlainColor(m_board.PlayingStageData->CollectColors[0]) && moves > PatientMoves) {
            m_player->ChangeHardScore(HardScores::WrongCollectColor);
        }
    } else if (moves > PatientMoves) {
        m_player->ChangeHardScore(HardScores::WrongCollectIce);
        moves = 0;
    }
}

void PlayerSkill::ReportPace(int usedSteps) {
    const GameRuntimeStatistics& run = m_board.RuntimeStatistics;
    if (usedSteps < 3 * run.wrongMoveTotalCount) m_player->ChangeHardScore(HardScores::WrongMoves);
    if (usedSteps > 0)
        if (const auto signal = SignalOfPace(run.thinkTime / usedSteps)) m_player->ChangeHardScore(*signal);
}

float PlayerSkill::GetDifficultyAmplification() const {
    StatisticsData* statistics = GameLogic::Statistics();
    if (!LevelKind::Current().IsNewest() || statistics == nullptr) return 0;
    const StatisticsData::StageStatistics& stage = statistics->GetStageStatistics();
    const int fails = stage.FaileCount + stage.FaileCount1 + stage.FaileCount2 + stage.FaileCount3 + stage.FaileCount4;
    const int stageNumber = GlobalVars::CurStageNum;
    for (const GameDifficulty& row : CapsConfig::GameDifficultys)
        if (row.StartLevel <= stageNumber && stageNumber <= row.EndLevel && fails >= row.FaileCount)
            return row.DropAmplification / 100;
    return 0;
}
