#include "modes/RiddleTables.h"

#include <algorithm>

#include "engine/base/Errors.h"
#include "leveldata/CapsConfig.h"
#include "leveldata/ConfigTable.h"
#include "profile/LocalUser.h"

namespace {

constexpr size_t FewestBoxes = 3, MostBoxes = 4;  // as its window has places for them
constexpr size_t MostRewards = 8, MostInBox = 3;

RiddleData ReadRiddle(const TableRow& row) {
    constexpr std::string_view Area = "Map";
    if (!row.Text(0).starts_with(Area)) throw engine::Error(row.Text(0) + " is no area");
    RiddleData riddle{.mapIndex = ReadInt(row.Text(0).substr(Area.size())) - 1,
                      .level = row.Int(1),
                      .unlockStage = row.Int(2),
                      .unlockStars = row.Ints(3),
                      .startBox = row.Int(4),
                      .endBox = row.Int(5)};
    for (const std::string_view rewards : Split(row.Text(6), "|", Pieces::All))
        riddle.rewards.push_back(CapsConfig::TranslateStrToRewards(std::string(rewards)));
    return riddle;
}

void Check(const RiddleData& riddle) {
    const size_t boxes = riddle.rewards.size();
    size_t rewards = 0;
    for (const GameRewards& box : riddle.rewards) {
        rewards += box.Items.size();
        if (box.Items.empty() || box.Items.size() > MostInBox) throw engine::Error("a box holds one to three rewards");
    }
    if (riddle.level < 1 || riddle.level > LocalUser::RiddleLevels) throw engine::Error("no riddle has this number");
    if (boxes < FewestBoxes || boxes > MostBoxes || riddle.unlockStars.size() != boxes ||
        riddle.endBox != static_cast<int>(boxes))
        throw engine::Error("a riddle has three or four boxes, with rewards and stars for each");
    if (rewards > MostRewards) throw engine::Error("the riddle's boxes hold too much");
}

}  // namespace

std::vector<RiddleData> RiddleTables::Riddles() {
    std::vector<RiddleData> riddles;
    ConfigTable("BoxStage").Each([&](const TableRow& row) {
        RiddleData riddle = ReadRiddle(row);
        Check(riddle);
        if (std::ranges::find(riddles, riddle.level, &RiddleData::level) != riddles.end())
            throw engine::Error("this riddle is there already");
        riddles.push_back(std::move(riddle));
    });
    return riddles;
}

std::vector<RiddleRuleData> RiddleTables::Rules() {
    std::vector<RiddleRuleData> rules;
    ConfigTable("BoxStageRule").Each([&](const TableRow& row) {
        rules.push_back({.name = row.Words(0),
                         .id = row.Int(1),
                         .rewardId = row.Int(2),
                         .openTime = row.Int(3),
                         .helpFriendCount = row.Int(4),
                         .reduceTimePerFriend = row.Int(5),
                         .minOpenTime = row.Int(6)});
    });
    return rules;
}
