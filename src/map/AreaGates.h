// The gates that hold the road back: after the stage before a gate is won, the next one opens only when the gate has
// been unlocked.
#pragma once

#include "leveldata/TableRecords.h"
#include "map/LevelRewards.h"
#include "map/MapArea.h"
#include "map/RewardBoards.h"

class AreaGates {
public:
    AreaGates(const LevelRewardTable& rewards, RewardBoards& boards) : m_rewards(rewards), m_boards(boards) {}

    // Draws those of the loaded area as the player's progress wants it.
    void Refresh(const MapArea& area) const;

    // The row of the gate that the player waits at, wherever it is; null while the road is open.
    static const BlockerData* Waiting();
    // He has the stars that it opens for.
    static bool CanOpen();
    // The window of the gate that the player waits at: what it says to him who can open it, or to him who can't.
    static const char* Window() { return CanOpen() ? "UIBlockComplete" : "UIBlocker"; }
    // The same within the loaded area: its object, or none.
    static engine::Object WaitingIn(const MapArea& area);
    // The row of the gate whose window is open.
    static inline int CurBlockerIndex = 0;
    // The sum over all stages that are open: a gate opens for so many.
    static int StarsWon();

private:
    // Against the newest open stage.
    enum class BlockerState { UnReached, Available, Passed };
    void RefreshCurrentBlocker(const MapArea& area, const BlockerData& row, int number) const;

    const LevelRewardTable& m_rewards;
    RewardBoards& m_boards;
};
