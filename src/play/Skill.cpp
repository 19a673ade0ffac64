// What the moves tell of the player's skill, and what the level makes easier for him.
#include "core/GlobalVars.h"
#include "core/PlayerFacts.h"
#include "core/StatisticsData.h"
#include "leveldata/CapsConfig.h"
#include "play/GameLogic.h"

void GameLogic::TriggerGetBomb() {
    GameRuntimeStatistics& run = RuntimeStatistics();
    if (++run.getBombKeepCount > 1) m_player->ChangeHardScore(HardScores::KeepGettingBombs);
    if (++run.getBombCount > 1) m_player->ChangeHardScore(HardScores::FoundBombs);
}

void GameLogic::TriggerMatchWithoutBomb() {
    constexpr int SpecialMakingHint = 4;  // cells of a hint that would have made a special
    constexpr int ForgivenMisses = 3;
    constexpr int ForgivenMoves = 5;

    GameRuntimeStatistics& run = RuntimeStatistics();
    run.getBombKeepCount = 0;
    if (m_cellsOfMissedHint < SpecialMakingHint) return;
    if (++run.missBombStepCount > ForgivenMisses) m_player->ChangeHardScore(HardScores::MissBomb);
    if (++run.noBombStepCount > ForgivenMoves) m_player->ChangeHardScore(HardScores::NoBomb);
}

void GameLogic::CountWrongClick() {
    constexpr int ForgivenClicks = 2;
    if (++RuntimeStatistics().wrongClickCount > ForgivenClicks) m_player->ChangeHardScore(HardScores::WrongClick);
}

void GameLogic::CountWrongMove() {
    constexpr int ForgivenMoves = 1;
    if (++RuntimeStatistics().wrongMoveCount > ForgivenMoves) m_player->ChangeHardScore(HardScores::WrongMove);
    ++RuntimeStatistics().wrongMoveTotalCount;
}

float GameLogic::GetDifficultyAmplification() const {
    StatisticsData* statistics = Statistics();
    if (!LevelKind::Current().IsStage() || statistics == nullptr ||
        PlayerFacts::Current().StageAvailableCount() != PlayingStageData.LoadedStageNum)
        return 0;
    const StatisticsData::StageStatistics& stage = statistics->GetStageStatistics();
    const int fails = stage.FaileCount + stage.FaileCount1 + stage.FaileCount2 + stage.FaileCount3 + stage.FaileCount4;
    const int stageNumber = GlobalVars::CurStageNum;
    for (const GameDifficulty& row : CapsConfig::GameDifficultys)
        if (row.StartLevel <= stageNumber && stageNumber <= row.EndLevel && fails >= row.FaileCount)
            return row.DropAmplification / 100;
    return 0;
}
