// Rewards written as text in settings and tables.
#include "core/GameEnviroment.h"
#include "core/TypeExtend.h"
#include "engine/base/Errors.h"
#include "leveldata/CapsConfig.h"
#include "leveldata/Fields.h"

namespace {

GameRewards::RewardValue Reward(GameRewardType type, int value) {
    return {.Type = type, .Value = value};
}

// "5", "5-2" or "5-2-24": the item, how many, and for how many hours.
GameRewards::RewardValue ReadItemReward(std::string_view text, bool isOffline) {
    const std::vector<std::string_view> parts = Split(text, "-", Pieces::All);
    GameRewards::RewardValue reward = Reward(GameRewardType::Item, 0);
    reward.ItemId = static_cast<PurchasedItem>(TypeExtend::ToInt(parts[0]));
    if (parts.size() == 2 || parts.size() == 3) reward.Value = TypeExtend::ToInt(parts[1]);
    if (parts.size() == 3) reward.TimeLimit = TypeExtend::ToInt(parts[2]);
    if (!isOffline || reward.ItemId != PurchasedItem::Item_Egg) return reward;
    // Eggs hatch with the back end only.
    reward = Reward(GameRewardType::Gold, 2 * reward.Value);
    reward.ItemId = PurchasedItem::None;
    return reward;
}

}  // namespace

GameRewards CapsConfig::TranslateStrToRewards(std::string_view text) {
    const bool isOffline = GameEnviroment::Instance().OffLineMode;
    GameRewards rewards;
    for (std::string_view entry : Split(text, ",", Pieces::All)) {
        const std::vector<std::string_view> parts = Split(entry, ":", Pieces::All);
        std::string kind(parts[0]);
        for (char& letter : kind) letter = static_cast<char>(std::tolower(static_cast<unsigned char>(letter)));

        const auto value = [&] {
            if (parts.size() < 2) throw engine::Error("a reward without a value: " + std::string(entry));
            return parts[1];
        };
        if (kind == "gold")
            rewards.Items.push_back(Reward(GameRewardType::Gold, TypeExtend::ToInt(value())));
        else if (kind == "gift")
            rewards.Items.push_back(Reward(GameRewardType::Gift, TypeExtend::ToInt(value())));
        else if (kind == "star")
            rewards.Items.push_back(Reward(GameRewardType::Star, TypeExtend::ToInt(value())));
        else if (kind == "petpoint" && isOffline)
            rewards.Items.push_back(
                Reward(GameRewardType::Gold, OfflineModePetpointToGold(TypeExtend::ToInt(value()))));
        else if (kind == "petpoint")
            rewards.Items.push_back(Reward(GameRewardType::PetPoint, TypeExtend::ToInt(value())));
        else if (kind == "item")
            rewards.Items.push_back(ReadItemReward(value(), isOffline));
    }
    return rewards;
}

int CapsConfig::OfflineModePetpointToGold(int points) {
    return points / 4 + (points % 4 != 0 ? 1 : 0);
}
