#include "events/EventsInLevel.h"

#include "engine/base/Errors.h"
#include "events/ActivityManager.h"
#include "events/ChasingManager.h"
#include "events/CollectionManager.h"
#include "events/WinningStreak.h"

void EventsInLevel::OnLevelSetUp() {
    if (CollectionManager::Instance != nullptr) CollectionManager::Instance->ClearTempCollect();
}

void EventsInLevel::OnPieceEaten(TBlockColor kind) {
    if (CollectionManager::Instance != nullptr) CollectionManager::Instance->AddTempCollect(kind);
}

void EventsInLevel::OnCleared(TBlockColor kind, int count) {
    if (ActivityManager::Instance != nullptr) ActivityManager::Instance->Daily.AddEatBlock(kind, count);
}

void EventsInLevel::OnTargetsShown() {
    if (WinningStreak::Instance != nullptr && WinningStreak::Instance->IsActive())
        WinningStreak::Instance->AddRewards();
}

// One that fails must not cost the player what the level has brought.
void EventsInLevel::BookWin(int stage) {
    if (CollectionManager* collection = CollectionManager::Instance)
        engine::Guard("collection after a win", [&] { collection->AddCollectCount(); });
    if (ChasingManager* hunt = ChasingManager::Instance)
        engine::Guard("hunt after a win", [&] {
            hunt->ChangeStateWhenWin(stage);
            hunt->CheckActive();
        });
}

void EventsInLevel::RaiseStreak() {
    if (WinningStreak::Instance != nullptr && WinningStreak::Instance->IsActive())
        WinningStreak::Instance->RweardLevelUp();
}
