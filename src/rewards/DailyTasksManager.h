// The small tasks of a day. Whoever does what a task asks for reports it:
//
//     DailyTasksManager::CheckTask(DailyTask::SpinWheel2Times);
//
// A finished task brings energy, and energy opens three boxes, one after the other. A new day begins with the next
// start of the game and its log-in, or when the player comes back to it. What is in boxes that were earned and not
// opened by then comes on the map.
#pragma once

#include <deque>
#include <string>

#include "core/BaseManager.h"
#include "core/LogOut.h"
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
    static constexpr int TaskScore = 10;  // the energy of a finished task

    DailyTasksManager();

    // Where another day has begun, all tasks begin anew.
    static void BeginDay();

    // One step of a task is done. Nothing happens before the tasks are open, nor without a manager.
    static void CheckTask(DailyTask task) { Count(task, 1); }
    static void CheckTask9(int spentCoins) { Count(DailyTask::Spend50Coins, spentCoins); }

    // The player can do it, in this build and by now.
    static bool IsOffered(DailyTask task);
    // The player has tasks.
    bool Active() const;
    // A box is still to be earned today.
    bool CheckCollectAble() const { return currentEnergy < Threshold(BoxCount - 1); }
    // Once a day, while a box is to be earned, the window comes up by itself.
    bool IsShowingDue() const { return !shownDailyTasksToday && CheckCollectAble(); }
    void NoteShown() { shownDailyTasksToday = true; }

    // Looks for a box to be taken; RewardIndex names it.
    bool EnergyEnough();
    int RewardIndex = -1;  // the box, or the last one that was taken

    int GetCurrentEnergy() const { return currentEnergy; }
    // Until the end of this run.
    void AddEnergy(int energy) { currentEnergy.Assume(currentEnergy + energy); }
    // The energy that earns the box.
    static int Threshold(int box);
    bool GetFinished(int task) const { return m_tasks[task].isFinished; }
    bool GetRewardCollected(int box) const { return m_boxes[box]; }
    // What it asks for, in the player's language.
    static std::string GetTaskLabel(int task);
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
    // Answers whether a day has begun.
    bool RefreshEveryDay();
    void GiveUnopened();
    GameRewards Open(int box);

    Stored<engine::DateTime> m_day{LogOut::KeepsForPlayer("DailyTaskTimeNow")};  // of these tasks
    Stored<bool> shownDailyTasksToday{LogOut::KeepsForPlayer("shownDailyTasksToday")};
    Stored<int> currentEnergy{LogOut::GoesWithPlayer("Current_Energy")};
    std::deque<Task> m_tasks;
    std::deque<Stored<bool>> m_boxes;  // taken today
};
