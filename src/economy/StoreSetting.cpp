/*
 * Reads the rows of the store table once, at construction, and then looks up the one that suits a
 * player's largest purchase. ValuesOf parses the fields that carry a name and numbers. A field
 * with another name yields no values, while one with too few stops the reading with an error.
 */
#include "economy/StoreSetting.h"

#include <algorithm>

#include "core/TextValues.h"
#include "engine/base/Errors.h"
#include "leveldata/ConfigTable.h"

namespace {

// What follows the name in a field such as "money:1:2:3"; of another name, nothing. Throws where values are missing.
std::vector<float> ValuesOf(const std::string& field, std::string_view name, size_t count) {
    const std::vector<std::string_view> parts = Split(field, ":,", Pieces::Filled);
    if (parts.empty() || parts[0] != name) return {};
    // The name takes the first place, so three values need four parts. Surplus parts are ignored.
    if (parts.size() <= count) throw engine::Error("values are missing: " + field);
    std::vector<float> values;
    for (size_t i = 1; i <= count; ++i) values.push_back(ReadFloat(parts[i]));
    return values;
}

}  // namespace

StoreSetting::StoreSetting() {
    constexpr int PackCount = 6;
    ConfigTable("StoreSetting").Each([this](const TableRow& row) {
        const std::vector<float> displays = ValuesOf(row.Text(3), "money", PackCount);
        const std::vector<float> special = ValuesOf(row.Text(4), "money", 1);
        m_configs.push_back({.id = row.Int(0),
                             .type = row.Int(1),
                             .condition = ValuesOf(row.Text(2), "payment", 2),
                             .displays = {displays.begin(), displays.end()},
                             .special = special.empty() ? 0 : static_cast<int>(special[0])});
    });
}

// The answer points into m_configs, so it must not outlive this object. Where rows overlap, the
// earlier one wins.
const StoreSetting::StoreSettingItem* StoreSetting::Find(float maxPurchase) const {
    constexpr int CoinTab = 1;
    const auto found = std::ranges::find_if(m_configs, [&](const StoreSettingItem& row) {
        // The range includes its start but not its end: "payment:5:20" fits 5 and 19.99, but not
        // 20. A row without a payment condition never matches.
        return row.type == CoinTab && !row.condition.empty() && row.condition[0] <= maxPurchase &&
               maxPurchase < row.condition[1];
    });
    return found == m_configs.end() ? nullptr : &*found;
}
