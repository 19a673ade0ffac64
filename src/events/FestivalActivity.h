// A festival: for some days of the year a small map of its own, whose levels cost its own energy and whose presents are
// won by finishing them in one go. Here is what both festivals share: their time, the run, its stars and presents.
//
// Each player has the festival for its full length, from the day on which he first meets it.
#pragma once

#include <string>

#include "core/GameEnviroment.h"
#include "events/FestivalEnergy.h"
#include "events/FestivalLevels.h"
#include "events/FestivalTables.h"

enum class FestivalType : int { None, Halloween, Christmas };

class FestivalActivity : public engine::Living {
public:
    // What sets the two apart before they begin.
    struct Kind {
        FestivalType type;
        const char* table;
        bool GameEnviroment::*isInBuild;
        const char* serverFlag;
        const char* pushWindow;  // its announcement
        const char* pushEvent;   // as it is reported
        const char *titleSprite, *background, *mapMusic;
    };

    // Throws where a table lacks what the festival can't be without.
    explicit FestivalActivity(const Kind& kind);

    const FestivalType type;
    const FestivalTables tables;
    FestivalEnergy energy;
    FestivalLevels levels{*this};
    std::deque<FestivalReward> rewards;  // for finished levels, in the order in which they fall due

    int LevelCount() const { return static_cast<int>(tables.stages.size()); }
    // Levels finished in the present run.
    int FinishedStageId() const { return finishedStageId; }
    // The level that was chosen, from 1; 0 after the last one.
    int currentStageId = 1;

    // Once, when the festival's manager is there: goes on with the run, or clears it where no festival is on.
    virtual void Init();
    // Finds out whether it is on for this player now.
    void RefreshActive();
    bool IsActive() const;
    // Neither time nor a present is left.
    bool HasEnded();
    // Whoever isn't there needn't be invited any more.
    bool HasNothingToWin() { return HasEnded() || IsGetAllReward(); }
    // What is left of the player's time; zero when there is none.
    engine::TimeSpan GetActivityCountDown();

    // The ribbon over its levels' windows, and what lies behind the levels.
    const char* TitleSprite() const { return m_kind.titleSprite; }
    const char* Background() const { return m_kind.background; }
    const char* MapMusic() const { return m_kind.mapMusic; }
    // The lives or the energy that losses take.
    virtual int GetActivityEnergy() const { return energy.EnergyCount(); }
    virtual void ShowFestivalMap() = 0;
    virtual void CloseFestivalMap() = 0;
    // Queues the announcement, while there is something left to win. False where there isn't.
    bool ActivityPush() const;

    // The chosen level was won with so many stars, or lost.
    void LevelWon(int stars);
    virtual void LevelFail() = 0;
    // Where it goes on after that.
    virtual int StageAfterLoss() const { return currentStageId; }
    // The run has passed its last level, and no present waits.
    virtual void AllLevelFinished() = 0;

    // The most stars that were won in a level, counted from 0.
    int GetStageStars(int stage) const { return stageStars[static_cast<size_t>(stage)]; }

    // The first present that is due; -1 for none.
    int GetRewardIndex() const { return FestivalReward::FirstDue(rewards, finishedStageId); }
    bool IsSendRewards() const { return GetRewardIndex() >= 0; }
    bool IsGetAllReward() const { return FestivalReward::AreAllTaken(rewards); }
    // Gives the one that is due.
    void SendReward();

protected:
    void SetFinishedStageId(int count) { finishedStageId = count; }
    // Something was won and not yet taken.
    virtual bool IsPresentWaiting() const { return IsSendRewards(); }
    // More stars than ever in that level.
    virtual void OnNewStars(int /*stage*/, int /*count*/) {}
    // The last one is over: the next has its first level, no stars yet, and all presents.
    virtual void BeginAnew();

    StoredList stageStars;

private:
    const Kind& m_kind;
    bool isActive = false;
    Stored<int> finishedStageId;
    Stored<engine::DateTime> userOpenDate;  // local; the first of all days while the player hasn't met it
};
