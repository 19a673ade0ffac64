// Results of the daily challenge, as the back end keeps them: the player's own, which is stored until it has arrived
// there, those of his room, and the rooms.
//
//     ChallengeResults::Instance->GetMyChallengeRankByScore(level, score, Tied([this] { ShowRank(); }));
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "core/LogOut.h"
#include "core/Stored.h"
#include "engine/base/DateTime.h"
#include "engine/base/Life.h"
#include "engine/services/JsonForward.h"
#include "play/CloudChallenge.h"

// Where players compete in the challenge.
struct CloudRoom {
    int RoomId = 0;  // 0: none
    int EmptyPosition = 0;
    int UserCount = 0;
    int ChallengeUserCount = 0;
    int Area = 0;
    int State = 0;  // 1: open; 0: nobody comes in any more
    std::string ChallengeDay;
    std::vector<CloudChallenge> Top3 = {};
    std::string Area1;
    std::string RoomName;

    // Made for an event; players leave it with their reward.
    bool IsOfActivity() const { return Area1 == "activity"; }
};

class CloudGameUser;

class ChallengeResults : public engine::Living {
public:
    static inline ChallengeResults* Instance = nullptr;
    ChallengeResults();
    ~ChallengeResults();

    using RoomList = std::vector<CloudRoom>;
    using RoomsFound = engine::Callback<void(const RoomList& rooms)>;
    struct Ranking {
        int UserCount = 0;
        int Rank = 0;  // the player's; 0 for none
        std::vector<CloudChallenge> Entries = {};
        RoomList Rooms = {};
    };
    using RankingFound = engine::Callback<void(const Ranking& ranking)>;

    // "2026_12_22", as the player's record has it; none where it can't be read.
    static std::optional<engine::DateTime> ReadDay(std::string day);
    // That of the player's last result while its reward waits: the back end books for it, too. Else today.
    static engine::DateTime DayToRank(const CloudGameUser& player);

    // The same in the form of the player's record; before a log-in, today.
    static std::string PresentDay();

    // Of the last ranking that was loaded.
    RoomList ChallengeRooms;

    // Keeps what the run has brought so far, for that day. Where the game ends before the run does, it is sent at the
    // next log-in.
    void KeepResult(int score, int level, const std::string& day = PresentDay());
    // A result still waits for the back end.
    bool HasKeptResult() const { return !m_day->empty(); }
    // The run is over: its points, without the levels, and how many levels were passed. Where the network fails, the
    // player can try again, and what was kept waits for the next log-in.
    void UploadChallengeData(int score, int level);
    // Sends what an earlier run has left, unless it has become worthless.
    void SendKeptResult();
    // A result is on its way to the back end, or the player is asked whether to try again.
    bool IsCommitingChallengeResult() const { return m_isCommiting; }
    // Nobody waits for its end any longer.
    void StopWaiting() { m_isCommiting = false; }

    // Of each pair of actions one runs in the end.

    static void QueryChallengeRooms(const RoomsFound& onSuccess, const engine::Call& onError);
    void ChangeChallengeRoom(int roomId, const engine::Call& onSuccess, const engine::Call& onError);
    // Into the open room with the most places.
    void AutoJoinRoom(const RoomList& rooms, const engine::Call& onSuccess, const engine::Call& onError);
    void AutoJoinRoom(const engine::Call& onSuccess, const engine::Call& onError);
    // Null where no room has places enough.
    static const CloudRoom* EmptiestRoom(const RoomList& rooms, bool isForActivity);

    void GetChallengeList(const RankingFound& onSuccess, const engine::Call& onError);

    // Both keep the ChallengeRun up to date, or leave it as it is where there is no answer.

    // The rank with so many levels and points. The action comes only with an answer.
    void GetMyChallengeRankByScore(int level, int score, const engine::Call& callback);
    // Who has passed so many levels, with more than `minScore`. They replace those who are listed, who go at once, or
    // join them.
    void GetChallengeLevelScoreRankList(int level, int minScore, bool clearList);

private:
    void ForgetOutdated();
    struct Result {
        int Level = 0;
        int Score = 0;
        auto operator<=>(const Result&) const = default;
    };
    // The kept one. Who has no room joins one first.
    void Send(bool asksPlayer);
    void Book(const Result& result, bool asksPlayer);
    // The result stays kept.
    void EndUnsent(bool asksPlayer);
    void SendLater();
    void AskToTryAgain();
    static void TakeBooked(int level, const engine::Json& answer);

    // The kept result, and the day for which it counts; empty for none.
    Stored<int> m_score{LogOut::KeepsForAccount("ChallengeResultScore")},
        m_level{LogOut::KeepsForAccount("ChallengeResultLevel")};
    Stored<std::string> m_day{LogOut::KeepsForAccount("ChallengeResultDay")};
    bool m_isCommiting = false;
    bool m_isToBeSent = false;  // once more, in a while
    int m_rivalLists = 0;       // begun so far; an answer for an earlier one comes too late
};
