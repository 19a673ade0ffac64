// The player as a running level knows him: his boosters, his pets and his profile.
#pragma once

#include "play/LevelPlayer.h"

class PlayerInLevel : public LevelPlayer {
public:
    int GetItemCount(PurchasedItem item) const override;
    bool UseItem(PurchasedItem item, int count) override;
    void AddItem(PurchasedItem item, int count) override;
    void AddTemporaryItem(PurchasedItem item) override;
    void ClearTemporaryItems() override;
    bool IsItemLimitActive(PurchasedItem item) const override;
    std::optional<PurchasedItem> RewardStageItem() const override;
    bool SubscribeValidity() const override;

    int AddPetScore(TBlockColor color, int score) const override;
    bool NeedCollectPower(TBlockColor color) const override;
    void CollectPowerInGame(TBlockColor color, int power) override;

    int StageFTUEFinished() const override;
    void ChangeHardScore(HardScores signal) override;
    void AddTotalStep(int steps) override;
    void SetTestStepChange(int change) override;
};
