#include "rewards/PlayerInLevel.h"

#include "economy/GameUserItemManager.h"
#include "economy/ItemTimeLimitManager.h"
#include "economy/SubscribeManager.h"
#include "profile/LocalUser.h"
#include "rewards/PetManager.h"

namespace {

constexpr const char* PreGameSource = "PreGame";

}  // namespace

int PlayerInLevel::GetItemCount(PurchasedItem item) const {
    return GameUserItemManager::Instance->GetItemCount(item);
}
bool PlayerInLevel::UseItem(PurchasedItem item, int count) {
    return GameUserItemManager::Instance->UseItem(item, count, PreGameSource);
}
void PlayerInLevel::AddItem(PurchasedItem item, int count) {
    GameUserItemManager::Instance->AddItem(item, count, PreGameSource);
}
void PlayerInLevel::AddTemporaryItem(PurchasedItem item) {
    GameUserItemManager::Instance->AddTemporaryFreeBoxItem(item, 1);
}
void PlayerInLevel::ClearTemporaryItems() {
    GameUserItemManager::Instance->ClearTemporaryFreeBoxItem();
}
bool PlayerInLevel::IsItemLimitActive(PurchasedItem item) const {
    return ItemTimeLimitManager::Instance != nullptr && ItemTimeLimitManager::Instance->IsItemLimitActive(item);
}
std::optional<PurchasedItem> PlayerInLevel::RewardStageItem() const {
    return SubscribeManager::Instance->IsRewardItem() ? std::optional(SubscribeManager::RewardStageItem) : std::nullopt;
}
bool PlayerInLevel::SubscribeValidity() const {
    return SubscribeManager::Instance->SubscribeValidity();
}

int PlayerInLevel::AddPetScore(TBlockColor color, int score) const {
    return PetManager::Instance == nullptr ? score : PetManager::Instance->Skills.AddPetScore(color, score);
}
bool PlayerInLevel::NeedCollectPower(TBlockColor color) const {
    return PetManager::Instance != nullptr && PetManager::Instance->Power.NeedCollectPower(color);
}
void PlayerInLevel::CollectPowerInGame(TBlockColor color, int power) {
    if (PetManager::Instance != nullptr) PetManager::Instance->Power.CollectPowerInGame(color, power);
}

int PlayerInLevel::StageFTUEFinished() const {
    return LocalUser::Current.StageFTUEFinished;
}
void PlayerInLevel::ChangeHardScore(HardScores signal) {
    LocalUser::Current.ChangeHardScore(signal);
}
void PlayerInLevel::AddTotalStep(int steps) {
    LocalUser::Current.TotalStep += steps;
}
void PlayerInLevel::SetTestStepChange(int change) {
    LocalUser::Current.IAPTest_StepChange = change;
}
