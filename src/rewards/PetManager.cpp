#include "rewards/PetManager.h"

#include <algorithm>
#include <map>

#include "core/DB.h"
#include "core/PlayerFacts.h"
#include "core/StatisticsData.h"
#include "core/StringHelper.h"
#include "core/TextValues.h"
#include "map/MapRoles.h"
#include "profile/LocalUser.h"
#include "profile/PlayerRecord.h"

namespace {

constexpr const char* NewPetsKey = "PetsNew";

std::vector<int> ReadNumbers(const std::string& text) {
    return ReadInts(text, ",", Pieces::Filled);
}

}  // namespace

PetManager::PetManager() : PetsList(PetData::LoadTable()) {
    if (!DB::HasKey(LocalUser::Current.Pets.Key())) {
        std::string first;
        for (const PetData& pet : PetsList)
            if (pet.openStage <= LocalUser::Current.FinishedStageCount)
                first += (first.empty() ? "" : ",") + std::to_string(ToNumber(pet.id)) + ",1";
        if (!first.empty()) LocalUser::Current.Pets = first;
    }
    LoadSaved();
    const StoredList newPets(NewPetsKey, 0);
    for (const int pet : newPets)
        if (pet != 0) NewPets.insert(static_cast<PetEnum>(pet));
    UnlockNormalPet();
    // The first place may open with the progress of another device.
    PlayerRecord::HasChanged.Add(Tied([this] { OfferBear(); }));
}

void PetManager::InitStage2() {
    if (const StatisticsData* statistics = PlayerFacts::Current().Statistics();
        statistics && statistics->PetTotalLevel == 0)
        SumPetLevel();
}

const PetData* PetManager::GetPetData(PetEnum pet) const {
    const size_t place = static_cast<size_t>(pet) - 1;
    return place < PetsList.size() ? &PetsList[place] : nullptr;
}

bool PetManager::IsShown(PetEnum pet) const {
    const PetData& data = *GetPetData(pet);
    const bool isWonThere = data.unlock && data.unlock->condition == PetUnlock::PetUnlockCondition::ChallengeRank;
    return ChallengeOffer::Current().Exists() || (data.canUseInChallenge == 0 && !isWonThere);
}

void PetManager::Save() {
    // Without their table no pets are owned, which must not cost the player the stored ones.
    if (PetsList.empty()) return;
    std::string pets;
    for (const auto& [id, pet] : MyPets) pets += std::to_string(ToNumber(id)) + "," + std::to_string(pet.level) + ",";
    LocalUser::Current.Pets = pets;
    // A place that was never filled waits for the bear.
    const bool isUsed = std::ranges::any_of(PetsUsedInChallenge, [](PetEnum pet) { return pet != PetEnum::None; });
    if (isUsed || !LocalUser::Current.PetsInChallenge->empty())
        LocalUser::Current.PetsInChallenge = Join(PetsUsedInChallenge, ",");
    SaveNewPets();
}

void PetManager::SaveNewPets() {
    std::vector<int> pets;
    for (const PetEnum pet : NewPets) pets.push_back(static_cast<int>(pet));
    DB::SetIntArray(NewPetsKey, pets);
}

void PetManager::LoadSaved() {
    engine::Guard("stored pets", [this] { MyPets = GetPetsMap(LocalUser::Current.Pets); });
    PetsUsedInChallenge = {};
    const std::string& slots = LocalUser::Current.PetsInChallenge;
    if (slots.empty()) return;
    std::ranges::transform(StringHelper::TransStringToIntArray(slots, SlotCount), PetsUsedInChallenge.begin(),
                           [this](int number) {
                               const PetData* const pet = GetPetData(static_cast<PetEnum>(number));
                               const bool comesAlong = pet && pet->canUseInChallenge == PetData::TakesPlace;
                               return comesAlong ? pet->id : PetEnum::None;
                           });
}

PetManager::PetMap PetManager::GetPetsMap(const std::string& text, std::set<int>* unknown) const {
    PetMap pets;
    const std::vector<int> numbers = ReadNumbers(text);
    for (size_t i = 0; i + 1 < numbers.size(); i += 2) {
        const PetEnum id = static_cast<PetEnum>(numbers[i]);
        if (const PetData* data = GetPetData(id))
            pets.Set(id, {std::clamp(numbers[i + 1], 1, PetData::MAX_LEVEL), data, 0, false});
        else if (unknown != nullptr)
            unknown->insert(numbers[i]);
    }
    return pets;
}

std::string PetManager::GetBetterPetStr(const std::string& serverText) const {
    std::map<int, int> levels;
    const std::vector<int> numbers = ReadNumbers(serverText);
    for (size_t i = 0; i + 1 < numbers.size(); i += 2) levels[numbers[i]] = numbers[i + 1];
    for (const auto& [id, pet] : MyPets) {
        int& level = levels[static_cast<int>(id)];
        level = std::max(level, pet.level);
    }
    std::string text;
    for (const auto& [id, level] : levels) text += std::to_string(id) + "," + std::to_string(level) + ",";
    return text;
}

void PetManager::LoadServerPets(const std::string& text) {
    if (text.empty()) return;
    for (const auto& [id, pet] : GetPetsMap(GetBetterPetStr(text)))
        if (PetObj* const own = GetPetObj(id))
            own->level = pet.level;  // and what it has gathered in a running level stays
        else
            MyPets.Add(id, pet);
    Save();
    SumPetLevel();
}

void PetManager::SumPetLevel() const {
    StatisticsData* statistics = PlayerFacts::Current().Statistics();
    if (statistics == nullptr) return;
    statistics->PetTotalLevel = 0;
    for (const auto& [id, pet] : MyPets) statistics->PetTotalLevel += pet.level;
}

PetObj& PetManager::Own(PetEnum pet) {
    NewPets.insert(pet);
    return MyPets.Add(pet, {1, GetPetData(pet), 0, false});
}

void PetManager::OfferBear() {
    const bool hasNobodyChosen = LocalUser::Current.PetsInChallenge->empty();
    if (hasNobodyChosen && PetPlaces::PlacesInChallenge() > 0 && MyPets.Contains(PetEnum::Pet_Bear))
        PetsUsedInChallenge[0] = PetEnum::Pet_Bear;
}

PetObj* PetManager::UnlockNormalPet() {
    const int finished = LocalUser::Current.FinishedStageCount;
    const PetData* last = nullptr;
    for (const PetData& pet : PetsList)
        if (pet.openStage <= finished) last = &pet;
    if (last == nullptr) return nullptr;
    for (const PetData& pet : PetsList)
        if (pet.id <= last->id && pet.openStage <= finished && !MyPets.Contains(pet.id)) Own(pet.id);
    OfferBear();
    Save();
    return GetPetObj(last->id);
}

void PetManager::UnlockPet(PetEnum pet) {
    Own(pet);
    Save();
}

void PetManager::OnChallengeRankChanged(int rank) {
    for (const PetData& pet : PetsList)
        if (pet.unlock && pet.unlock->condition == PetUnlock::PetUnlockCondition::ChallengeRank &&
            pet.unlock->param >= rank && !MyPets.Contains(pet.id))
            UnlockPet(pet.id);
}
