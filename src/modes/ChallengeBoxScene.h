// The two boxes of boosters by the road of a run. A tap shows how much one holds. One that the player has won swings
// into the middle, where he opens it; what lies in it is his already. The window is UIChallengeMap.
#pragma once

#include "engine/base/Life.h"
#include "engine/scene/Button.h"
#include "leveldata/GameRewards.h"

class UIWindow;

class ChallengeBoxScene : public engine::Living {
public:
    explicit ChallengeBoxScene(const UIWindow& map);

    // Where the title has boxes.
    static bool HasBoxes();

    // As the day stands, with nothing open. The box of level `due`, from 0, is still to be opened; -1 for none.
    void Refresh(int due);
    // The box of that level, from 0, comes to be opened. Nothing where the level has brought none.
    void ShowRewards(int level, const GameRewards& rewards);
    // Unless there is still something to be taken out.
    void ClosePanel();

private:
    void RefreshRewardButton(int box, bool isTaken) const;
    void WaitForTap(int box);
    void Open(int box);
    // What the opened box has brought, or for a closed one, so many that nobody knows yet.
    void RefreshRewards(int box);
    void OnClickClaim();

    engine::Object m_map;
    engine::Object m_mask, m_rewardPanel, m_tweenPanel;
    engine::Ref<engine::Button> m_buttonOpen;
    GameRewards m_rewards;  // still to be taken out; none otherwise
};
