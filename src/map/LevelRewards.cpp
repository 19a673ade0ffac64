#include "map/LevelRewards.h"

#include "engine/base/Errors.h"
#include "leveldata/ConfigTable.h"

void LevelRewardTable::Load() {
    m_rows.clear();
    ConfigTable("LevelRewards").Each([this](const TableRow& row) {
        if (row.Int(0) <= 0) throw engine::Error("no stage has that number");
        LevelRewards rewards{row.Text(1), row.Text(2), {}};
        if (row.Size() > 3) rewards.rewards = row.Rewards(3);
        if (!m_rows.emplace(row.Int(0), std::move(rewards)).second) throw engine::Error("twice: " + row.Text(0));
    });
}

const LevelRewards* LevelRewardTable::Find(int key) const {
    const auto row = m_rows.find(key);
    return row == m_rows.end() ? nullptr : &row->second;
}
