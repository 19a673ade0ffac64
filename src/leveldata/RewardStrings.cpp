// Rewards written as text in settings and tables.
#include <algorithm>

#include "core/GameEnviroment.h"
#include "core/TextValues.h"
#include "engine/base/Errors.h"
#include "engine/base/Log.h"
#include "leveldata/CapsConfig.h"

namespace {

using RewardValue = GameRewards::RewardValue;

struct RewardKind {
    std::string_view name;
    GameRewardType type;
};
constexpr RewardKind Kinds[] = {{"gold", GameRewardType::Gold},
                                {"petpoint", GameRewardType::PetPoint},
                                {"item", GameRewardType::Item},
                                {"gift", GameRewardType::Gift},
                                {"star", GameRewardType::Star}};

// In any letter case; null where there is no such kind.
const RewardKind* FindKind(std::string_view name) {
    const auto isSame = [](char letter, char lower) {
        return std::tolower(static_cast<unsigned char>(letter)) == lower;
    };
    const auto kind =
        std::ranges::find_if(Kinds, [&](const RewardKind& one) { return std::ranges::equal(name, one.name, isSame); });
    return kind == std::end(Kinds) ? nullptr : kind;
}

// Most times are hours. The free colour bomb is given for minutes, and free hearts are, from ten on.
engine::TimeSpan ReadTime(std::string_view text, PurchasedItem item, RewardTexts texts) {
    constexpr int FewestMinutes = 10, Longest = 100'000;
    const int time = std::clamp(ReadInt(text), 0, Longest);
    const bool isMinutes =
        item == PurchasedItem::ItemPreGame_AddEatColor ||
        (item == PurchasedItem::Item_InfiniteHeart && (texts == RewardTexts::OfEvents || time >= FewestMinutes));
    return isMinutes ? engine::TimeSpan::FromMinutes(time) : engine::TimeSpan::FromHours(time);
}

// "5", "5-2" or "5-2-24": the item, how many, and for how long.
RewardValue ReadItem(std::string_view text, RewardTexts texts) {
    const std::vector<std::string_view> parts = Split(text, "-", Pieces::All);
    RewardValue reward{.Type = GameRewardType::Item};
    reward.ItemId = static_cast<PurchasedItem>(ReadInt(parts[0]));
    if (parts.size() == 2 || parts.size() == 3) reward.Value = ReadInt(parts[1]);
    if (parts.size() == 3) reward.TimeLimit = ReadTime(parts[2], reward.ItemId, texts);
    return reward;
}

// Pet points and eggs need the back end. Coins stand for them without it.
RewardValue ForOfflineMode(const RewardValue& reward) {
    if (reward.Type == GameRewardType::PetPoint)
        return {.Type = GameRewardType::Gold, .Value = CapsConfig::OfflineModePetpointToGold(reward.Value)};
    if (reward.Type == GameRewardType::Item && reward.ItemId == PurchasedItem::Item_Egg)
        return {.Type = GameRewardType::Gold, .Value = 2 * reward.Value, .ItemId = PurchasedItem::None};
    return reward;
}

// Events give coins and items alone.
bool IsKnownIn(RewardTexts texts, GameRewardType type) {
    return texts == RewardTexts::Common || type == GameRewardType::Gold || type == GameRewardType::Item;
}

// An item without a count, or with a number that no item has.
bool IsNothing(const RewardValue& reward) {
    return reward.Type == GameRewardType::Item && (reward.Value == 0 || NameOf(reward.ItemId).empty());
}

// Else a slip in a table would only show in what a player doesn't get.
void TellUnpaid(std::string_view entry) {
    engine::Log::Missing("nobody gets this reward: " + std::string(entry));
}

}  // namespace

GameRewards CapsConfig::TranslateStrToRewards(std::string_view text, RewardTexts texts) {
    GameRewards rewards;
    for (std::string_view entry : Split(text, ",", Pieces::Filled)) {
        const std::vector<std::string_view> parts = Split(entry, ":", Pieces::All);
        const RewardKind* kind = FindKind(parts[0]);
        if (kind == nullptr) {
            TellUnpaid(entry);
            continue;
        }
        if (parts.size() < 2) throw engine::Error("a reward without a value: " + std::string(entry));
        RewardValue reward = kind->type == GameRewardType::Item
                                 ? ReadItem(parts[1], texts)
                                 : RewardValue{.Type = kind->type, .Value = ReadInt(parts[1])};
        if (GameEnviroment::Instance().OffLineMode) reward = ForOfflineMode(reward);
        const bool isKnown = IsKnownIn(texts, reward.Type);
        if (!isKnown || IsNothing(reward)) TellUnpaid(entry);
        if (isKnown) rewards.Items.push_back(reward);
    }
    return rewards;
}

int CapsConfig::OfflineModePetpointToGold(int points) {
    return points / 4 + (points % 4 != 0 ? 1 : 0);
}
