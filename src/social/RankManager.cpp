/*
 * Brings the ranking of the player's room into ChallengeRun and answers whoever waits for it. A
 * load runs from InitChallengeData, through AutoJoinRoom where the player has no room, to Load,
 * TakeRanking and End; a closed room leads through ChangeRoom back to Load. m_loadingState decides
 * what may start: callers during a load only join m_waiting, and End empties that list. Without a
 * log-in, a list from a config file goes to the same place, and m_isLocalRanking tells which of
 * the two lies there.
 */
#include "social/RankManager.h"

#include <algorithm>

#include "cloud/CloudLog.h"
#include "cloud/CloudLoginManager.h"
#include "core/GlobalVars.h"
#include "core/Timer.h"
#include "core/TypeExtend.h"
#include "leveldata/CapsConfig.h"
#include "map/MapRoles.h"
#include "profile/LocalUser.h"
#include "rewards/PetManager.h"
#include "social/Player.h"

RankManager::RankManager() {
    Take();
    ChallengeRun::Current() = {};
    // The next log-in may be another player's.
    if (CloudLoginManager::Instance != nullptr)
        CloudLoginManager::Instance->OnLoginStateChange.Add(Tied([this](KiiLoginState state) {
            if (state == KiiLoginState::UnLogin) ClearCache();
            if (state == KiiLoginState::LoginSuccess && m_isLocalRanking) ClearLocalRanking();
        }));
}

// Both halves are needed: ClearCache changes only the state, so m_freshness may still last after
// it.
bool RankManager::IsCachedDataAvailable() const {
    return m_loadingState == LoadingState::Succeed && m_freshness.Lasts();
}

void RankManager::InitChallengeData(const engine::Call& onSuccess, const engine::Call& onError) {
    m_waiting.push_back({onSuccess, onError});
    if (IsLoadingRank()) return;
    m_loadingState = LoadingState::Loading;
    m_closedRooms = 0;
    if (Player() == nullptr || Player()->ChallengeRoomId != 0) return Load();
    ChallengeResults::Instance->AutoJoinRoom(Tied([this] { Load(); }), Tied([this] { End(LoadingState::Failed); }));
}

void RankManager::ClearCache() {
    // A running load keeps its state. Otherwise InitChallengeData could start a second load beside
    // it, before End has answered those who wait.
    if (!IsLoadingRank()) m_loadingState = LoadingState::Idle;
}

void RankManager::KeepFresh(const engine::Call& onChange) {
    const auto isShown = [this] { return m_loadingState == LoadingState::Succeed && !m_isLocalRanking; };
    // The state stays Succeed while the answer is awaited, so the old list can still be read. The
    // pause begins with the request, not with the answer; without it each frame would ask again,
    // also after a request that failed.
    if (!isShown() || m_freshness.Lasts() || m_refreshPause.Lasts()) return;
    m_refreshPause = Freshness::Begin();
    const auto take = [=, this](const ChallengeResults::Ranking& ranking) {
        if (!isShown()) return;  // a run has begun, or another load
        // onChange stands for both ends, since TakeRanking may find the room closed and end in a
        // failed ChangeRoom. The list has been replaced by then, too.
        m_waiting.push_back({onChange, onChange});
        TakeRanking(ranking);
    };
    ChallengeResults::Instance->GetChallengeList(Tied(take), {});
}

void RankManager::Load() {
    ChallengeRun& run = ChallengeRun::Current();
    // The old ranking goes before the request, so one that fails leaves an empty list, with -1 as
    // count and rank.
    run.m_rankList.clear();
    run.CurrChallengeUserCount = run.MyRank = -1;
    m_isLocalRanking = false;
    ChallengeResults::Instance->GetChallengeList(
        Tied([this](const ChallengeResults::Ranking& ranking) { TakeRanking(ranking); }),
        Tied([this] { End(LoadingState::Failed); }));
}

