// The daily challenge as all others ask for it: the levels that a day draws, what a place in the room pays, the day's
// tickets, and whether the player has played. The players he meets there come from the back end; without one there is
// no challenge. A run through it is led by ChallengeCourse.
#pragma once

#include <array>
#include <limits>
#include <string>
#include <vector>

#include "core/LogOut.h"
#include "core/Stored.h"
#include "engine/base/DateTime.h"
#include "map/MapRoles.h"
#include "profile/LocalUser.h"

class MyRandom;

class ChallengeManager : public ChallengeOffer, public engine::Living {
public:
    static constexpr int Levels = LocalUser::ChallengeStages;  // of a run

    static inline ChallengeManager* Instance = nullptr;
    ChallengeManager();
    ~ChallengeManager() override { Instance = nullptr; }

    // The stage whose level comes next: with `isStart` the first of a run, else the one after those that it has passed.
    // 0 where none is listed. Everybody draws the same on one day.
    int GetChallengStage(bool isStart);
    int GetChallengStage(engine::DateTime day, bool isStart);
    // For developers: what five draws give on that day, from where the run stands.
    std::string GetChallengeStageStr(engine::DateTime day);

    // Places are paid in bands. The last place of each:
    static constexpr std::array LastRanks{1, 2, 3, 4, 5, 10, 20, 50, 100, 200, std::numeric_limits<int>::max()};
    // What a place brings, and the next better ones: those up to `NextRank`, which is 0 for the best.
    struct Band {
        Reward Now, Next;
        int NextRank = 0;
    };
    static Band GetBand(int userCount, int rank);

    // Until the day ends for all players.
    static engine::TimeSpan TimeLeft();

    // By level of the run: 1 where it has paid today.
    StoredList CanGetChallengeRewardLevelToday{LogOut::KeepsForAccount("CanGetChallengeRewardLevelToday"), Levels};
    // A lost level was played again for a video.
    Stored<bool> UsedEndVideo{LogOut::KeepsForAccount("UsedEndVideo")};

    // ChallengeOffer.
    bool Exists() const override;
    bool HasChallengeBeforeNow() const override;
    bool HasChallengeToday() const override;
    bool CanGetChallengeReward() const override;
    Reward GetChallengeReward(int userCount, int rank) const override { return GetBand(userCount, rank).Now; }
    bool Invite() override;
    bool HasOpenChallenge() const override;
    void SetHasOpenChallenge() override { m_hasOpenChallenge = 1; }
    void RefreshDay() override;
    void RefreshTickets() override;

private:
    static std::vector<int> Candidates(size_t step);
    int GetChallengeStage(MyRandom& stream);
    void PutTicketsAside();

    std::vector<int> m_challengeStageCache;  // drawn for this run
    Stored<int> m_hasOpenChallenge{"HasOpenChallenge"};
    Stored<engine::DateTime> m_day{LogOut::KeepsForAccount("ChallengeTicketDate")};  // that the tickets are of
    // Tickets that wait for their account, while others play here; none where there are no such.
    static constexpr int None = -1;
    Stored<int> m_ticketsAside{LogOut::KeepsForAccount("ChallengeTicketsAside"), None};
};
