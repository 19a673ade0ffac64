// A list of rewards, as gift packs, events, achievements and all other sources describe what they give. The order of
// the list is the order in which the rewards are granted and shown; nothing merges entries of one kind.
#pragma once

#include <vector>

#include "core/PurchasedItem.h"

enum class GameRewardType : int {
    None,
    Gold,
    PetPoint,
    Item,
    Gift,  // the value is the id of a gift bag, whose own rewards are given
    Star,
};

struct GameRewards {
    struct RewardValue {
        GameRewardType Type = GameRewardType::None;
        int Value = 0;
        PurchasedItem ItemId = PurchasedItem::ItemPreGame_PlusStep;
        int TimeLimit = 0;  // 0 is for ever; otherwise hours, or what the item makes of it

        bool operator==(const RewardValue&) const = default;
    };

    std::vector<RewardValue> Items;

    bool operator==(const GameRewards&) const = default;
};
