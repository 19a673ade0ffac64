// The player's pets: which there are, which he owns and at what level, and who comes along to the challenge. All that
// is done with them is up to the parts that are listed below.
#pragma once

#include <array>
#include <set>
#include <string>
#include <vector>

#include "core/BaseManager.h"
#include "engine/base/OrderedMap.h"
#include "rewards/PetData.h"
#include "rewards/PetPlaces.h"
#include "rewards/PetPoints.h"
#include "rewards/PetPower.h"
#include "rewards/PetShop.h"
#include "rewards/PetSkills.h"

class PetManager : public Manager<PetManager> {
public:
    using PetMap = engine::OrderedMap<PetEnum, PetObj>;

    static constexpr int SlotCount = 3;

    PetManager();
    // Once at the end of loading.
    void InitStage2();

    const std::vector<PetData> PetsList;  // in the order of their numbers, from 1
    PetMap MyPets;
    std::array<PetEnum, SlotCount> PetsUsedInChallenge{};  // None is an empty slot
    std::set<PetEnum> NewPets;                             // won on this device

    PetPoints Points;         // the player's pet points
    PetShop Shop{*this};      // what pets cost
    PetPlaces Places{*this};  // who comes along to the challenge
    PetPower Power{*this};    // what they gather there, and lend
    PetSkills Skills{*this};  // how pets help, and the texts that tell it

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

private:
    PetObj& Own(PetEnum pet);
    // The bear comes along to the challenge until the player has chosen somebody.
    void OfferBear();
};
