/*
 * Draws how far a run has come and plays the step to the next level. Both ways of showing the
 * window go through Refresh, which puts flags, roads, pay and head in place at once. After a win,
 * DisplayFlagAndRoad has to follow: it plays the flag, then the road, each started by the end of
 * the one before, and EndRoad closes the chain. The flag m_playRoadAim stays up from the showing
 * of a won level until then. The head moves apart from that chain, as OnUpdate draws it towards
 * m_moveTo in every frame.
 */
#include "modes/UIChallengeMap.h"

#include <algorithm>

#include "cloud/HeadPictures.h"
#include "cloud/SocialHeadTexture.h"
#include "core/GameAudio.h"
#include "core/GameEnviroment.h"
#include "engine/base/Time.h"
#include "engine/scene/Button.h"
#include "engine/scene/Label.h"
#include "engine/scene/Localization.h"
#include "engine/scene/Tween.h"
#include "leveldata/CapsConfig.h"
#include "modes/ChallengeCourse.h"
#include "modes/UIChallengeStage.h"
#include "play/ChallengeRun.h"
#include "ui/PartName.h"
#include "ui/UIWindowManager.h"

void UIChallengeMap::OnCreate() {
    UIWindow::OnCreate();
    // A title's own template may lack the boxes.
    if (mUIObject.Find("NewRewardBoard"))
        m_boxes.emplace(*this);
    else
        GameEnviroment::Instance().UseNewChallenge = false;
    m_mapHead = mUIObject.Find("MapHead");
    // The one stage that the layout holds in full. The others are cloned from it and moved to
    // their tags, so whatever is changed in it here, before the loop, shows in all of them.
    m_stages[0] = mUIObject.Find("Stage1");
    for (int i = 0; i < ChallengeManager::Levels; ++i) {
        const auto place = static_cast<size_t>(i);
        if (i > 0) {
            m_stages[place] = m_stages[0].CloneInPlace();
            m_stages[place].SetName(PartName("Stage", i));
            m_stages[place].SetLocalPosition(mUIObject.Find(PartName("StageTag", i)).LocalPosition());
        }
        // Looked up inside each stage, since every clone brings a flag of the same name.
        m_flags[place] = m_stages[place].Find("Flag");
    }
}

void UIChallengeMap::ShowChallengeStage() {
    mUIObject.Find("ChallengeBoard").SetActive(false);
    ShowWindow();
    const ChallengeCourse::Outcome& last = ChallengeCourse::Instance->Last();
    // Level counts from 1 here and flags from 0. After level 3, won or lost, Refresh gets 2: the
    // flags of the first two levels stand. If it was won, the third is left for
    // DisplayFlagAndRoad(2, ...).
    Refresh(last.Level - 1, last.IsWon);
    m_playRoadAim = last.IsWon;
}

void UIChallengeMap::ShowGameEnd() {
    mUIObject.Find("ChallengeBoard").SetActive(true);
    ShowWindow();
    GetChildComponent<engine::TweenPosition>("Body")->Restart();
    // Nothing has just been won, so no level counts as paying now and no flag is due.
    Refresh(ChallengeRun::Current().CurrChallengeProgress, false);
    RefreshRank();
    m_playRoadAim = false;
}

void UIChallengeMap::Refresh(int flags, bool isWon) {
    const GameRewards& brought = ChallengeCourse::Instance->Last().Rewards;
    const ChallengeManager& day = *ChallengeManager::Instance;
    // Stops a move that is still under way; OnUpdate would otherwise pull the head away from the
    // place it is given below.
    m_moveTo = {};
    for (int i = 0; i < ChallengeManager::Levels; ++i) {
        const auto place = static_cast<size_t>(i);
        // The level that was just won pays in a moment.
        const bool paysNow = isWon && i == flags && !brought.Items.empty();
        const bool isFirst = LocalUser::Current.HasPassedChallenge[place] == 0;
        const bool isOpen =
            !ChallengeBoxScene::HasBoxes() && (paysNow || day.CanGetChallengeRewardLevelToday[place] == 0);
        // Has to be set before GetGoldTrans is called, which picks the gold mark by whether "Pass"
        // is active.
        m_stages[place].Find("Pass").SetActive(!isFirst);
        m_stages[place].Find("FirstPass").SetActive(isFirst);
        const std::vector<int>& gold = isFirst ? CapsConfig::ChallengeFirstReward : CapsConfig::ChallengeReward;
        const engine::Object mark = GetGoldTrans(i);
        mark.SetActive(isOpen);
        // The level just won shows the amount that it really brought, the others the amount from
        // the table. Reading the front item is possible because paysNow requires that there is
        // one.
        mark.Get<engine::Label>("Num")->SetText(paysNow ? brought.Items.front().Value : gold.at(place));
        m_flags[place].SetActive(i < flags);
        // A road leads from its level to the next, so there is one fewer than there are levels.
        // With two flags, roads 0 and 1 are there and the head stands at the third stage.
        if (i + 1 < ChallengeManager::Levels) mUIObject.Find(PartName("Road", i)).SetActive(i < flags);
    }
    if (m_boxes) m_boxes->Refresh(isWon && !brought.Items.empty() ? flags : -1);
    // With all levels won there is no stage after the last flag, so five flags keep the head at
    // index 4.
    m_mapHead.SetLocalPosition(
        m_stages[static_cast<size_t>(std::clamp(flags, 0, ChallengeManager::Levels - 1))].LocalPosition());
    m_mapHead.Get<SocialHeadTexture>()->TryDisplayHead(HeadPictures::GetUserHeadStr());
}

