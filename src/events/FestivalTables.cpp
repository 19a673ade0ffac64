/*
 * Turns a festival's tables into plain values. LoadActivityConfig reads the first row of the
 * festival's own table, and ReadFestival follows the names in it to the levels and pages at once.
 * Of the presents it keeps just the table's name, which is what LoadActivityRewards takes. Each
 * present carries a stored flag, and FirstDue and AreAllTaken work from those flags.
 */
#include "events/FestivalTables.h"

#include <algorithm>

#include "leveldata/ConfigTable.h"

namespace {

// Further files of a level are variants that nothing chooses.
std::vector<std::string> LoadActivityStages(const std::string& table) {
    std::vector<std::string> stages;
    ConfigTable(table).Whole([&](const std::vector<TableRow>& rows) {
        // From 1 to 10 levels pass; an eleventh refuses the whole table instead of being cut off.
        if (rows.empty() || rows.size() > FestivalTables::MostLevels)
            throw engine::Error("no level, or too many, in " + table);
        // Should the rows be handed over more than once, the list still holds one reading.
        stages.clear();
        // A cell "a/b" gives "a"; a cell without any piece throws at the index.
        for (const TableRow& row : rows) stages.emplace_back(Split(row.Text(1), "/", Pieces::Filled).at(0));
    });
    return stages;
}

std::vector<FestivalMap> LoadActivityMaps(const std::string& table) {
    std::vector<FestivalMap> maps;
    ConfigTable::Named(table).Each([&](const TableRow& row) { maps.push_back({row.Int(0), row.Int(1)}); });
    return maps;
}

FestivalTables ReadFestival(const TableRow& row) {
    // Checked before the other tables are read, so a row without usable energy fails at once.
    if (row.Int(6) < 1 || row.Int(7) < 1) throw engine::Error("no energy for " + row.Text(0));
    return {
        .festivalName = row.Text(0),
        .openLevel = row.Int(1),
        .days = YearlyDays::Read(row.Ints(2, "/"), row.Ints(3, "/")),
        .maxEnergyCount = row.Int(6),
        .energyInterval = row.Int(7),
        .energyPrice = row.Int(8),
        .stages = LoadActivityStages(row.Text(4)),
        .maps = LoadActivityMaps(row.Text(5)),
        .rewardTable = row.Text(9),
    };
}

}  // namespace

// Name and level make up the key: level 5 of a festival "X" is stored under "Key_Had_RewardX5".
// Two presents with the same name and level would share one flag, so levels must differ within a
// name.
FestivalReward::FestivalReward(const std::string& festivalName, int rewardLevel, GameRewards rewardItems)
    : rewardLevel(rewardLevel),
      rewardItems(std::move(rewardItems)),
      HadReward("Key_Had_Reward" + festivalName + std::to_string(rewardLevel)) {}

int FestivalReward::FirstDue(const std::deque<FestivalReward>& rewards, int level) {
    // First in the order of the table, not by level. With presents at 5 and 10 and level 10
    // reached, this gives 0, then 1 once the first is taken, then -1.
    const auto due = std::ranges::find_if(rewards, [&](const auto& reward) { return reward.IsSendRewards(level); });
    return due == rewards.end() ? -1 : static_cast<int>(due - rewards.begin());
}

bool FestivalReward::AreAllTaken(const std::deque<FestivalReward>& rewards) {
    // True for an empty list as well.
    return std::ranges::all_of(rewards, [](const FestivalReward& reward) { return reward.HadReward.Get(); });
}

FestivalTables FestivalTables::LoadActivityConfig(const std::string& table) {
    FestivalTables festival;
    ConfigTable(table).Whole([&](const std::vector<TableRow>& rows) {
        if (rows.empty()) throw engine::Error("no row in " + table);
        // Further rows are ignored.
        festival = ReadFestival(rows[0]);
    });
    return festival;
}

std::deque<FestivalReward> FestivalTables::LoadActivityRewards(const std::string& table,
                                                               const std::string& festivalName) {
    // A deque doesn't move its elements when it grows at the end, so references to a present stay
    // good while others are added.
    std::deque<FestivalReward> rewards;
    ConfigTable::Named(table).Each([&](const TableRow& row) {
        rewards.emplace_back(festivalName, row.Int(0), row.Rewards(1, RewardTexts::OfEvents));
    });
    return rewards;
}
