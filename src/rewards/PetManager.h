// The player's pets: which are owned and at what level, the pet points that they cost, the three slots of the
// challenge, and what they do in levels.
#pragma once

#include <array>
#include <set>
#include <string>
#include <vector>

#include "core/BaseManager.h"
#include "core/PurchasedItem.h"
#include "economy/ResourceTally.h"
#include "engine/base/OrderedMap.h"
#include "rewards/PetData.h"

class PetManager : public Manager<PetManager> {
public:
    using PetMap = engine::OrderedMap<PetEnum, PetObj>;

    static constexpr int MAX_LEVEL = PetData::MAX_LEVEL;
    static constexpr int SlotCount = 3;

    PetManager();
    // Once at the end of loading.
    void InitStage2();

    const std::vector<PetData> PetsList;  // in the order of their numbers, from 1
    PetMap MyPets;
    std::array<PetEnum, SlotCount> PetsUsedInChallenge{};  // None is an empty slot
    std::set<PetEnum> NewPets;                             // won on this device

    const PetData* GetPetData(PetEnum pet) const;
    // False for those that only help in the challenge, where there is none: nobody is told of them.
    bool IsShown(PetEnum pet) const;
    const PetObj* GetPetObj(PetEnum pet) const { return MyPets.TryGet(pet); }
    PetObj* GetPetObj(PetEnum pet) { return MyPets.TryGet(pet); }

    // Storage.
    void Save();
    void SaveNewPets();
    void LoadSaved();
    // Reads "id,level,id,level"; what has no row is skipped and noted in `unknown`.
    PetMap GetPetsMap(const std::string& text, std::set<int>* unknown = nullptr) const;
    // The better of the owned pets and a stored text, as a text.
    std::string GetBetterPetStr(const std::string& serverText) const;
    // Merges the copy of the cloud into the owned pets.
    void LoadServerPets(const std::string& text);
    void SumPetLevel() const;

    // New pets.
    // Gives the pets that the finished stages bring; answers the last of them, owned before or not.
    PetObj* UnlockNormalPet();
    void UnlockPet(PetEnum pet);
    // The player's rank in the challenge is known, from 1.
    void OnChallengeRankChanged(int rank);
    // Null when all hidden pets are owned.
    PetObj* DrawHidenPet();
    // The same, paid for; null too where the player has too little.
    PetObj* BuyHidenPet();

    // Levels and pet points.
    // A price in pet points. Where the player has too few, coins make up for those missing, and all points go.
    struct Price {
        int needGold = 0;   // coins, where points are missing
        int needPoint = 0;  // the whole price, or the points that are missing
        int basePoint = 0;  // the whole price
    };
    Price GetLevelUpNeed(PetEnum pet) const;  // nothing where there is no next level
    Price GetSpinPetNeed() const;             // of a hidden pet
    void LevelUp(PetEnum pet);
    void LevelUpWithoutGoldOrPetPoint(PetEnum pet);
    bool CanLevelUpByPetPoint(PetEnum pet) const;
    bool HasCanLevelUpPet() const;
    static float GetLevelUpRate(int total, int current);
    void AddPetPoint(int points, const std::string& source);
    bool UsePetPoint(int points, const std::string& source);
    void SubmitDataToAnalytics() { m_tally.Submit(); }
    // One more slot of the challenge.
    void UnlockPetPosition();

    // Slots.
    void UseInChallenge(PetEnum pet);
    int GetUsedIndexInChallenge(PetEnum pet) const;  // -1 for none
    void DischargeInChallenge(PetEnum pet);
    // How many pets the player can take along.
    static int PlacesInChallenge();

    // In a level of the challenge.
    void LoadPetsForGame();
    void UnLoadPetsForGame();
    bool NeedCollectPower(TBlockColor color);
    // True when this filled the pet, which then lent its booster.
    bool CollectPowerInGame(TBlockColor color, int count);
    int GetNeedPower(const PetObj& pet) const;
    PetObj* GetInGamePetByColor(TBlockColor color);
    bool CanUseCollectedPowerInGameByItemId(PurchasedItem item) const;
    void UseCollectedPowerInGame(PurchasedItem item);
    std::string GetCurrentCollectTypeStr(int slot) const;
    std::string GetCurrentCollectPowerStr(int slot) const;

    // The booster that a pet lends, and back; None and null where there is none.
    PurchasedItem GetItemByPet(PetEnum pet) const;
    PetObj* GetPetByItem(PurchasedItem item);

    // What owned pets do.
    int AddPetScore(TBlockColor color, int score) const;
    int GetPetExtraChallengeChance() const;
    int GetPetExtraChallengeChance(int level) const { return level; }
    int GetPetExtraChallengeScore(PetEnum pet) const;
    int GetPetExtraChallengeScore(PetEnum pet, int level) const;
    int GetReduceHeartInterval() const;  // seconds

    // What a pet does at a level and at the next one. Without a level: the one that the player's pet has.
    struct SkillDescription {
        std::string current, next;
    };
    SkillDescription GetPetSkillDescription(PetEnum pet) const;
    SkillDescription GetPetSkillDescription(PetEnum pet, int level) const;

private:
    PetObj& Own(PetEnum pet);
    bool CanBeDrawn(const PetData& pet) const;
    static Price PriceOf(int points);
    void CheckPetLevelUpChallengeChance(PetEnum pet) const;
    PetEnum SlotPetWithItem(PurchasedItem item) const;
    const PetObj* CollectingPet(int slot) const;
    SkillDescription DescribeSkill(PetEnum pet, int level) const;
    std::string SkillValue(PetEnum pet, int level) const;

    ResourceTally m_tally;
};
