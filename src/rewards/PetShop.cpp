#include "rewards/PetShop.h"

#include <algorithm>

#include "board/MyRandom.h"
#include "core/GlobalVars.h"
#include "economy/GameUserItemManager.h"
#include "economy/PaymentManager.h"
#include "leveldata/CapsConfig.h"
#include "profile/LocalUser.h"
#include "rewards/PetManager.h"

namespace {

constexpr const char* PetSource = "Pet";

PetShop::Price PriceOf(int points) {
    const int missing = points - LocalUser::Current.PetPoint;
    if (missing > 0) return {missing, missing, points};
    return {0, points, points};
}

}  // namespace

bool PetShop::HasNextLevel(PetEnum pet) const {
    const PetObj* owned = m_pets.GetPetObj(pet);
    return owned != nullptr && owned->level < owned->petData->TopLevel();
}

PetShop::Price PetShop::GetLevelUpNeed(PetEnum pet) const {
    if (!HasNextLevel(pet)) return {};
    const PetObj& owned = *m_pets.GetPetObj(pet);
    return PriceOf(owned.petData->exps.at(static_cast<size_t>(owned.level - 1)));
}

PetShop::Price PetShop::GetSpinPetNeed() const {
    return PriceOf(CapsConfig::PetSpinNeedPoint);
}

float PetShop::GetLevelUpRate(int total, int current) {
    const auto reaches = [&](double part) { return static_cast<int>(total * part) >= current; };
    if (reaches(0.25)) return 1;
    if (reaches(0.5)) return 0.75f;
    if (reaches(0.75)) return 0.5f;
    return current < total ? 0.25f : 0;
}

void PetShop::LevelUp(PetEnum pet) {
    if (!HasNextLevel(pet)) return;
    const Price price = GetLevelUpNeed(pet);
    if (price.needGold > 0 && !PaymentManager::GetInstance().ConsumeCoins(price.needGold, PetSource))
        return m_pets.SumPetLevel();
    CheckPetLevelUpChallengeChance(pet);
    m_pets.Points.UsePetPoint(price.needGold > 0 ? LocalUser::Current.PetPoint : price.needPoint, PetSource);
    ++m_pets.GetPetObj(pet)->level;
    m_pets.Save();
    m_pets.SumPetLevel();
}

void PetShop::LevelUpWithoutGoldOrPetPoint(PetEnum pet) {
    if (!HasNextLevel(pet)) return;
    CheckPetLevelUpChallengeChance(pet);
    ++m_pets.GetPetObj(pet)->level;
    m_pets.Save();
}

void PetShop::CheckPetLevelUpChallengeChance(PetEnum pet) const {
    if (pet != PetEnum::Pet_Goat || GameUserItemManager::Instance == nullptr) return;
    GameUserItemManager::Instance->AddItem(PurchasedItem::Item_Challenge, 1, PetSource);
}

bool PetShop::CanLevelUpByPetPoint(PetEnum pet) const {
    return HasNextLevel(pet) && GetLevelUpNeed(pet).needGold == 0;
}

bool PetShop::HasCanLevelUpPet() const {
    return std::any_of(m_pets.MyPets.begin(), m_pets.MyPets.end(),
                       [this](const auto& pet) { return CanLevelUpByPetPoint(pet.first); });
}

bool PetShop::CanBeDrawn(const PetData& pet) const {
    return pet.weight > 0 && !m_pets.MyPets.Contains(pet.id) && m_pets.IsShown(pet.id);
}

PetObj* PetShop::DrawHidenPet() {
    // Each as often as its weight says.
    std::vector<PetEnum> candidates;
    for (const PetData& pet : m_pets.PetsList)
        if (CanBeDrawn(pet)) candidates.insert(candidates.end(), static_cast<size_t>(pet.weight), pet.id);
    if (candidates.empty()) return nullptr;
    MyRandom random(GlobalVars::TimeNow().Second());
    const PetEnum drawn = candidates[static_cast<size_t>(random.Next(0, static_cast<int>(candidates.size())))];
    m_pets.UnlockPet(drawn);
    return m_pets.GetPetObj(drawn);
}

PetObj* PetShop::BuyHidenPet() {
    if (std::ranges::none_of(m_pets.PetsList, [this](const PetData& pet) { return CanBeDrawn(pet); })) return nullptr;
    const Price price = GetSpinPetNeed();
    if (price.needGold > 0 && !PaymentManager::GetInstance().ConsumeCoins(price.needGold, PetSource)) return nullptr;
    m_pets.Points.UsePetPoint(price.needGold > 0 ? LocalUser::Current.PetPoint : price.needPoint, PetSource);
    return DrawHidenPet();
}
