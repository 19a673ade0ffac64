#include "rewards/LevelCounter.h"

#include "core/GlobalVars.h"
#include "core/PlayerFacts.h"
#include "core/StatisticsData.h"
#include "rewards/DailyTasksManager.h"

void LevelCounter::OnLevelBegins() {
    const TAppFlow flow = GlobalVars::CurAppFlow();
    DailyTasksManager::CheckTask(DailyTask::PlayLevel15Times);
    if (flow == TAppFlow::GameMode_Challenge) DailyTasksManager::CheckTask(DailyTask::PlayTournament2Times);
    if (flow == TAppFlow::GameMode_Riddle) DailyTasksManager::CheckTask(DailyTask::PlayTreasureStage1Time);
}

void LevelCounter::OnCleared(TBlockColor kind, int count) {
    if (StatisticsData* statistics = PlayerFacts::Current().Statistics()) statistics->AddEatBlock(kind, count);
}

void LevelCounter::OnSpecialMade() {
    DailyTasksManager::CheckTask(DailyTask::Collect30PowerUpsInLevels);
}

void LevelCounter::OnBoosterUsed(PurchasedItem) {
    DailyTasksManager::CheckTask(DailyTask::UsePreItem1Times);
}
