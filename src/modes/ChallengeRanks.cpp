/*
 * Shows the ranking as a scrolling list, with a second copy of the player's own row that stays in
 * view. DisplayList fills the rows, has ShowOwn remember the player's row, and ends with Update,
 * which holds the copy between two markers. The copy follows only through Update, so that must run
 * again whenever the list moves.
 */
#include "modes/ChallengeRanks.h"

#include <algorithm>

#include "cloud/HeadPictures.h"
#include "engine/scene/Sprite.h"
#include "modes/ChallengeManager.h"
#include "play/ChallengeRun.h"
#include "profile/LocalUser.h"
#include "ui/ScrollingList.h"
#include "ui/UIWindow.h"

ChallengeRanks::ChallengeRanks(const UIWindow& window)
    : m_rows(ListRows::Of(window.mUIObject.Find("RankItem1"))),
      m_myRankItem(window.mUIObject.Find("RankItemMySelf")),
      m_nobody(window.mUIObject.Find("NobodyYet")),
      m_highest(window.mUIObject.Find("Highest")),
      m_lowest(window.mUIObject.Find("Lowest")) {}

// Rows count from 0. For a rank beyond 20, the ten best are followed by the player's neighbours,
// with himself in row 15: at rank 50, rows 10 to 19 are places 45 to 54. Up to rank 20, the rows
// simply count on.
int ChallengeRanks::RankOfRow(int row, int myRank) {
    constexpr int Best = 10, MostShown = 20, OwnRow = 15;
    return row >= Best && myRank > MostShown ? row + myRank - OwnRow : row + 1;
}

void ChallengeRanks::DisplayList() {
    const ChallengeRun& run = ChallengeRun::Current();
    const std::vector<CloudChallenge>& players = run.m_rankList;
    // Cleared first, because ShowOwn sets it only when the player's row is among those filled.
    // While it is empty, Update leaves the copy alone.
    m_myRow = {};
    m_myRankItem.SetActive(false);
    m_nobody.SetActive(players.empty() && run.MyRank >= 0);
    m_rows->Show(players.size(), [this, players, myRank = run.MyRank](engine::Object row, size_t index) {
        const int rank = RankOfRow(static_cast<int>(index), myRank);
        if (rank == myRank)
            ShowOwn(row, rank, players[index]);
        else
            RefreshRankItem(row, {.Rank = rank, .Index = index}, players[index]);
    });
    // Back to the top only where the players or their order have changed; new points alone leave
    // the scroll position as it is.
    if (!std::ranges::equal(players, m_players, {}, &CloudChallenge::UserId)) ShowTop();
    Update();
}

void ChallengeRanks::ShowOwn(engine::Object row, int rank, CloudChallenge own) {
    own.ChallengeName = LocalUser::Current.GetDisplayName();
    own.HeadUrl = HeadPictures::GetUserHeadStr();
    m_myRow = row;
    m_myRankItem.SetActive(true);
    for (const engine::Object place : {m_myRow, m_myRankItem})
        RefreshRankItem(place, {.Rank = rank, .IsOwn = true}, own);
}

void ChallengeRanks::ShowTop() {
    m_players.clear();
    for (const CloudChallenge& player : ChallengeRun::Current().m_rankList) m_players.push_back(player.UserId);
    m_rows->Owner().Parent().Parent().Get<ScrollingList>()->ResetPosition();
}

void ChallengeRanks::RefreshRankItem(engine::Object row, RankRow shown, const CloudChallenge& player) {
    shown.UserId = player.UserId;
    shown.Name = player.ChallengeName;
    shown.Head = player.HeadUrl;
    shown.Points = player.Points();
    shown.Show(row);
    // The clamp keeps the name within the flags from 0 to Levels, so a level of -1 shows flag 0.
    row.Get<engine::Sprite>("LevelFlags")
        ->SetSprite("pic-wt-flag" + std::to_string(std::clamp(player.ChallengeLevel, 0, ChallengeManager::Levels)));
}

void ChallengeRanks::Update() const {
    if (!m_myRow) return;
    engine::Vector3 place = m_myRow.Position();
    place.y = std::clamp(place.y, m_lowest.Position().y, m_highest.Position().y);
    m_myRankItem.SetPosition(place);
}
