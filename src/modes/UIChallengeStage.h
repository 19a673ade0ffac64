// Between two levels of the challenge: what the last one has brought, where it puts the player, and the way on. The
// road of the run shows above it.
#pragma once

#include "engine/base/DateTime.h"
#include "engine/scene/Label.h"
#include "modes/ChallengeCourse.h"
#include "ui/NumberDrawer.h"
#include "ui/UIWindow.h"

class UIChallengeMap;
class UIPassOthers;

class UIChallengeStage : public UIWindow {
public:
    void OnCreate() override;
    void OnOpen() override;
    void OnShow() override;
    void OnHide() override;
    void OnUpdate() override;
    bool OnBackKey() override;

    // The road is drawn, and the head goes on.
    void RoadAnimEnd();

private:
    const ChallengeCourse::Outcome& Last() const { return ChallengeCourse::Instance->Last(); }
    void FitAboveBanner() const;
    bool LeadsOn() const;
    // What the level has brought.
    void Tell();
    void ShowTitle() const;
    void ShowLoss();
    void ShowWin();
    void PlacePoints(bool isBesideRank) const;
    void ShowPlace(int rank) const;
    void AskForRank();
    void TellOfNetwork();

    // One after the other: the points, a pet's part of them, the coins, the flag and the road.
    void ShowScore();
    void ShowBonus();
    void ShowGold();

    void ShowVipScoreEffect() const;
    void ShowRank();
    void ShowEndChallengeRewardInfo() const;
    void ShowRace() const;
    void ShowContinue();
    void LeaveWithDay();
    void OnContinue();

    UIChallengeMap* m_map = nullptr;
    UIPassOthers* m_race = nullptr;  // null where the title has none
    engine::Object m_goOn, m_cross;  // the ways on and out
    engine::Ref<NumberDrawer> m_totalScore, m_currGoldNum;
    engine::DateTime m_day;
    double m_startGetRankTime = 0;            // 0 while no answer is awaited
    bool m_hasGetRankDataFromServer = false;  // and not shown yet
    bool m_isUnranked = false;                // the answer doesn't come
    bool m_isLeaving = false;
};