void UIChallengeMap::RefreshRank() const {
    using engine::Localization::Get;
    constexpr int FewPlayers = 10;
    const ChallengeRun& run = ChallengeRun::Current();
    // Without a rank the player counts as last in the room, and as first if the room is empty.
    const int rank = run.MyRank > 0 ? run.MyRank : std::max(run.CurrChallengeUserCount, 1);
    const int ahead = static_cast<int>(run.CurrLevelChallengeRankList.size());
    const bool isSmall = rank + ahead < FewPlayers;
    // With rank 3 and 4 players in the list the sum is 7, below 10, and that sum is shown. With
    // rank 40 the number in the list is shown, 6 for example; if the list is empty, the hint
    // stands alone.
    const char* const hint = isSmall      ? "UIChallengeMapRank"
                             : ahead == 0 ? "UIChallengeMapRankNoChange"
                                          : "UIChallengeMapRankUp";
    GetChildComponent<engine::Label>("RankHint")->SetText(Get(hint));
    GetChildComponent<engine::Label>("RankTxt")->SetText(isSmall ? Get("ChallengeRank1", {std::to_string(rank + ahead)})
                                                         : ahead == 0 ? ""
                                                                      : Get("ChallengeRank2", {std::to_string(ahead)}));
}

// Relies on Refresh having switched on exactly one of "Pass" and "FirstPass"; each has a gold mark
// of its own.
engine::Object UIChallengeMap::GetGoldTrans(int level) const {
    const engine::Object stage = m_stages[static_cast<size_t>(level)];
    const engine::Object passed = stage.Find("Pass");
    return (passed.IsActive() ? passed : stage.Find("FirstPass")).Find("Gold");
}

void UIChallengeMap::ShowRewards() {
    const ChallengeCourse::Outcome& last = ChallengeCourse::Instance->Last();
    if (m_boxes) m_boxes->ShowRewards(last.Level - 1, last.Rewards);
}

// The flag drops and fades in together, but only the end of the fading leads on to ShowRoad.
// getGold is merely handed through to EndRoad.
void UIChallengeMap::DisplayFlagAndRoad(int level, bool getGold) {
    const engine::Object flag = m_flags[static_cast<size_t>(level)];
    flag.SetActive(true);
    flag.Get<engine::TweenPosition>()->Restart();
    GameAudio::PlaySound("HeadHops");
    const auto appears = flag.Get<engine::TweenAlpha>();
    appears->SetFinished([this, level, getGold] { ShowRoad(level, getGold); });
    appears->Restart();
}

void UIChallengeMap::ShowRoad(int level, bool getGold) {
    // No road follows the last level: the head goes beside its flag, and the chain ends at once.
    if (level + 1 >= ChallengeManager::Levels) {
        m_moveTo = mUIObject.Find("BesideLastFlag");
        return EndRoad(getGold);
    }
    const engine::Object road = mUIObject.Find(PartName("Road", level));
    road.SetActive(true);
    engine::Ref<engine::TweenAlpha> last;
    for (const engine::Object step : road.Children()) {
        last = step.Get<engine::TweenAlpha>();
        // Only the last step may lead on, so all handlers are cleared here and that one gets its
        // own after the loop.
        last->SetFinished({});
        last->Restart();
    }
    GameAudio::PlaySound("Move");
    last->SetFinished([this, level, getGold] {
        m_moveTo = m_stages[static_cast<size_t>(level + 1)];
        EndRoad(getGold);
    });
}

// The flag falls in either case, but the stage window is told only if no gold is to be fetched.
void UIChallengeMap::EndRoad(bool getGold) {
    m_playRoadAim = false;
    if (!getGold) UIWindowManager::Singleton->GetUIWindow<UIChallengeStage>()->RoadAnimEnd();
}

bool UIChallengeMap::OnBackKey() {
    if (m_boxes) m_boxes->ClosePanel();
    return ChallengeBoxScene::HasBoxes();
}

void UIChallengeMap::OnUpdate() {
    constexpr float Speed = 5;
    UIWindow::OnUpdate();
    if (!m_moveTo) return;
    const engine::Vector3 from = m_mapHead.LocalPosition(), to = m_moveTo.LocalPosition();
    // A share of what is left, so the head slows down as it nears its goal: a frame of 0.02 s
    // covers a tenth of it. The cap keeps a frame longer than 0.2 s from carrying it past the
    // goal.
    const float part = std::min(static_cast<float>(engine::Time::FrameTime()) * Speed, 1.0f);
    m_mapHead.SetLocalPosition(from + (to - from) * part);
}