void RankManager::TakeRanking(const ChallengeResults::Ranking& ranking) {
    ChallengeRun& run = ChallengeRun::Current();
    run.CurrChallengeUserCount = ranking.UserCount;
    run.MyRank = ranking.Rank;
    run.m_rankList = ranking.Entries;
    // With zero here, Update writes the player's present name and head into the new list at its
    // next step, not up to a second later.
    m_lastUpdateTime = 0;
    const int own = Player()->ChallengeRoomId;
    const auto isOpen = [own](const CloudRoom& room) { return room.RoomId == own && room.State == 1; };
    // Whose reward waits has his place in the old room.
    if (std::ranges::none_of(ranking.Rooms, isOpen) && !ChallengeOffer::Current().CanGetChallengeReward())
        return ChangeRoom(ranking.Rooms);
    // Freshness begins before End, as the functions that End runs may ask IsCachedDataAvailable.
    m_freshness = Freshness::Begin();
    End(LoadingState::Succeed);
    ChallengeResults::Instance->GetChallengeLevelScoreRankList(1, 0, true);
}

void RankManager::ChangeRoom(const ChallengeResults::RoomList& rooms) {
    constexpr int MostClosedRooms = 3;
    CloudLog::Log("Found my room closed room = " + std::to_string(Player()->ChallengeRoomId));
    const CloudRoom* const room = ChallengeResults::EmptiestRoom(rooms, false);
    // The count starts at 0 in InitChallengeData and outlasts Load, which bounds the circle of
    // Load, TakeRanking and ChangeRoom: the first and the second closed room are left for another,
    // the third ends the load as failed.
    if (room == nullptr || ++m_closedRooms >= MostClosedRooms) return End(LoadingState::Failed);
    ChallengeResults::Instance->ChangeChallengeRoom(room->RoomId, Tied([this] { Load(); }),
                                                    Tied([this] { End(LoadingState::Failed); }));
}

void RankManager::End(LoadingState state) {
    // The state is set first, so that the functions see the result. The list is taken out of
    // m_waiting before they run: one that calls InitChallengeData again adds to the new, empty
    // list, not to the one that this loop walks through.
    m_loadingState = state;
    for (const Waiting& one : std::exchange(m_waiting, {}))
        engine::Guard("ranking of the challenge", state == LoadingState::Succeed ? one.OnSuccess : one.OnError);
}

void RankManager::Update() {
    const double now = Timer::GetSysTimeSinceStartUp();
    std::vector<CloudChallenge>& list = ChallengeRun::Current().m_rankList;
    const CloudGameUser* const player = Player();
    if (now - m_lastUpdateTime <= 1 || list.empty() || player == nullptr) return;
    m_lastUpdateTime = now;
    const auto own = std::ranges::find(list, player->UserId(), &CloudChallenge::UserId);
    if (own == list.end()) return;
    own->HeadUrl = player->HeadUrl;
    own->ChallengeName = player->DisplayName();
}

void RankManager::QuitChallenge(bool submitData) {
    const ChallengeRun& run = ChallengeRun::Current();
    // The result is handed over before EndRun sets score and progress to 0.
    if (submitData) ChallengeResults::Instance->UploadChallengeData(run.CurrChallengeScore, run.CurrChallengeProgress);
    EndRun();
}

void RankManager::EndRun() {
    ChallengeRun& run = ChallengeRun::Current();
    run.CurrChallengeScore = run.CurrChallengeProgress = 0;
    if (PetManager::Instance != nullptr) PetManager::Instance->Power.UnLoadPetsForGame();
}

void RankManager::InitChallengeLocalData(const engine::Call& onSuccess) {
    if (Player() != nullptr) return InitChallengeData(onSuccess);
    if (m_localChallengeUserData.empty()) LoadLocalUsers();
    ChallengeRun::Current().CurrChallengeUserCount = static_cast<int>(m_localChallengeUserData.size());
    // The rank comes before the list, because ListLocalUsers chooses its rows by MyRank.
    RankLocalResult();
    ListLocalUsers();
    m_isLocalRanking = true;
    m_freshness = Freshness::Begin();
    m_loadingState = LoadingState::Succeed;
    onSuccess();
}

