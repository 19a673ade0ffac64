#include "social/RankManager.h"

#include <algorithm>

#include "cloud/CloudLog.h"
#include "cloud/CloudLoginManager.h"
#include "core/Timer.h"
#include "rewards/PetManager.h"
#include "social/Player.h"

RankManager::RankManager() {
    Take();
    ChallengeRun::Current() = {};
    // The next log-in may be another player's.
    if (CloudLoginManager::Instance != nullptr)
        CloudLoginManager::Instance->OnLoginStateChange.Add(Tied([this](KiiLoginState state) {
            if (state == KiiLoginState::UnLogin) ClearCache();
        }));
}

bool RankManager::IsCachedDataAvailable() const {
    constexpr double Freshness = 60;
    return m_lastRequestTime != 0 && CurLoadingState == LoadingState::Succeed &&
           Timer::GetSysTimeSinceStartUp() - m_lastRequestTime < Freshness;
}

void RankManager::InitChallengeData(const engine::Call& onSuccess, const engine::Call& onError) {
    m_waiting.push_back({onSuccess, onError});
    if (m_isLoadingRank) return;
    m_closedRooms = 0;
    Load();
}

void RankManager::Load() {
    ChallengeRun& run = ChallengeRun::Current();
    run.m_rankList.clear();
    run.CurrChallengeUserCount = run.MyRank = -1;
    m_isLoadingRank = true;
    CurLoadingState = LoadingState::Loading;
    ChallengeResults::Instance->GetChallengeList(
        Tied([this](const ChallengeResults::Ranking& ranking) { TakeRanking(ranking); }),
        Tied([this] { End(LoadingState::Failed); }));
}

void RankManager::TakeRanking(const ChallengeResults::Ranking& ranking) {
    ChallengeRun& run = ChallengeRun::Current();
    run.CurrChallengeUserCount = ranking.UserCount;
    run.MyRank = ranking.Rank;
    run.m_rankList = ranking.Entries;
    m_lastUpdateTime = 0;
    const int own = Player()->ChallengeRoomId;
    const auto isOpen = [own](const CloudRoom& room) { return room.RoomId == own && room.State == 1; };
    if (std::ranges::none_of(ranking.Rooms, isOpen)) return ChangeRoom(ranking.Rooms);
    m_lastRequestTime = Timer::GetSysTimeSinceStartUp();
    End(LoadingState::Succeed);
    ChallengeResults::Instance->GetChallengeLevelScoreRankList(1, 0, true);
}

void RankManager::ChangeRoom(const ChallengeResults::RoomList& rooms) {
    constexpr int MostClosedRooms = 3;
    CloudLog::Log("Found my room closed room = " + std::to_string(Player()->ChallengeRoomId));
    const CloudRoom* const room = ChallengeResults::EmptiestRoom(rooms, false);
    if (room == nullptr || ++m_closedRooms >= MostClosedRooms) return End(LoadingState::Failed);
    ChallengeResults::Instance->ChangeChallengeRoom(room->RoomId, Tied([this] { Load(); }),
                                                    Tied([this] { End(LoadingState::Failed); }));
}

void RankManager::End(LoadingState state) {
    m_isLoadingRank = false;
    CurLoadingState = state;
    for (const Waiting& one : std::exchange(m_waiting, {}))
        if (const engine::Call& call = state == LoadingState::Succeed ? one.OnSuccess : one.OnError)
            engine::Guard("ranking of the challenge", [&] { call(); });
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
    ChallengeRun& run = ChallengeRun::Current();
    if (submitData) ChallengeResults::Instance->UploadChallengeData(run.CurrChallengeScore, run.CurrChallengeProgress);
    run.CurrChallengeScore = run.CurrChallengeProgress = 0;
    if (PetManager::Instance != nullptr) PetManager::Instance->UnLoadPetsForGame();
}
