#include "events/EventsInLevel.h"

#include "events/ChasingManager.h"
#include "events/CollectionManager.h"
#include "events/WinningStreak.h"

void EventsInLevel::OnLevelSetUp() {
    if (CollectionManager::Instance != nullptr) CollectionManager::Instance->ClearTempCollect();
}

void EventsInLevel::OnPieceEaten(TBlockColor kind) {
    if (CollectionManager::Instance != nullptr) CollectionManager::Instance->AddTempCollect(kind);
}

void EventsInLevel::OnTargetsShown() {
    if (WinningStreak::Instance != nullptr && WinningStreak::Instance->IsActive())
        WinningStreak::Instance->AddRewards();
}

void EventsInLevel::BookWin(int stage) {
    if (CollectionManager::Instance != nullptr) CollectionManager::Instance->AddCollectCount();
    if (ChasingManager::Instance == nullptr) return;
    ChasingManager::Instance->ChangeStateWhenWin(stage);
    ChasingManager::Instance->CheckActive();
}

void EventsInLevel::RaiseStreak() {
    if (WinningStreak::Instance != nullptr && WinningStreak::Instance->IsActive())
        WinningStreak::Instance->RweardLevelUp();
}
