// A list of rewards, as gift packs, events, achievements and all other sources describe what they give. The order of
// the list is the order in which the rewards are granted and shown; nothing merges entries of one kind.
#pragma once

#include <vector>

#include "core/PurchasedItem.h"
#include "engine/base/DateTime.h"

enum class GameRewardType : int {
    None,
    Gold,
    PetPoint,
    Item,
    Gift,  // the value is the id of a gift bag, whose own rewards are given
    Star,
};

// What a table's texts of rewards mean.
enum class RewardTexts {
    Common,
    OfEvents,  // coins and items only, and free hearts always in minutes
};

struct GameRewards {
    struct RewardValue {
        GameRewardType Type = GameRewardType::None;
        int Value = 0;
        PurchasedItem ItemId = PurchasedItem::ItemPreGame_PlusStep;
        engine::TimeSpan TimeLimit{};  // none is for ever

        bool operator==(const RewardValue&) const = default;

        template <typename Fields>
        void DescribeJson(Fields& fields) {
            fields("Type", Type);
            fields("Value", Value);
            fields("ItemId", ItemId);
            fields("TimeLimit", TimeLimit.Ticks);
        }
    };

    std::vector<RewardValue> Items;

    bool operator==(const GameRewards&) const = default;

    template <typename Fields>
    void DescribeJson(Fields& fields) {
        fields("Items", Items);
    }
};
