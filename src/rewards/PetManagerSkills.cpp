// What the pets do: in the slots of the challenge, for the score, and the texts that tell it.
#include <algorithm>

#include "core/TypeExtend.h"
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

// The pet that makes pieces of a colour worth more.
PetEnum ScorePet(TBlockColor color) {
    switch (color) {
        case TBlockColor::Purple:
            return PetEnum::Pet_Anole1;
        case TBlockColor::Green:
            return PetEnum::Pet_Anole2;
        case TBlockColor::Blue:
            return PetEnum::Pet_Anole3;
        case TBlockColor::Yellow:
            return PetEnum::Pet_Anole4;
        default:
            return PetEnum::None;
    }
}

// It has no power, and lends nothing.
void Rest(PetObj& pet) {
    pet.collectPower = 0;
    pet.waitingToUseItem = false;
}

std::string Percent(double part) {
    return std::to_string(TypeExtend::ToInt(part * 100)) + "%";
}

}  // namespace

void PetManager::UseInChallenge(PetEnum pet) {
    const int free = GetUsedIndexInChallenge(PetEnum::None);
    if (GetUsedIndexInChallenge(pet) >= 0 || free < 0) return;
    PetsUsedInChallenge[static_cast<size_t>(free)] = pet;
    Save();
}

int PetManager::GetUsedIndexInChallenge(PetEnum pet) const {
    const auto slot = std::find(PetsUsedInChallenge.begin(), PetsUsedInChallenge.end(), pet);
    return slot == PetsUsedInChallenge.end() ? -1 : static_cast<int>(slot - PetsUsedInChallenge.begin());
}

void PetManager::DischargeInChallenge(PetEnum pet) {
    const int slot = GetUsedIndexInChallenge(pet);
    if (slot < 0) return;
    PetsUsedInChallenge[static_cast<size_t>(slot)] = PetEnum::None;
    Save();
}

void PetManager::LoadPetsForGame() {
    UnLoadPetsForGame();
    for (const PetEnum id : PetsUsedInChallenge)
        if (GetPetObj(id) != nullptr) GA::LogEvent({"Pet:PetUsedInGame_", NameOf(id)});
}

void PetManager::UnLoadPetsForGame() {
    for (const PetEnum id : PetsUsedInChallenge)
        if (PetObj* pet = GetPetObj(id)) Rest(*pet);
}

int PetManager::GetNeedPower(const PetObj& pet) const {
    return pet.petData->needPowerPoint + 20 - 20 * pet.level;
}

PetObj* PetManager::GetInGamePetByColor(TBlockColor color) {
    const auto collects = [&](PetEnum id) {
        const PetObj* pet = GetPetObj(id);
        return color != TBlockColor::None && pet != nullptr && pet->petData->collectColor == color;
    };
    const auto slot = std::ranges::find_if(PetsUsedInChallenge, collects);
    return slot == PetsUsedInChallenge.end() ? nullptr : GetPetObj(*slot);
}

bool PetManager::NeedCollectPower(TBlockColor color) {
    const PetObj* pet = GetInGamePetByColor(color);
    return pet != nullptr && pet->petData->type == PetType::PetType_UseInCampaign &&
           pet->collectPower < GetNeedPower(*pet);
}

bool PetManager::CollectPowerInGame(TBlockColor color, int count) {
    if (!NeedCollectPower(color)) return false;
    PetObj& pet = *GetInGamePetByColor(color);
    const int need = GetNeedPower(pet);
    pet.collectPower = std::min(pet.collectPower + count, need);
    const PurchasedItem item = GetItemByPet(pet.petData->id);
    if (pet.collectPower < need || item == PurchasedItem::None) return false;
    GameUserItemManager::Instance->AddTemporaryPetItem(item, 1);
    return true;
}

PurchasedItem PetManager::GetItemByPet(PetEnum pet) const {
    for (const Lending& lending : Lendings)
        if (lending.pet == pet) return lending.item;
    return PurchasedItem::None;
}

PetObj* PetManager::GetPetByItem(PurchasedItem item) {
    for (const Lending& lending : Lendings)
        if (lending.item == item) return GetPetObj(lending.pet);
    return nullptr;
}

PetEnum PetManager::SlotPetWithItem(PurchasedItem item) const {
    for (const Lending& lending : Lendings)
        if (lending.item == item && GetUsedIndexInChallenge(lending.pet) >= 0 && MyPets.Contains(lending.pet))
            return lending.pet;
    return PetEnum::None;
}

bool PetManager::CanUseCollectedPowerInGameByItemId(PurchasedItem item) const {
    const PetObj* pet = GetPetObj(SlotPetWithItem(item));
    return pet != nullptr && pet->collectPower >= GetNeedPower(*pet);
}

