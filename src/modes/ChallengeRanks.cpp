#include "modes/ChallengeRanks.h"

#include <algorithm>

#include "cloud/HeadPictures.h"
#include "cloud/SocialHeadTexture.h"
#include "engine/scene/Button.h"
#include "engine/scene/Label.h"
#include "engine/scene/Layout.h"
#include "engine/scene/Sprite.h"
#include "play/ChallengeRun.h"
#include "profile/LocalUser.h"
#include "social/UIUserInfo.h"
#include "ui/PlayerName.h"
#include "ui/ScrollingList.h"
#include "ui/UIWindow.h"

ChallengeRanks::ChallengeRanks(const UIWindow& window)
    : m_myRankItem(window.mUIObject.Find("RankItemMySelf")),
      m_nobody(window.mUIObject.Find("NobodyYet")),
      m_highest(window.mUIObject.Find("Highest")),
      m_lowest(window.mUIObject.Find("Lowest")) {
    constexpr size_t Rows = 20;
    m_rows = {window.mUIObject.Find("RankItem1")};
    while (m_rows.size() < Rows) {
        m_rows.push_back(m_rows.front().CloneInPlace());
        m_rows.back().SetName("RankItem" + std::to_string(m_rows.size()));
    }
}

int ChallengeRanks::RankOfRow(int row, int myRank) {
    constexpr int Best = 10, MostShown = 20, OwnRow = 15;
    return row >= Best && myRank > MostShown ? row + myRank - OwnRow : row + 1;
}

void ChallengeRanks::DisplayList() {
    const ChallengeRun& run = ChallengeRun::Current();
    const std::vector<CloudChallenge>& players = run.m_rankList;
    m_myRow = {};
    for (size_t i = 0; i < m_rows.size(); ++i) {
        m_rows[i].SetActive(i < players.size());
        if (i >= players.size()) continue;
        const int rank = RankOfRow(static_cast<int>(i), run.MyRank);
        if (rank != run.MyRank) {
            RefreshRankItem(m_rows[i], rank, players[i]);
            continue;
        }
        m_myRow = m_rows[i];
        CloudChallenge own = players[i];
        own.ChallengeName = LocalUser::Current.GetDisplayName();
        own.HeadUrl = HeadPictures::GetUserHeadStr();
        for (const engine::Object row : {m_myRow, m_myRankItem}) RefreshRankItem(row, rank, own);
    }
    m_myRankItem.SetActive(static_cast<bool>(m_myRow));
    m_nobody.SetActive(players.empty() && run.MyRank >= 0);
    m_rows.front().Parent().Get<engine::Grid>()->Reposition();
    if (!std::ranges::equal(players, m_players, {}, &CloudChallenge::UserId)) ShowTop();
    Update();
}

void ChallengeRanks::ShowTop() {
    m_players.clear();
    for (const CloudChallenge& player : ChallengeRun::Current().m_rankList) m_players.push_back(player.UserId);
    m_rows.front().Parent().Parent().Parent().Get<ScrollingList>()->ResetPosition();
}

void ChallengeRanks::RefreshRankItem(engine::Object row, int rank, const CloudChallenge& player) {
    constexpr int Medals = 3, Levels = 5;
    const bool hasMedal = rank >= 1 && rank <= Medals;
    row.Find("crown").SetActive(hasMedal);
    if (hasMedal) row.Get<engine::Sprite>("crown")->SetSprite("no" + std::to_string(rank));
    row.Get<engine::Label>("Rank")->SetText(hasMedal ? "" : std::to_string(rank));
    ShowPlayerName(row.Get<engine::Label>("Name"), player.ChallengeName);
    row.Get<engine::Label>("Score")->SetText(player.Points());
    row.Get<engine::Sprite>("LevelFlags")
        ->SetSprite("pic-wt-flag" + std::to_string(std::clamp(player.ChallengeLevel, 0, Levels)));
    row.Get<engine::Button>()->SetClick([id = player.UserId] { UIUserInfo::ShowDetailsByUserId(id); });
    row.Get<SocialHeadTexture>("SocialHead")->TryDisplayHead(player.Head());
}

void ChallengeRanks::Update() const {
    if (!m_myRow) return;
    engine::Vector3 place = m_myRow.Position();
    place.y = std::clamp(place.y, m_lowest.Position().y, m_highest.Position().y);
    m_myRankItem.SetPosition(place);
}
