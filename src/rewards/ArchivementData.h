// One achievement: what it counts, the tiers that it has, and how far the player is.
#pragma once

#include <string>
#include <vector>

#include "core/PuzzleEnums.h"
#include "leveldata/GameRewards.h"

enum class ArchivementIDEnum : int {
    PassLevelNum,
    GetStarNum,
    LoginCount,
    EatColor,
    EatBomb,
    EatLine,
    EatXBomb,
    EatColor1,
    EatColor2,
    EatColor3,
    EatColor4,
    EatColor5,
    EatColor6,
    StartChallengeCount,
    PassChallengeCount,
    SentimentCount,
    PetTotalLevelUp,
    GiveMoneyToDevelopor,
    FirstPayment,
    HighScore,
    HighCombo,
    RichMan,
    OneStepEatIce,
    OneStepEatCream,
    OneStepEatColor,
    OneStepEatCage,
    OneStepEatTimeBomb,
    OneStepCollectBottle,
    ZeroStepPass,
    OnecGameUse5MoreStep,
    None,  // also the number of achievements there can be
};

enum class ArchivementType : int { None, Normal, Special, Block };  // normal and special ones have a tab each

enum class ArchivementState : int {
    Collecting,
    CanGetReward,  // the present tier is reached
    Finished,      // the last one was claimed
};

struct ArchivementData {
    ArchivementIDEnum id = ArchivementIDEnum::None;
    std::vector<int> targets;  // by tier
    bool showProgress = false;
    GameRewards rewards;      // by tier
    std::string targetImg;    // "None" for none
    int currentProgress = 0;  // the present tier
    int getNum = 0;           // what was counted
    ArchivementType type = ArchivementType::None;
    TBlockColor Color = TBlockColor::None;  // of those that count pieces
    ArchivementState state = ArchivementState::Collecting;

    int LastTier() const { return static_cast<int>(targets.size()) - 1; }
    int Target() const { return targets[currentProgress]; }
    const GameRewards::RewardValue& Reward() const { return rewards.Items[currentProgress]; }
    // What the present tier asks for, in the player's language.
    std::string Text() const;
    // Takes a tier that was stored; one beyond the last means that all are claimed.
    void SetTier(int tier);
};
