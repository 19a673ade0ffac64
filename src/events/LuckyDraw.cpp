/*
 * Loads two wheels and the written sequences, and picks sectors as indices from 0. Each weighted
 * pick goes through Draw, which is told the column to use; DrawSector chooses that column by
 * whether the player has paid. The two scripted ways, LuckyDrawRand and DrawSectorForCoins, fall
 * back to DrawSector where the script has nothing to give. The place in a running sequence is
 * stored, so it goes on after a restart.
 */
#include "events/LuckyDraw.h"

#include <algorithm>

#include "economy/PaymentManager.h"
#include "engine/base/Log.h"
#include "engine/base/Random.h"
#include "leveldata/ConfigTable.h"

namespace {

int WeightOf(const TableRow& row, size_t field) {
    constexpr int Heaviest = 1'000'000;
    // A negative weight would upset the subtraction in Draw, so it counts as 0. The upper bound
    // keeps twelve weights at 12 million at most, well within an int.
    return std::clamp(row.Int(field), 0, Heaviest);
}

ActivityLuckyDrawReward ReadSector(const TableRow& row) {
    // Such a row has a word in place of a reward. Its goldWeight stays 0, so it takes no share of
    // the draw for those who have paid.
    if (row.Text(1).starts_with("again")) {
        const GameRewards::RewardValue ticket{GameRewardType::Item, 1, PurchasedItem::ItemDrawChance};
        return {.weight = WeightOf(row, 0), .rewards = {{ticket}}, .isDrawAgain = true};
    }
    return {.weight = WeightOf(row, 0),
            .rewards = row.Rewards(1),
            .goldWeight = WeightOf(row, 2),
            .sellPrice = row.Int(3),
            .isGoldBoard = row.Text(4) != "0"};
}

// A wheel with a hole can't turn.
LuckyDraw::Wheel ReadWheel(const std::string& table) {
    LuckyDraw::Wheel wheel;
    ConfigTable(table).Each([&wheel](const TableRow& row) { wheel.push_back(ReadSector(row)); });
    if (wheel.size() >= LuckyDraw::Sectors) {
        // Rows after the twelfth are dropped; with eleven the whole wheel is given up.
        wheel.resize(LuckyDraw::Sectors);
        return wheel;
    }
    engine::Log::Error(table + " has " + std::to_string(wheel.size()) + " sectors, and its wheel is closed");
    return {};
}

int Draw(const LuckyDraw::Wheel& wheel, int ActivityLuckyDrawReward::*weight) {
    int sum = 0;
    for (const ActivityLuckyDrawReward& sector : wheel) sum += sector.*weight;
    int drawn = engine::Random::Range(0, sum);
    for (size_t i = 0; i < wheel.size(); ++i) {
        // Weights 5, 0 and 15 add up to 20. A drawn 7 passes the first and becomes 2, passes the
        // second, and stops at index 2. A weight of 0 can't be hit, as nothing drawn is below it.
        if (drawn < wheel[i].*weight) return static_cast<int>(i);
        drawn -= wheel[i].*weight;
    }
    // Reached where the wheel is empty or no weight is above 0. On an empty wheel this 0 is no
    // valid index, so look at the wheel before using it.
    return 0;
}

}  // namespace

LuckyDraw::LuckyDraw()
    : m_luckyDrawRewards(ReadWheel("ActivityLuckyDrawReward")),
      m_gameEndluckyDrawRewards(ReadWheel("GameEndLuckyDrawReward")) {
    ConfigTable("ActivityLuckyDrawRand").Each([this](const TableRow& row) { m_luckyDrawRand.push_back(row.Ints(0)); });
}

int LuckyDraw::LuckyDrawRandVornic() const {
    return Draw(m_luckyDrawRewards, &ActivityLuckyDrawReward::weight);
}
int LuckyDraw::LuckyDrawRandVornicGold() const {
    return Draw(m_luckyDrawRewards, &ActivityLuckyDrawReward::goldWeight);
}
int LuckyDraw::LuckyDrawGameEndGold() const {
    return Draw(m_gameEndluckyDrawRewards, &ActivityLuckyDrawReward::goldWeight);
}

int LuckyDraw::LuckyDrawRand() {
    if (m_luckyDrawRand.empty()) return DrawSector();
    const int rows = static_cast<int>(m_luckyDrawRand.size());
    // -1 stands for no running sequence. The upper check covers a stored index from a table that
    // had more rows.
    if (m_luckyDrawRandIndex < 0 || m_luckyDrawRandIndex >= rows) {
        m_luckyDrawRandIndex = engine::Random::Range(0, rows);
        m_luckyDrawRandSecIndex = 0;
    }
    const std::vector<int>& sectors = m_luckyDrawRand[static_cast<size_t>(m_luckyDrawRandIndex)];
    const auto place = static_cast<size_t>(m_luckyDrawRandSecIndex);
    ++m_luckyDrawRandSecIndex;
    // Given up together with its last sector, so the next call picks another: in a row of three,
    // the third draw does this.
    if (place + 1 >= sectors.size()) m_luckyDrawRandIndex = -1;
    // The table counts sectors from 1, so a written 4 is index 3. An empty row, or one shorter
    // than the stored place, is drawn by weight.
    return place < sectors.size() ? sectors[place] - 1 : DrawSector();
}

int LuckyDraw::DrawSector() const {
    return PaymentManager::PurchaseInTotal > 0 ? LuckyDrawRandVornicGold() : LuckyDrawRandVornic();
}

int LuckyDraw::DrawSectorForCoins(int drawsBefore) const {
    const auto place = static_cast<size_t>(drawsBefore);
    // Only the first row is the script for coins. If it has three entries, 0 to 2 earlier draws
    // read it, and the fourth draw goes by weight.
    const bool isWritten = !m_luckyDrawRand.empty() && place < m_luckyDrawRand[0].size();
    const int sector = isWritten ? m_luckyDrawRand[0][place] : -1;
    return sector >= 0 && sector < static_cast<int>(Sectors) ? sector : DrawSector();
}
