// The power that pets gather in the levels of a challenge from pieces of their colour, and the boosters that they lend
// for it.
#pragma once

#include <string>

#include "core/PurchasedItem.h"
#include "rewards/PetData.h"

class PetManager;

class PetPower {
public:
    explicit PetPower(PetManager& pets) : m_pets(pets) {}

    // A run begins, and ends.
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

private:
    PetEnum SlotPetWithItem(PurchasedItem item) const;
    const PetObj* CollectingPet(int slot) const;

    PetManager& m_pets;
};