void PetManager::UseCollectedPowerInGame(PurchasedItem item) {
    if (PetObj* pet = GetPetObj(SlotPetWithItem(item))) Rest(*pet);
}

const PetObj* PetManager::CollectingPet(int slot) const {
    const PetObj* pet = GetPetObj(PetsUsedInChallenge.at(static_cast<size_t>(slot)));
    return pet != nullptr && pet->petData->type == PetType::PetType_UseInCampaign ? pet : nullptr;
}

std::string PetManager::GetCurrentCollectTypeStr(int slot) const {
    const PetObj* pet = CollectingPet(slot);
    if (pet == nullptr) return {};
    return engine::Localization::Get("PetCollectType" + std::to_string(ToNumber(pet->petData->collectColor)));
}

std::string PetManager::GetCurrentCollectPowerStr(int slot) const {
    const PetObj* pet = CollectingPet(slot);
    if (pet == nullptr) return {};
    return engine::Localization::Get("PetHasCollect",
                                     {std::to_string(pet->collectPower), std::to_string(GetNeedPower(*pet))});
}

int PetManager::AddPetScore(TBlockColor color, int score) const {
    const PetObj* pet = GetPetObj(ScorePet(color));
    if (pet == nullptr) return score;
    return score + static_cast<int>(static_cast<double>(static_cast<float>(score * pet->level)) * 0.1);
}

int PetManager::GetPetExtraChallengeChance() const {
    const PetObj* goat = GetPetObj(PetEnum::Pet_Goat);
    return goat == nullptr ? 0 : goat->level + 1;
}

int PetManager::GetPetExtraChallengeScore(PetEnum pet) const {
    const PetObj* owned = GetPetObj(pet);
    const bool works =
        owned != nullptr && (owned->petData->type == PetType::PetType_Passive || GetUsedIndexInChallenge(pet) >= 0);
    return works ? GetPetExtraChallengeScore(pet, owned->level) : 0;
}

int PetManager::GetPetExtraChallengeScore(PetEnum pet, int level) const {
    if (pet == PetEnum::Pet_Goat) return level;
    return pet == PetEnum::Pet_ChallengeScore ? 2 * level : 0;
}

int PetManager::GetReduceHeartInterval() const {
    const PetObj* rabbit = GetPetObj(PetEnum::Pet_Rabbit);
    return rabbit == nullptr ? 0 : 60 * rabbit->level;
}

// The number in a pet's description.
std::string PetManager::SkillValue(PetEnum pet, int level) const {
    switch (pet) {
        case PetEnum::Pet_Goat:
        case PetEnum::Pet_Joke:
        case PetEnum::Pet_Rabbit:
            return std::to_string(level);
        case PetEnum::Pet_Bear:
        case PetEnum::Pet_Octopus:
        case PetEnum::Pet_Duck:
        case PetEnum::Pet_Crocodile: {
            const PetData* data = GetPetData(pet);
            return data == nullptr ? std::string() : std::to_string(data->needPowerPoint - 20 * (level - 1));
        }
        case PetEnum::Pet_Pirate:
            return Percent(0.10 + 0.05 * (level - 1));
        case PetEnum::Pet_Anole1:
        case PetEnum::Pet_Anole2:
        case PetEnum::Pet_Anole3:
        case PetEnum::Pet_Anole4:
            return Percent(0.1 * level);
        case PetEnum::Pet_Anole5:
            return Percent(0.2 * level);
        default:
            return {};
    }
}

PetManager::SkillDescription PetManager::GetPetSkillDescription(PetEnum pet) const {
    const PetObj* owned = GetPetObj(pet);
    SkillDescription skill = DescribeSkill(pet, owned == nullptr ? 1 : owned->level);
    if (owned == nullptr) skill.next = skill.current;
    return skill;
}

PetManager::SkillDescription PetManager::GetPetSkillDescription(PetEnum pet, int level) const {
    // The goat's first chance comes with the pet itself.
    return DescribeSkill(pet, std::max(level, 1) + (pet == PetEnum::Pet_Goat ? 1 : 0));
}

PetManager::SkillDescription PetManager::DescribeSkill(PetEnum pet, int level) const {
    std::string pattern = engine::Localization::Get("PetUnlockInfo" + std::to_string(ToNumber(pet)));
    std::replace(pattern.begin(), pattern.end(), '@', '\n');
    return {engine::Localization::Format(pattern, {SkillValue(pet, level)}),
            engine::Localization::Format(pattern, {SkillValue(pet, level + 1)})};
}
