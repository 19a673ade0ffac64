// The head of the daily challenge's levels: besides what all heads have, the player's rank as it changes, the level
// within the run, and the pets that play along.
#pragma once

#include "levelui/ChallengePets.h"
#include "levelui/LevelHeadWindow.h"

class UIGameChallengeHead : public LevelHeadWindow {
public:
    void OnCreate() override;
    void OnShow() override;
    void OnHide() override;

    void OnChangeProgress(int progress) override;
    void ShowChallengeRun() override;
    bool HideTip() override { return m_pets->HideTip(); }
    void OnPetPower(TBlockColor color) override { m_pets->TakePower(color); }
    engine::Vector3 PetPlace(TBlockColor color) const override { return m_pets->PlaceOf(color); }
    void RefreshPetCollectPorgress(PurchasedItem lent) override { m_pets->RefreshPetCollectPorgress(lent); }

protected:
    CollectBoard::Ways WaysOfTargets() const override;
    int PointsBefore() const override;

private:
    void SetRank(int rank) const;

    std::optional<ChallengePets> m_pets;
};
