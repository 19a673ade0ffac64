// The stage buttons of the loaded area: open with number and stars, or closed, and what stands at them.
#pragma once

#include "map/BirdFlight.h"
#include "map/FriendHeads.h"
#include "map/LevelRewards.h"
#include "map/MapArea.h"
#include "map/RewardBoards.h"

class StageButtons {
public:
    StageButtons(const LevelRewardTable& rewards, const BirdFlight& bird, RewardBoards& boards, FriendHeads& friends)
        : m_rewards(rewards), m_bird(bird), m_boards(boards), m_friends(friends) {}

    void RefreshAll(const MapArea& area) const;
    // A stage of another area is left alone.
    void Refresh(const MapArea& area, int stage) const;

    // Every frame: the signs of time stages come and go with their event.
    void Update(const MapArea& area);

    // The stage has just opened.
    void LightUp(const MapArea& area, int stage) const;

    // Before the first story, only the first stage of the first area is to be seen; the others wait for PopIn.
    void Hide(const MapArea& area) const;
    // The stages appear one after the other.
    void PopIn(const MapArea& area) const;

private:
    bool IsOpen(int stage) const;
    void RefreshBoard(int stage, engine::Object button, bool isOpen) const;
    void ShowOpen(int stage, engine::Object button) const;

    const LevelRewardTable& m_rewards;
    const BirdFlight& m_bird;
    RewardBoards& m_boards;
    FriendHeads& m_friends;
    double m_signsSeenTime = -1;
};
