#include "rewards/PetPower.h"

#include <algorithm>

#include "core/GA.h"
#include "core/TextValues.h"
#include "economy/GameUserItemManager.h"
#include "engine/scene/Localization.h"
#include "rewards/PetManager.h"

namespace {

struct Lending {
    PurchasedItem item;
    PetEnum pet;
};
constexpr Lending Lendings[] = {
    {PurchasedItem::ItemInGame_Hammer, PetEnum::Pet_Bear},
    {PurchasedItem::ItemInGame_Rainbow, PetEnum::Pet_Octopus},
    {PurchasedItem::ItemInGame_Resort, PetEnum::Pet_Duck},
    {PurchasedItem::ItemInGame_Exchange, PetEnum::Pet_Crocodile},
    {PurchasedItem::ItemPreGame_PlusStep, PetEnum::Pet_Joke},
};

// The pet has no power, and lends nothing.
void Rest(PetObj& pet) {
    pet.collectPower = 0;
    pet.waitingToUseItem = false;
}

}  // namespace

void PetPower::LoadPetsForGame() {
    UnLoadPetsForGame();
    for (const PetEnum id : m_pets.PetsUsedInChallenge)
        if (m_pets.GetPetObj(id) != nullptr) GA::LogEvent({"Pet:PetUsedInGame_", NameOf(id)});
}

void PetPower::UnLoadPetsForGame() {
    for (const PetEnum id : m_pets.PetsUsedInChallenge)
        if (PetObj* pet = m_pets.GetPetObj(id)) Rest(*pet);
}

int PetPower::GetNeedPower(const PetObj& pet) const {
    return pet.petData->needPowerPoint + 20 - 20 * pet.level;
}

PetObj* PetPower::GetInGamePetByColor(TBlockColor color) {
    const auto collects = [&](PetEnum id) {
        const PetObj* pet = m_pets.GetPetObj(id);
        return color != TBlockColor::None && pet != nullptr && pet->petData->collectColor == color;
    };
    const auto slot = std::ranges::find_if(m_pets.PetsUsedInChallenge, collects);
    return slot == m_pets.PetsUsedInChallenge.end() ? nullptr : m_pets.GetPetObj(*slot);
}

bool PetPower::NeedCollectPower(TBlockColor color) {
    const PetObj* pet = GetInGamePetByColor(color);
    return pet != nullptr && pet->petData->type == PetType::PetType_UseInCampaign &&
           pet->collectPower < GetNeedPower(*pet);
}

bool PetPower::CollectPowerInGame(TBlockColor color, int count) {
    if (!NeedCollectPower(color)) return false;
    PetObj& pet = *GetInGamePetByColor(color);
    const int need = GetNeedPower(pet);
    pet.collectPower = std::min(pet.collectPower + count, need);
    const PurchasedItem item = GetItemByPet(pet.petData->id);
    if (pet.collectPower < need || item == PurchasedItem::None) return false;
    GameUserItemManager::Instance->AddTemporaryPetItem(item, 1);
    return true;
}

PurchasedItem PetPower::GetItemByPet(PetEnum pet) const {
    for (const Lending& lending : Lendings)
        if (lending.pet == pet) return lending.item;
    return PurchasedItem::None;
}

PetObj* PetPower::GetPetByItem(PurchasedItem item) {
    for (const Lending& lending : Lendings)
        if (lending.item == item) return m_pets.GetPetObj(lending.pet);
    return nullptr;
}

PetEnum PetPower::SlotPetWithItem(PurchasedItem item) const {
    for (const Lending& lending : Lendings)
        if (lending.item == item && m_pets.Places.GetUsedIndexInChallenge(lending.pet) >= 0 &&
            m_pets.MyPets.Contains(lending.pet))
            return lending.pet;
    return PetEnum::None;
}

bool PetPower::CanUseCollectedPowerInGameByItemId(PurchasedItem item) const {
    const PetObj* pet = m_pets.GetPetObj(SlotPetWithItem(item));
    return pet != nullptr && pet->collectPower >= GetNeedPower(*pet);
}

void PetPower::UseCollectedPowerInGame(PurchasedItem item) {
    if (PetObj* pet = m_pets.GetPetObj(SlotPetWithItem(item))) Rest(*pet);
}

const PetObj* PetPower::CollectingPet(int slot) const {
    const PetObj* pet = m_pets.GetPetObj(m_pets.PetsUsedInChallenge.at(static_cast<size_t>(slot)));
    return pet != nullptr && pet->petData->type == PetType::PetType_UseInCampaign ? pet : nullptr;
}

std::string PetPower::GetCurrentCollectTypeStr(int slot) const {
    const PetObj* pet = CollectingPet(slot);
    if (pet == nullptr) return {};
    return engine::Localization::Get("PetCollectType" + std::to_string(ToNumber(pet->petData->collectColor)));
}

std::string PetPower::GetCurrentCollectPowerStr(int slot) const {
    const PetObj* pet = CollectingPet(slot);
    if (pet == nullptr) return {};
    return engine::Localization::Get("PetHasCollect",
                                     {std::to_string(pet->collectPower), std::to_string(GetNeedPower(*pet))});
}
