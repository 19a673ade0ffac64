// The Christmas festival. A unit of energy gives three lives; who loses them all begins again at the first level. Stars
// count too: enough of them open boxes, also after the last level's present.
#pragma once

#include "events/FestivalActivity.h"

class ChristmasActivity : public FestivalActivity {
public:
    static constexpr int MaxEnergyCount = 3;  // lives for a unit of energy

    ChristmasActivity();

    std::deque<FestivalReward> starsBox;  // in the order of their stars

    // Stars that were just won, and their level from 0: the map shows them fly.
    int newStarsCount = 0, newStarsLevel = 0;

    void Init() override;
    int GetActivityEnergy() const override { return energyCount; }
    void ShowFestivalMap() override;
    void CloseFestivalMap() override;
    void LevelFail() override;
    void AllLevelFinished() override { currentStageId = 0; }

    // The three lives, where all are lost though the energy is full.
    void RefillLives();

    int GetStarsCount() const;
    // The next box to open; null when all are.
    const FestivalReward* GetCurrentBox() const;
    bool IsOpenAllBox() const { return FestivalReward::AreAllTaken(starsBox); }
    // The first box that is due; -1 for none.
    int GetBoxIndex() const { return FestivalReward::FirstDue(starsBox, GetStarsCount()); }
    bool IsOpenBox() const { return GetBoxIndex() >= 0; }
    // Gives the one that is due.
    void SendBoxReward();

private:
    bool IsPresentWaiting() const override { return IsSendRewards() || IsOpenBox(); }
    void OnNewStars(int stage, int count) override;
    void BeginAnew() override;
    void OnAddEnergy();

    Stored<int> energyCount{"Christmas_Key_Energy_Count", MaxEnergyCount};
};
