// What the choice of a level's file and of its number of moves asks of the rooms beside and above. Each sets its own
// answers when it starts; until then a new player outside any festival answers. Main thread only.
#pragma once

#include <functional>
#include <string>

struct LevelFacts {
    // The festival's map.
    static inline std::function<bool()> IsFestivalMode = [] { return false; };
    static inline std::function<int()> FestivalStageId = [] { return -1; };  // from 1; -1 without a festival
    // The file of a festival stage, counted from 0; throws where there is none.
    static inline std::function<std::string(int stage)> FestivalFile = [](int) { return std::string(); };

    // The riddle level that the player is at, counted over all riddles.
    static inline std::function<int()> RiddleId = [] { return 0; };

    // The player.
    static inline std::function<int()> PurchaseCount = [] { return 0; };
    static inline std::function<int()> HardLevel = [] { return 0; };  // how skilled, 0 to 3
    static inline std::function<int()> PayLevel = [] { return 0; };   // how likely to pay, 0 to 3
    static inline std::function<bool()> IsInPurchaseTest = [] { return false; };
    static inline std::function<int()> TestStepChange = [] { return 0; };  // counts in the purchase test only
};
