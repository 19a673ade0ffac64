// What pets cost: their next levels, and the draw of a hidden one.
#pragma once

#include "rewards/PetData.h"

class PetManager;

class PetShop {
public:
    explicit PetShop(PetManager& pets) : m_pets(pets) {}

    // A price in pet points. Where the player has too few, coins make up for those missing, and all points go.
    struct Price {
        int needGold = 0;   // coins, where points are missing
        int needPoint = 0;  // the whole price, or the points that are missing
        int basePoint = 0;  // the whole price
    };
    bool HasNextLevel(PetEnum pet) const;
    Price GetLevelUpNeed(PetEnum pet) const;  // nothing where there is no next level
    Price GetSpinPetNeed() const;             // of a hidden pet
    static float GetLevelUpRate(int total, int current);

    void LevelUp(PetEnum pet);
    void LevelUpWithoutGoldOrPetPoint(PetEnum pet);
    bool CanLevelUpByPetPoint(PetEnum pet) const;
    bool HasCanLevelUpPet() const;

    // Null when all hidden pets are owned.
    PetObj* DrawHidenPet();
    // The same, paid for; null too where the player has too little.
    PetObj* BuyHidenPet();

private:
    void CheckPetLevelUpChallengeChance(PetEnum pet) const;
    bool CanBeDrawn(const PetData& pet) const;

    PetManager& m_pets;
};
