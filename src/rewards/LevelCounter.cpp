/*
 * Passes the events of a level on, most of them as steps of daily tasks, and the cleared blocks to
 * the player's statistics.
 */
#include "rewards/LevelCounter.h"

#include "core/PlayerFacts.h"
#include "core/StatisticsData.h"
#include "rewards/DailyTasksManager.h"

void LevelCounter::OnLevelBegins() {
    DailyTasksManager::CheckTask(DailyTask::PlayLevel15Times);
}

void LevelCounter::OnCleared(TBlockColor kind, int count) {
    // Without statistics the cleared blocks go uncounted.
    if (StatisticsData* statistics = PlayerFacts::Current().Statistics()) statistics->AddEatBlock(kind, count);
}

void LevelCounter::OnSpecialMade() {
    DailyTasksManager::CheckTask(DailyTask::Collect30PowerUpsInLevels);
}

void LevelCounter::OnBoosterUsed(PurchasedItem) {
    DailyTasksManager::CheckTask(DailyTask::UsePreItem1Times);
}
