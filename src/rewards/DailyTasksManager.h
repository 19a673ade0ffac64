// The small tasks of a day. Whoever does what a task asks for reports it:
//
//     DailyTasksManager::CheckTask(DailyTask::SpinWheel2Times);
//
// A finished task brings energy, and energy opens three boxes, one after the other. A new day begins with the next
// start of the game.
#pragma once

#include <array>
#include <string>

#include "core/BaseManager.h"
#include "core/Stored.h"
#include "leveldata/GameRewards.h"

// In the order of the list.
enum class DailyTask : int {
    ClaimDailyBonus,
    CompleteLevels2Times,
    PlayLevel15Times,
    Collect30PowerUpsInLevels,
    UsePreItem1Times,
    AskHeartsFromFriend3Times,
    PlayTournament2Times,
    PlayTreasureStage1Time,
    SpinWheel2Times,
    Spend50Coins,
    WatchVideo3Times,
    UseInGameItem1Time,
};

class DailyTasksManager : public Manager<DailyTasksManager> {
public:
    static constexpr int TaskCount = 12, BoxCount = 3;

    DailyTasksManager();

    // One step of a task is done. Nothing happens before the tasks are open, nor without a manager.
    static void CheckTask(DailyTask task) { Count(task, 1); }
    static void CheckTask9(int spentCoins) { Count(DailyTask::Spend50Coins, spentCoins); }

    // The player has tasks.
    bool Active() const;
    // A box is still to be earned today.
    bool CheckCollectAble() const { return currentEnergy < Threshold(BoxCount - 1); }
    // True once a day, while a box is to be earned: the window comes up by itself.
    bool TakeTodaysShowing();

    // Looks for a box to be taken; RewardIndex names it.
    bool EnergyEnough();
    int RewardIndex = -1;  // the box, or the last one that was taken

    int GetCurrentEnergy() const { return currentEnergy; }
    // Until the end of this run.
    void AddEnergy(int energy) { currentEnergy.Assume(currentEnergy + energy); }
    int Threshold(int box) const;
    bool GetFinished(int task) const { return m_tasks[task].isFinished; }
    bool GetRewardCollected(int box) const { return m_boxes[box]; }
    int GetScore(int task) const;
    const std::string& GetTaskLabel(int task) const { return m_tasks[task].count.Key(); }
    std::string GetTaskProgress(int task) const;  // "3 / 15"
    // Of the atlas UIActivity.
    static std::string TaskSpriteName(int task) { return "task_icon_" + std::to_string(task + 1); }

    // What the box gives to this player.
    static GameRewards RewardsOf(int box);
    // Gives what is in the box, for UINewItem to show.
    void CollectedReward(int box);

private:
    struct Task {
        explicit Task(int index);

        Stored<int> count;  // under the task's label
        Stored<bool> isFinished;
    };

    static void Count(DailyTask task, int steps);
    void AddSteps(int task, int steps);
    void RefreshEveryDay();
    template <size_t... Index>
    static std::array<Task, TaskCount> MakeTasks(std::index_sequence<Index...>) {
        return {Task(static_cast<int>(Index))...};
    }

    Stored<engine::DateTime> m_day{"DailyTaskTimeNow"};  // of the last start
    Stored<bool> shownDailyTasksToday{"shownDailyTasksToday"};
    Stored<int> currentEnergy{"Current_Energy"};
    std::array<Task, TaskCount> m_tasks = MakeTasks(std::make_index_sequence<TaskCount>());
    std::array<Stored<bool>, BoxCount> m_boxes{Stored<bool>{"Reward0Collected"}, Stored<bool>{"Reward1Collected"},
                                               Stored<bool>{"Reward2Collected"}};
};
