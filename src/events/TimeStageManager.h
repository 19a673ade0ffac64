// Three stages ahead that pay when they are reached within two days. For most players they are drawn anew each weekend;
// those who are ready to pay meet designed ones at some stages. The rewards are taken one after the other, in the
// window before a level.
#pragma once

#include <vector>

#include "core/BaseManager.h"
#include "core/Stored.h"
#include "engine/base/OrderedMap.h"
#include "engine/scene/Object.h"
#include "leveldata/GameRewards.h"
#include "map/MapRoles.h"

class TimeStageManager : public Manager<TimeStageManager>, public TimeStages {
public:
    enum class TimeStageType : int { None, Random, Design };
    struct TimeStage {
        int Stage = 0;
        GameRewards Rewards;
    };
    static constexpr size_t Targets = 3;

    TimeStageManager();

    // Begins where one is due, or goes on with the one that runs.
    void StartTimeStage() override;
    // The player has come to a new stage.
    void Finished(int newStage) override;
    bool IsTimeStage(int stage) const override;
    void ShowInfo(int stage) override;

    // The event runs, or what was reached in time waits to be taken.
    bool Active() const { return m_active && (IsRunning() || CanCollect()); }
    engine::DateTime EndTime() const { return m_endTime; }
    const std::vector<TimeStage>& TargetStages() const { return m_targets; }
    // The next one to be reached; 3 when all are, -1 without an event.
    int CurrentIndex() const { return m_currentIndex; }
    // The last one that was reached, and the last one whose reward was taken; -1 for none.
    int FinishedStageIndex() const { return m_finishedIndex; }
    int RewardIndex() const { return m_rewardIndex; }
    // In this run: the last target was reached; a new event has yet to be shown.
    bool StageClear = false, FirstActivite = false;

    bool CanCollect() const;
    // Takes the next reward, which flies from the slots. False where there is none.
    bool CollectRewards(const std::vector<engine::Object>& slots, engine::Call landed);
    // The event is over for this run.
    void CloseTimeStage() { m_active = false; }

private:
    using Row = std::vector<TimeStage>;

    void ReadTable();
    bool IsRunning() const;
    // What the event's targets pay; null where the table has it no more.
    const Row* StoredRow() const;
    void ForgetRunOut();
    void Begin(int newest);
    bool BeginDesigned(int newest);
    bool BeginRandom(int newest);
    void Restore();
    void SkipPassed(int newest);

    engine::OrderedMap<int, Row> m_timeStageMap;  // by the stage where they begin
    Row m_targets = Row(Targets);                 // of stage 0 without an event
    bool m_active = false;
    Stored<TimeStageType> m_stageType{"TimeStageType"};
    Stored<engine::DateTime> m_endTime{"TimeStageEndTime"};  // the first of all times without an event
    Stored<int> m_trigger{"TimeStageTrigger"};               // the row of a designed one
    Stored<std::vector<int>> m_targetStages{"TimeStages"};   // of a random one
    Stored<int> m_currentIndex{"TimeStageCurrentIndex", -1};
    Stored<int> m_finishedIndex{"TimeStageFinishedIndex", -1};
    Stored<int> m_rewardIndex{"TimeStageRewardIndex", -1};
};
