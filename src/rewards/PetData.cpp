#include "rewards/PetData.h"

#include <array>

#include "core/ConfigOperator.h"
#include "core/EnumHelper.h"
#include "core/ResourceManager.h"
#include "engine/base/Errors.h"
#include "engine/scene/Localization.h"
#include "leveldata/TextValues.h"

namespace {

constexpr int NeverOpens = 9999;

constexpr std::array<std::string_view, 16> PetNames{
    "None",       "Pet_Goat",   "Pet_Bear",           "Pet_Joke",      "Pet_Rabbit", "Pet_Octopus",
    "Pet_Pirate", "Pet_Duck",   "Pet_Crocodile",      "Pet_Anole1",    "Pet_Anole2", "Pet_Anole3",
    "Pet_Anole4", "Pet_Anole5", "Pet_ChallengeScore", "Pet_StepScore",
};

// A pet that comes with a stage has a plain number, or "stage:30"; others name what they ask for.
void ReadOpening(const std::string& text, PetData& pet) {
    using Condition = PetUnlock::PetUnlockCondition;
    static constexpr std::pair<std::string_view, Condition> Conditions[] = {
        {"gold", Condition::Gold}, {"petpoint", Condition::PetPoint}, {"challengerank", Condition::ChallengeRank}};
    const auto numberAfter = [&](std::string_view word) {
        return ReadInt(std::string_view(text).substr(word.size() + 1));
    };
    for (const auto& [word, condition] : Conditions)
        if (text.starts_with(word)) {
            pet.unlock = PetUnlock{condition, numberAfter(word)};
            pet.openStage = NeverOpens;
            return;
        }
    pet.openStage = text.starts_with("stage") ? numberAfter("stage") : ReadInt(text);
}

PetData ReadRow(const std::vector<std::string>& fields) {
    const auto number = [&](size_t field) { return ReadInt(fields.at(field)); };
    PetData pet;
    pet.id = static_cast<PetEnum>(number(0));
    pet.exps = ReadInts(fields.at(2), ",", Pieces::Filled);
    pet.golds = ReadInts(fields.at(3), ",", Pieces::Filled);
    pet.type = static_cast<PetType>(number(4));
    pet.rarity = number(5);
    ReadOpening(fields.at(6), pet);
    pet.needPowerPoint = number(7);
    pet.collectColor = static_cast<TBlockColor>(number(8));
    pet.canUseInChallenge = number(9);
    pet.weight = std::max(number(10), 0);
    pet.name = engine::Localization::Get("PetName" + fields[0]);
    if (pet.exps.size() + 1 < PetData::MAX_LEVEL) throw engine::Error("a pet lacks the price of a level");
    return pet;
}

std::vector<PetData> ParseTable(const std::string& text) {
    std::vector<PetData> pets;
    for (const std::vector<std::string>& fields : ConfigOperator::ReadTextTable(text, {"\t", " "})) {
        pets.push_back(ReadRow(fields));
        if (static_cast<size_t>(pets.back().id) != pets.size()) throw engine::Error("the pets are out of order");
    }
    return pets;
}

}  // namespace

std::string_view NameOf(PetEnum pet) {
    return EnumHelper::NameIn(PetNames, pet);
}

std::vector<PetData> PetData::LoadTable() {
    static std::vector<PetData> table;
    engine::Guard("PetData", [] { table = ParseTable(ResourceManager::LoadTextFile("PetData")); });
    return table;
}
