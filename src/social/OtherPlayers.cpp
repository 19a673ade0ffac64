/*
 * Fetches other players' records and keeps them by user id for as long as their Freshness lasts.
 * Fetch gets the basic record; LoadWhole adds the public data and passes news on to the friend
 * list. A failure reaches the caller as nullptr.
 */
#include "social/OtherPlayers.h"

#include <numeric>

#include "cloud/CloudLog.h"
#include "cloud/CloudStore.h"
#include "social/FriendList.h"

OtherPlayers::OtherPlayers() {
    Instance = this;
}
OtherPlayers::~OtherPlayers() {
    Instance = nullptr;
}

// A whole record also serves a request for a basic one, but not the other way round. One that is
// too old counts as unknown, though it stays in the map.
OtherPlayers::Player OtherPlayers::Known(const std::string& userId, bool whole) const {
    const auto found = m_otherUserMap.find(userId);
    if (found == m_otherUserMap.end()) return nullptr;
    const Seen& seen = found->second;
    return seen.Fresh.Lasts() && (seen.IsWhole || !whole) ? seen.Record : nullptr;
}

void OtherPlayers::GetOtherUserInfo(const std::string& userId, bool whole, const Found& found) {
    if (const Player known = Known(userId, whole)) return found(known);
    const auto player = std::make_shared<CloudGameUser>();
    player->SetUserId(userId);
    if (!whole) return Fetch(player, found);
    // Fetch has already stored the basic record, so it stays known even if the second step fails.
    Fetch(player, Tied([this, found](const Player& fetched) {
              if (fetched == nullptr) return found(nullptr);
              LoadWhole(fetched, found);
          }));
}

void OtherPlayers::GetOtherUserInfo(int numberId, const Found& found) {
    // The map is ordered by user id, so a number needs a walk through it; Known then checks the
    // age.
    for (const auto& [id, seen] : m_otherUserMap)
        if (seen.Record->NumberId() == numberId && Known(id, false) != nullptr) return found(seen.Record);
    const auto player = std::make_shared<CloudGameUser>();
    player->SetNumberId(numberId);
    Fetch(player, found);
}

void OtherPlayers::Fetch(const Player& player, const Found& found) {
    player->Refresh(Tied([this, player, found](CloudUser*, const CloudRequestState& state) {
        if (!state.ResponseSuccess) return found(nullptr);
        // The key is read after the refresh, since a player sought by number has no user id before
        // it.
        m_otherUserMap[player->UserId()] = {player, Freshness::Begin()};
        found(player);
    }));
}

void OtherPlayers::LoadWhole(const Player& player, const Found& found) {
    CloudStore::RefreshPublicData(player, Tied([this, player, found] {
                                      m_otherUserMap[player->UserId()] = {player, Freshness::Begin(), /*IsWhole=*/true};
                                      RefreshFriend(*player);
                                      found(player);
                                  }),
                                  Tied([found] { found(nullptr); }));
}

// Does nothing for somebody who isn't a friend. The record changes at once and Changed() follows
// without waiting for the save, whose answer is only logged.
void OtherPlayers::RefreshFriend(CloudGameUser& player) {
    const FriendList::Friend record = FriendList::GetFriend(player.UserId());
    if (record == nullptr) return;
    const std::vector<int>& stars = player.Stars.Get();
    record->AvailabeStage = player.AvailabeStage;
    record->FinishedStage = player.FinishedStageCount;
    record->Stars = stars;
    // Stars of 3, 2 and 3 make a total of 8.
    record->TotalStars = std::accumulate(stars.begin(), stars.end(), 0);
    record->Scores = player.Scores.Get();
    record->HeadUrl = player.HeadUrl;
    record->DisplayName = player.DisplayName();
    record->LastLoginTime = player.LoginTime();
    record->Save(engine::Free([name = player.DisplayName()](CloudObject* saved, const CloudRequestState&) {
        if (saved != nullptr) CloudLog::Log("[kiicloud] friend " + name + " sync to new!");
    }));
    FriendList::Instance->Changed();
}
