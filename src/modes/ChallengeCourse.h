// Leads the player through a run of the daily challenge: up to five levels in a row, whose points add up. A level is
// booked in one step, and stored, before any window tells of it; windows ask here what it has brought, and lead on.
//
//     if (course.Prepare()) { …take the ticket…; course.Begin(); }
//     course.Next();
//     course.End(ChallengeCourse::WayBack::Lobby);
#pragma once

#include "core/LogOut.h"
#include "core/Stored.h"
#include "engine/base/Life.h"
#include "leveldata/GameRewards.h"
#include "play/LevelResult.h"

class ChallengeCourse : public engine::Living {
public:
    static inline ChallengeCourse* Instance = nullptr;
    ChallengeCourse();
    ~ChallengeCourse() { Instance = nullptr; }

    // What the last level has brought.
    struct Outcome {
        bool IsWon = false;
        int Level = 0;  // of the run, from 1
        // The run's points before the level and after it, and what a pet has added then.
        int ScoreBefore = 0, Score = 0, Bonus = 0, BonusPercent = 0;
        GameRewards Rewards{};  // none where the level had paid today
    };
    const Outcome& Last() const { return m_last; }

    Stored<int> JoinChallengeTimes{"JoinChallengeTimes"};  // runs begun so far, counted while the game reports

    // Chooses the first level and loads it. False where there is none that can be played.
    bool Prepare();
    // What was paid for a run is kept until its first level begins. Where that never happens, as when the game ends
    // before, it comes back as a ticket.
    void KeepEntry() { ++m_entries; }
    void UseEntry();
    void ReturnEntries();
    // The run begins with it, behind the loading cover, which hides what the action ends.
    void Begin(engine::Call covered);
    void BookWin(const LevelResult& result);
    void BookLoss();
    // Begins the lost level anew, in its place in the run.
    void PlayAgain();
    // On to the next level, after a won one.
    void Next();

    // Where the player comes out.
    enum class WayBack { Lobby, Map };
    // The run is over, and its result goes to the back end.
    void End(WayBack way);

private:
    // What has been won so far, for the next start and for those who show the run.
    void SetProgress(int levels, int score);
    void KeepResult(int score) const;
    void AddBonus();
    GameRewards RewardsOf(int level) const;
    void CountStart();

    Outcome m_last;
    // What the run has won so far. A win that the next start of the game books is added to it.
    Stored<int> m_levels{"ChallengeRunLevels"}, m_score{"ChallengeRunScore"};
    // For which it counts, as its last level began. Before a log-in, nobody knows it otherwise.
    Stored<std::string> m_day{"ChallengeRunDay"};
    Stored<int> m_entries{LogOut::Keeps("ChallengeEntries")};
    Stored<int> m_joinedDays{"JoinChallengeDays"};
};
