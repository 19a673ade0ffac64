// The road of a run: its five levels by the lagoon, a flag on each that was won, the player's head on its way, and what
// the others pay. Where the title has them, two boxes of boosters stand by it.
#pragma once

#include <array>
#include <optional>

#include "engine/scene/Object.h"
#include "leveldata/GameRewards.h"
#include "modes/ChallengeBoxScene.h"
#include "modes/ChallengeManager.h"
#include "ui/UIWindow.h"

class UIChallengeMap : public UIWindow {
public:
    void OnCreate() override;
    void OnUpdate() override;
    // With boxes, it leads back from their panel only.
    bool OnBackKey() override;

    // Above the window between two levels.
    void ShowChallengeStage();
    // Above the offer to play a lost level on, with the place that is at stake.
    void ShowGameEnd();

    // The flag of that level comes down, from 0, and the road after it appears.
    void DisplayFlagAndRoad(int level, bool getGold);
    // What that level pays, as it stands by the road.
    engine::Object GetGoldTrans(int level) const;
    // The box that the last level has brought comes to be opened.
    void ShowRewards();
    // A flag or a road is still due, or on its way.
    bool IsPlayRoadAim() const { return m_playRoadAim; }

private:
    // So many flags stand; the level after them has just been won, or not.
    void Refresh(int flags, bool isWon);
    void RefreshRank() const;
    void ShowRoad(int level, bool getGold);
    void EndRoad(bool getGold);

    std::optional<ChallengeBoxScene> m_boxes;
    std::array<engine::Object, ChallengeManager::Levels> m_stages, m_flags;
    engine::Object m_mapHead;
    engine::Object m_moveTo;  // where the head goes; none while it stands
    bool m_playRoadAim = false;
};
