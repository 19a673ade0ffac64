/*
 * Reads the table of pets into PetData records. LoadTable calls ReadTable, which turns each row
 * into a pet through ReadRow and ReadOpening, and throws if a row is out of place or incomplete.
 * The result replaces the last table only when all of it could be read.
 */
#include "rewards/PetData.h"

#include <algorithm>
#include <array>

#include "core/EnumHelper.h"
#include "core/TextValues.h"
#include "engine/base/Errors.h"
#include "engine/scene/Localization.h"
#include "leveldata/ConfigTable.h"

namespace {

// The stage given to pets that open by gold, points or rank, so that no ordinary stage number
// reaches it.
constexpr int NeverOpens = 9999;
constexpr int MostWeight = 1000;

// Found by the number of the pet, so the order must follow PetEnum.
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
        // The one added skips the colon: in "gold:500" the word has 4 letters, and the number is
        // read from place 5. A word with nothing behind it would make substr throw.
        return ReadInt(std::string_view(text).substr(word.size() + 1));
    };
    for (const auto& [word, condition] : Conditions)
        if (text.starts_with(word)) {
            pet.unlock = PetUnlock{condition, numberAfter(word)};
            pet.openStage = NeverOpens;
            return;
        }
    // Both "stage:30" and "30" give 30.
    pet.openStage = text.starts_with("stage") ? numberAfter("stage") : ReadInt(text);
}

PetData ReadRow(const TableRow& row) {
    PetData pet;
    pet.id = row.Enum<PetEnum>(0);
    pet.exps = row.Ints(2);
    pet.golds = row.Ints(3);
    pet.type = row.Enum<PetType>(4);
    pet.rarity = row.Int(5);
    ReadOpening(row.Text(6), pet);
    pet.needPowerPoint = row.Int(7);
    pet.collectColor = row.Enum<TBlockColor>(8);
    pet.canUseInChallenge = row.Int(9);
    // Weights outside 0 to 1000 are moved to the nearer end instead of being refused.
    pet.weight = std::clamp(row.Int(10), 0, MostWeight);
    pet.name = engine::Localization::Get("PetName" + row.Text(0));
    // The first level has no price, so one price fewer than MAX_LEVEL is enough: for 5 levels, 4.
    if (pet.exps.size() + 1 < PetData::MAX_LEVEL) throw engine::Error("a pet lacks the price of a level");
    return pet;
}

// A pet is found by its place, so the table counts whole.
std::vector<PetData> ReadTable() {
    std::vector<PetData> pets;
    ConfigTable("PetData").Whole([&](const std::vector<TableRow>& rows) {
        // Starts from nothing, so that rows of an earlier attempt can't shift the places.
        pets.clear();
        for (const TableRow& row : rows) {
            pets.push_back(ReadRow(row));
            // The first row must have the id 1, the second 2, and so on; None, which is 0, has no
            // row.
            if (static_cast<size_t>(pets.back().id) != pets.size()) throw engine::Error("the pets are out of order");
        }
    });
    return pets;
}

}  // namespace

std::string_view NameOf(PetEnum pet) {
    return EnumHelper::NameIn(PetNames, pet);
}

std::vector<PetData> PetData::LoadTable() {
    static std::vector<PetData> table;
    // When reading throws, the assignment doesn't take place, so the last good table stays, or an
    // empty one if there was none. The caller gets a copy.
    engine::Guard("PetData", [] { table = ReadTable(); });
    return table;
}
