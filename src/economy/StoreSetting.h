// Which coin packs the store shows to whom, as the table "StoreSetting" tells it. Who has paid more sees larger ones.
#pragma once

#include <vector>

class StoreSetting {
public:
    struct StoreSettingItem {
        int id = 0;
        int type = 0;
        std::vector<float> condition;  // of the largest purchase so far: from, and below; US dollars
        std::vector<int> displays;     // the numbers of the packs, in their order; 0 for none
        int special = 0;               // the pack that stands out
    };

    // Reads the table.
    StoreSetting();
    // The first row for such a player; null where there is none.
    const StoreSettingItem* Find(float maxPurchase) const;

private:
    std::vector<StoreSettingItem> m_configs;
};
