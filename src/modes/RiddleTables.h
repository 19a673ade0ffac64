// What the tables say of the riddles: "BoxStage", a riddle a row, and "BoxStageRule", how friends help with its first
// box, its second one, and so on.
#pragma once

#include <string>
#include <vector>

#include "leveldata/GameRewards.h"

struct RiddleData {
    int mapIndex = 0;  // the area where it stands, from 0
    int level = 0;     // its number, from 1
    int unlockStage = 0;
    std::vector<int> unlockStars;  // what each of its boxes needs
    int startBox = 0, endBox = 0;  // the second one is the number of boxes
    std::vector<GameRewards> rewards = {};
};

struct RiddleRuleData {
    std::string name;
    int id = 0, rewardId = 0, openTime = 0;
    int helpFriendCount = 0;      // so many may have helped by then, with this box and those before it
    int reduceTimePerFriend = 0;  // hours
    int minOpenTime = 0;
};

namespace RiddleTables {

// A row that can't be played is logged and left out.
std::vector<RiddleData> Riddles();
std::vector<RiddleRuleData> Rules();

}  // namespace RiddleTables
