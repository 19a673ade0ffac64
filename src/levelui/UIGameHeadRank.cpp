#include "levelui/UIGameHeadRank.h"

#include <algorithm>

#include "cloud/SocialHeadTexture.h"
#include "engine/scene/Widget.h"
#include "profile/LocalUser.h"
#include "ui/NumberDrawer.h"

namespace {

constexpr float ScoreHeight = 0.003f;  // units a point
constexpr int RulerStep = 5000;        // points between two marks
constexpr int BigRuler = 20;           // every so many marks one is big

}  // namespace

void UIGameHeadRank::OnCreate() {
    UIWindow::OnCreate();
    m_rankCrown = mUIObject.Find("RankCrown");
    m_rankPanel = GetChildComponent<engine::Panel>("RankPanel");
    m_rankBottomPanel = GetChildComponent<engine::Panel>("RankBottomPanel");
}

void UIGameHeadRank::Init() {
    Release();
    InitRank();
    InitRuler();
    m_rankCrown.SetActive(!ChallengeRun::Current().m_rankList.empty());
    if (m_rankCrown.IsActive()) RefreshItem(m_rankCrown, true, 0);
    RefreshItemOffset();
    InitItemDepth();
}

void UIGameHeadRank::InitRank() {
    const ChallengeRun& run = ChallengeRun::Current();
    m_rankDatas = run.m_rankList;
    for (CloudChallenge& rival : m_rankDatas) rival.ChallengeScore = rival.Points();
    const int count = static_cast<int>(m_rankDatas.size());
    const bool isOnList = run.MyRank > 0 && run.MyRank <= count;
    m_myRankIndex = isOnList ? run.MyRank - 1 : count;
    LocalUser& user = LocalUser::Current;
    if (!isOnList) m_rankDatas.push_back({.ChallengeName = user.GetDisplayName(), .HeadUrl = user.LocalHead});
    for (int i = 0; i < static_cast<int>(m_rankDatas.size()); ++i) {
        const engine::Object row = m_rankCrown.Clone(m_rankPanel->Owner());
        row.SetLocalScale(1);
        row.SetLocalPosition({});
        m_rankItems.push_back(row);
        RefreshItem(row, false, i);
    }
}

// The marks reach half a view beyond the scores, and far beyond the best one.
void UIGameHeadRank::InitRuler() {
    constexpr int BeyondBest = 200'000;
    const engine::Object big = m_rankPanel->Owner().Child("Ruler/Big"),
                         small = m_rankPanel->Owner().Child("Ruler/Small");
    const int half = static_cast<int>(m_rankPanel->ClipSize.y / ScoreHeight) / 2;
    const auto [worst, best] = std::ranges::minmax(m_rankDatas, {}, &CloudChallenge::ChallengeScore);
    const int from = worst.ChallengeScore - half, to = best.ChallengeScore + half;
    const int last = to + RulerStep - to % RulerStep + BeyondBest;
    for (int score = from - RulerStep - from % RulerStep; score <= last; score += RulerStep) {
        const engine::Object mark = (score % (BigRuler * RulerStep) == 0 ? big : small).Clone(big.Parent());
        mark.SetLocalPosition(big.LocalPosition());
        mark.SetActive(true);
        m_rulers.push_back({mark, score});
    }
}

void UIGameHeadRank::RefreshItem(engine::Object trans, bool isCrown, int index) const {
    if (!isCrown) RefreshParent(trans, index);
    const CloudChallenge& player = m_rankDatas[index];
    trans.Find("MyRankBg").SetActive(index == m_myRankIndex);
    trans.Find("Crown").SetActive(isCrown);
    const auto rank = trans.Get<NumberDrawer>("RankNum");
    rank->SetNumberRapid(index + 1);
    rank->Owner().SetActive(!isCrown);
    trans.Get<NumberDrawer>("ScoreNum")->SetNumberRapid(player.ChallengeScore);
    trans.Get<SocialHeadTexture>("SocialHead")->TryDisplayHead(player.HeadUrl);
}

void UIGameHeadRank::RefreshParent(engine::Object trans, int index) const {
    constexpr float MyRankScale = 1.2f;
    const engine::Object panel = (index > m_myRankIndex ? m_rankBottomPanel : m_rankPanel)->Owner();
    trans.SetParent(panel);
    trans.SetLocalScale(index == m_myRankIndex ? MyRankScale : 1);
}

float UIGameHeadRank::GetOffset(int index) const {
    return ScoreHeight * static_cast<float>(m_rankDatas[index].ChallengeScore);
}

void UIGameHeadRank::RefreshItemOffset() const {
    const float mine = GetOffset(m_myRankIndex);
    for (int i = 0; i < static_cast<int>(m_rankItems.size()); ++i) {
        RefreshParent(m_rankItems[i], i);
        m_rankItems[i].SetLocalY(GetOffset(i) - mine);
    }
    for (const Ruler& ruler : m_rulers) ruler.trans.SetLocalY(static_cast<float>(ruler.score) * ScoreHeight - mine);
}

// Each row lies before the one above it.
void UIGameHeadRank::InitItemDepth() const {
    constexpr int Band = 10;
    for (int i = 1; i < static_cast<int>(m_rankItems.size()); ++i)
        for (const auto& widget : m_rankItems[i].GetAll<engine::Widget>())
            widget->SetDepth(Band * i + widget->Depth() % Band);
}

void UIGameHeadRank::OnChangeProgress(int change) {
    if (m_rankDatas.empty()) return;
    m_rankDatas[m_myRankIndex].ChallengeScore += change;
    while (m_myRankIndex > 0 &&
           m_rankDatas[m_myRankIndex].ChallengeScore >= m_rankDatas[m_myRankIndex - 1].ChallengeScore) {
        const int passed = m_myRankIndex--;
        std::swap(m_rankDatas[passed], m_rankDatas[m_myRankIndex]);
        RefreshItem(m_rankItems[passed], false, passed);
    }
    RefreshItem(m_rankItems[m_myRankIndex], false, m_myRankIndex);
    if (m_myRankIndex == 0) RefreshItem(m_rankCrown, true, 0);
    RefreshItemOffset();
}

void UIGameHeadRank::Release() {
    for (const engine::Object row : std::exchange(m_rankItems, {})) row.DestroyNow();
    for (const Ruler& ruler : std::exchange(m_rulers, {})) ruler.trans.DestroyNow();
    m_rankDatas.clear();
}
