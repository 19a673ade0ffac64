/*
 * Passes what happens in a level on to the managers of the events. During play the collection's
 * pieces and the streak's level are only provisional: BookWin has them paid, and OnLevelSetUp
 * wipes them. Stake and ReturnStake carry them over to a later run of the game, so ReturnStake has
 * to follow OnLevelSetUp. An event's manager may be missing, so each is checked for null before
 * use.
 */
#include "events/EventsInLevel.h"

#include "economy/HeartManager.h"
#include "engine/base/Errors.h"
#include "events/ActivityManager.h"
#include "events/ChasingManager.h"
#include "events/CollectionManager.h"
#include "events/TimeStageManager.h"
#include "events/WinningStreak.h"
#include "play/GameLogic.h"
#include "play/LevelKind.h"
#include "play/StartBoosters.h"
#include "profile/LocalUser.h"

namespace {

// None where it doesn't run now.
WinningStreak* Streak() {
    WinningStreak* const streak = WinningStreak::Instance;
    return streak != nullptr && streak->IsActive() ? streak : nullptr;
}

}  // namespace

void EventsInLevel::OnLevelSetUp() {
    if (CollectionManager::Instance != nullptr) CollectionManager::Instance->ClearTempCollect();
    // What the level before had at stake was lost with it.
    if (WinningStreak::Instance != nullptr) WinningStreak::Instance->TempLevel = 0;
}

void EventsInLevel::OnPieceEaten(TBlockColor kind) {
    if (CollectionManager::Instance != nullptr) CollectionManager::Instance->AddTempCollect(kind);
}

void EventsInLevel::OnCleared(TBlockColor kind, int count) {
    if (ActivityManager::Instance != nullptr) ActivityManager::Instance->Daily.AddEatBlock(kind, count);
}

void EventsInLevel::OnTargetsShown() {
    if (WinningStreak* streak = Streak()) streak->AddRewards();
}

EventsInLevel::Gathered EventsInLevel::Stake() {
    const CollectionManager* collection = CollectionManager::Instance;
    const WinningStreak* streak = WinningStreak::Instance;
    // Read without asking whether the streak still runs; zero stands for a missing manager.
    return {collection != nullptr ? collection->TempCount() : 0, streak != nullptr ? streak->TempLevel : 0};
}

void EventsInLevel::ReturnStake(const Gathered& gathered) {
    if (CollectionManager::Instance != nullptr) CollectionManager::Instance->ReturnTempCollect(gathered.Pieces);
    if (WinningStreak::Instance != nullptr) WinningStreak::Instance->TempLevel = gathered.Streak;
}

void EventsInLevel::ReturnEntry() {
    if (GameLogic::Singleton != nullptr) GameLogic::Singleton->Boosters->GiveBack();
    if (LevelKind::Current().TakesHeart()) HeartManager::ExitStageRecoverHeart();
    // The streak is taken without the check for activity, so a stake comes back even where the
    // event has ended meanwhile.
    if (WinningStreak* streak = WinningStreak::Instance; streak != nullptr && streak->HasStake()) streak->ReturnStake();
}

// An event that fails must not cost the player what the level has brought.
void EventsInLevel::BookWin() {
    // Each event has a guard of its own, so an error in one leaves the next still to be booked.
    if (CollectionManager* collection = CollectionManager::Instance)
        engine::Guard("collection after a win", [&] { collection->AddCollectCount(); });
    if (ChasingManager* hunt = ChasingManager::Instance)
        engine::Guard("hunt after a win", [&] {
            // Where another device has led the player on meanwhile, the hunt goes on from there.
            hunt->ChangeStateWhenWin(LocalUser::Current.StageAvailableCount);
            // Follows the change of state, and is skipped where that throws, as both share one
            // guard.
            hunt->CheckActive();
        });
    engine::Guard("streak after a win", [] {
        // A streak that isn't running now gains nothing from the win.
        if (WinningStreak* streak = Streak()) streak->RweardLevelUp();
    });
}

void EventsInLevel::StageOpened() {
    if (TimeStageManager* stages = TimeStageManager::Instance)
        engine::Guard("stages that pay", [&] { stages->Finished(LocalUser::Current.StageAvailableCount); });
}