void RankManager::LoadLocalUsers() {
    CapsConfig::LoadConfigFile("LocalChallengeUser", [this](const std::vector<std::string>& fields) {
        if (fields.size() < 4) throw engine::Error("a field is missing");
        constexpr int MostLevels = 100;
        const int points = TypeExtend::ToInt(fields[1]), level = TypeExtend::ToInt(fields[2]);
        // Points must stay below LevelUnit, so that a higher level outranks any points: level 3
        // with 0 points gives 3 * LevelUnit, while level 2 reaches 3 * LevelUnit - 1 at most.
        if (points < 0 || points >= CloudChallenge::LevelUnit || level < 0 || level > MostLevels)
            throw engine::Error("no result of a run: " + fields[1] + " in level " + fields[2]);
        m_localChallengeUserData.push_back({.ChallengeScore = points + level * CloudChallenge::LevelUnit,
                                            .ChallengeLevel = level,
                                            .ChallengeName = fields[0],
                                            .HeadUrl = fields[3]});
    });
    std::ranges::stable_sort(m_localChallengeUserData, std::greater(), &CloudChallenge::ChallengeScore);
}

// Who has no result of today keeps the rank that he had.
void RankManager::RankLocalResult() {
    if (m_localDay.Get() != TypeExtend::ToChallengeDay(GlobalVars::ServerTime())) m_localScore = m_localLevel = 0;
    if (m_localScore == 0 && m_localLevel == 0) return;
    const int own = m_localScore + m_localLevel * CloudChallenge::LevelUnit;
    // Only better results count, so a tie goes to the player: with two ahead of him and one equal,
    // he is third.
    const auto ahead = std::ranges::count_if(m_localChallengeUserData,
                                             [own](const CloudChallenge& one) { return one.ChallengeScore > own; });
    ChallengeRun::Current().MyRank = static_cast<int>(ahead) + 1;
}

// The best twenty; for a player behind them the best ten, and those around him.
void RankManager::ListLocalUsers() const {
    constexpr int Rows = 20, Best = 10, Before = 5, After = 4;
    ChallengeRun& run = ChallengeRun::Current();
    run.m_rankList.clear();
    const auto add = [&](int first, int count) {
        const int end = std::min(first + count, static_cast<int>(m_localChallengeUserData.size()));
        for (int i = first; i < end; ++i) run.m_rankList.push_back(m_localChallengeUserData[static_cast<size_t>(i)]);
    };
    // With MyRank 25, place is 24: indices 0 to 9 are the best ten, 19 to 23 stand just before
    // him, then comes his own row, then 24 to 27, which makes twenty rows again. From rank 21 on,
    // the part before him starts at index 15 or later, so it can't overlap the best ten. Near the
    // end of the list, add stops early and there are fewer rows.
    if (run.MyRank <= Rows) return add(0, Rows);
    const int place = run.MyRank - 1;
    add(0, Best);
    add(place - Before, Before);
    run.m_rankList.push_back({.ChallengeScore = m_localScore + m_localLevel * CloudChallenge::LevelUnit,
                              .ChallengeLevel = m_localLevel,
                              .ChallengeName = LocalUser::Current.DisplayName,
                              .HeadUrl = LocalUser::Current.LocalHead});
    add(place, After);
}

void RankManager::ClearLocalRanking() {
    ChallengeRun& run = ChallengeRun::Current();
    run.m_rankList.clear();
    run.CurrChallengeUserCount = run.MyRank = 0;
    m_isLocalRanking = false;
    ClearCache();
}

void RankManager::QuitLocalChallenge() {
    const ChallengeRun& run = ChallengeRun::Current();
    // Both numbers are stored before EndRun clears them; the day lets RankLocalResult drop them
    // once another one has begun.
    m_localScore = run.CurrChallengeScore;
    m_localLevel = run.CurrChallengeProgress;
    m_localDay = TypeExtend::ToChallengeDay(GlobalVars::ServerTime());
    EndRun();
}
