// The pets: their table, and what a player owns of them.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "core/PuzzleEnums.h"

enum class PetEnum : int {
    None,
    Pet_Goat,
    Pet_Bear,
    Pet_Joke,
    Pet_Rabbit,
    Pet_Octopus,
    Pet_Pirate,
    Pet_Duck,
    Pet_Crocodile,
    Pet_Anole1,
    Pet_Anole2,
    Pet_Anole3,
    Pet_Anole4,
    Pet_Anole5,
    Pet_ChallengeScore,
    Pet_StepScore,
};
std::string_view NameOf(PetEnum pet);

enum class PetType : int {
    PetType_UseInCampaign,      // collects power and lends a booster
    PetType_PassiveInCampaign,  // works from a slot of the challenge
    PetType_Passive,            // works without one
    PetType_Friend,             // is there, and has nothing to learn
};

// How a pet is won that no stage brings.
struct PetUnlock {
    enum class PetUnlockCondition : int { Gold, PetPoint, ChallengeRank, Egg };

    PetUnlockCondition condition = PetUnlockCondition::Gold;
    int param = 0;  // for a rank: the worst that still wins the pet
};

struct PetData {
    static constexpr int MAX_LEVEL = 5;

    PetEnum id = PetEnum::None;
    PetType type = PetType::PetType_UseInCampaign;
    std::vector<int> exps;  // pet points for each next level
    std::vector<int> golds;
    std::string name;
    int rarity = 0;
    int openStage = 0;  // comes with so many finished stages
    TBlockColor collectColor = TBlockColor::None;
    int needPowerPoint = 0;
    int canUseInChallenge = 0;  // one of the following
    static constexpr int TakesPlace = 1, HelpsFromHome = 2;
    int weight = 0;  // above 0 in the draw of hidden pets
    std::optional<PetUnlock> unlock;

    int TopLevel() const { return type == PetType::PetType_Friend ? 1 : MAX_LEVEL; }

    // The pets of the table, in the order of their numbers. They are found by position, so one bad row refuses the
    // whole text; the last good table then stays.
    static std::vector<PetData> LoadTable();
};

struct PetObj {
    int level = 1;
    const PetData* petData = nullptr;  // its row, which the pet manager owns
    int collectPower = 0;              // in the running level
    bool waitingToUseItem = false;     // its booster is lent and not used yet
};
