// The challenge as a race: the players of the room on a ruler of points, the player in the middle. Whoever is better
// stands above, and comes nearer with each point that the player wins. The leader has a row of his own, with a crown.
#pragma once

#include <vector>

#include "engine/scene/Panel.h"
#include "play/ChallengeRun.h"
#include "ui/UIWindow.h"

class UIGameHeadRank : public UIWindow {
public:
    WindowCamera GetDefaultCamera() const override { return WindowCamera::GameCamera; }
    UIAnchor GetDefaultAnchor() const override { return UIAnchor::Top; }
    void OnCreate() override;

    // Shows the room of the ChallengeRun, as it is now.
    void Init();
    // The player has won so many points more.
    void OnChangeProgress(int change);
    // Takes everything away.
    void Release();

private:
    struct Ruler {
        engine::Object trans;
        int score = 0;  // the points that it marks
    };

    void InitRank();
    void InitRuler();
    void RefreshItem(engine::Object trans, bool isCrown, int index) const;
    void RefreshParent(engine::Object trans, int index) const;
    void RefreshItemOffset() const;
    void InitItemDepth() const;
    float GetOffset(int index) const;

    engine::Object m_rankCrown;               // the leader's row, and the template of all others
    std::vector<engine::Object> m_rankItems;  // by rank
    std::vector<CloudChallenge> m_rankDatas;
    std::vector<Ruler> m_rulers;
    engine::Ref<engine::Panel> m_rankPanel;  // of those above the player, and of the player
    engine::Ref<engine::Panel> m_rankBottomPanel;
    int m_myRankIndex = 0;
};
