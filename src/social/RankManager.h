// The ranking of the player's room in the daily challenge, which ChallengeRun has, and how far its loading is. Lobby
// and windows ask it; a ranking is good for a minute.
//
//     RankManager::Instance->InitChallengeData(Tied([this] { ShowList(); }));
#pragma once

#include <vector>

#include "core/BaseManager.h"
#include "core/Freshness.h"
#include "core/Stored.h"
#include "play/ChallengeRun.h"
#include "social/ChallengeResults.h"
#include "ui/RankFacts.h"

class RankManager : public Manager<RankManager>, public RankFacts {
public:
    enum class LoadingState { Idle, Loading, Succeed, Failed };

    RankManager();

    LoadingState CurLoadingState() const { return m_loadingState; }
    bool IsLoadingRank() const { return m_loadingState == LoadingState::Loading; }
    const std::vector<CloudChallenge>& GetRankList() const { return ChallengeRun::Current().m_rankList; }
    bool IsCachedDataAvailable() const;
    bool IsCached() const override { return IsCachedDataAvailable(); }
    // The next check finds the ranking too old, and a failure is forgotten.
    void ClearCache();

    // Loads the ranking of the player's room; where he has none, or it has closed, he joins another first. One of the
    // two runs in the end. Whoever asks while it loads gets the same answer.
    void InitChallengeData(const engine::Call& onSuccess, const engine::Call& onError = {});
    // For every frame in which somebody looks at the ranking: one that has become too old is asked for anew, and stays
    // until the answer.
    void KeepFresh(const engine::Call& onChange);
    // The run is over. Its result goes to the back end, or is dropped.
    void QuitChallenge(bool submitData);

    // Without a log-in, the same against creatures of the valley, who stand in "LocalChallengeUser". The ranking lies
    // where the room's does, and a log-in clears it: nobody shall take them for people. Nothing offers this today.
    void InitChallengeLocalData(const engine::Call& onSuccess);
    // The run is over. Its result stays on the device, and counts for today.
    void QuitLocalChallenge();

    // Every fixed step.
    void Update();

private:
    void Load();
    void TakeRanking(const ChallengeResults::Ranking& ranking);
    void ChangeRoom(const ChallengeResults::RoomList& rooms);
    void End(LoadingState state);
    static void EndRun();

    void LoadLocalUsers();
    void RankLocalResult();
    void ListLocalUsers() const;
    void ClearLocalRanking();

    struct Waiting {
        engine::Call OnSuccess, OnError;
    };
    std::vector<Waiting> m_waiting;
    LoadingState m_loadingState = LoadingState::Idle;
    int m_closedRooms = 0;  // that this load has met
    Freshness m_freshness;
    Freshness m_refreshPause;  // while the old one can still be seen
    double m_lastUpdateTime = 0;

    std::vector<CloudChallenge> m_localChallengeUserData;  // the best first
    bool m_isLocalRanking = false;                         // what is listed now
    Stored<int> m_localScore{"LocalChallengeDataMyScore"};
    Stored<int> m_localLevel{"LocalChallengeDataMyLevel"};
    Stored<std::string> m_localDay{"LocalChallengeDataDate"};
};
