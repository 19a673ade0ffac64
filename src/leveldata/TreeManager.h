// The tree that a player waters for rewards. Nothing grows on it yet: its records stand empty.
#pragma once

#include <array>
#include <memory>
#include <set>
#include <vector>

#include "engine/base/DateTime.h"
#include "engine/base/Errors.h"
#include "engine/base/OrderedMap.h"
#include "leveldata/GameRewards.h"

class TreeManager {
public:
    enum class TreeFunctionType : int {
        TimedItem,
        ReduceHeartTime,
        PlusHeartLimit,
        PlusScore,
        PlusChallengeScore,
        WateringChance,
        ReduceRewardTime,
        TreeStage,
        PlusChallengeStep,
        PlusStep,
        PlusColorScore,
        PlusChallengePetpointReward,
        GetItem,
        PlusAddStep,
        GenerateBombAfterBombItemUsed,
        // Stands last, so its value, 15, is the number of real kinds before it. A new kind goes
        // above it.
        Max,
    };
    struct TreeFunction {
        TreeFunctionType type = TreeFunctionType::TimedItem;
        std::vector<int> param;
        GameRewards rewards;
    };
    struct WarteringItem {
        int rate = 0;
        GameRewards reward;
    };
    struct SPlushChallengeStep {
        int stage = 0;
        int step = 0;
    };

    // A class constant, so it needs no tree to exist.
    static constexpr int STATE_MAX = 30;

    // The one tree; null until it is made.
    static inline std::unique_ptr<TreeManager> Singleton;
    // Throws where there is one already.
    static TreeManager& Create() {
        // Without this check the assignment below would destroy the existing tree, and references
        // handed out earlier would dangle.
        if (Singleton) throw engine::Error("");
        Singleton = std::make_unique<TreeManager>();
        return *Singleton;
    }
    // The old tree has to go first, or Create would throw. It also works when no tree exists yet.
    // References and pointers taken from the old tree are invalid afterwards, and the fields start
    // again from their defaults.
    static void ReLoad() {
        Singleton.reset();
        Create();
    }
    void OnCreate() {}

    // Both lists are handed out by reference, not copied, so they stay valid only as long as this
    // tree, that is until the next ReLoad.
    const std::vector<TreeFunction>& TreeFunctions() const { return m_treeFunctions; }
    const std::vector<std::vector<std::vector<int>>>& TreeRewards() const { return m_treeRewards; }

    SPlushChallengeStep PlusChallengeStep;
    // These public fields have no setter: whoever changes them does so directly, and a reload puts
    // them back to zero and false.
    bool IsGenerateBombAfterBombItemUsed = false;
    int FreeWateringCount = 0;

private:
    std::vector<TreeFunction> m_treeFunctions;
    std::vector<std::vector<std::vector<int>>> m_treeRewards;
    std::set<int> m_rewardState;
    engine::OrderedMap<int, engine::DateTime> m_rewardTime;
    engine::OrderedMap<int, int> m_functionState;
    engine::OrderedMap<TreeFunctionType, int> m_functionEffect;
    std::array<int, 6> m_plusColorScore{};
    std::vector<WarteringItem> m_warteringItems;
    int m_warteringItemRateTotal = 0;
};
