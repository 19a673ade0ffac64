// The hint: the best possible move on the board. It is looked for whenever the board has changed, and the player sees
// it when he hesitates. Where there is none, the board must be shuffled.
#pragma once

#include <optional>
#include <span>

#include "board/GameArea.h"

class LevelClock;
class LevelView;

class MoveHints : private BoardGeometry {
public:
    MoveHints(GameArea& board, LevelView& view, const LevelClock& clock);

    // Looks for the best possible move and keeps it as the hint; false when there is no move.
    bool Help();
    // The same where no move is known yet. While the hints pause, nobody looks.
    bool HasMove();
    // The swap that the hint shows; none while no move is known.
    std::optional<BoardMove> HelpMove() const {
        return m_saveHelpBlocksCount > 0 ? std::optional(m_helpMove) : std::nullopt;
    }
    std::span<const Position> HelpCells() const { return {m_saveHelpBlocks.data(), size_t(m_saveHelpBlocksCount)}; }

    // While the player may move: shows the hint whenever it is due.
    void ShowIfDue();
    void ShowHelpAnim();
    // Takes the hint off the screen, and forgets it.
    void ClearHelpPoint();
    // The board has changed.
    void Forget();
    // The time until the hint is shown begins anew, after a pause of so many seconds.
    void Pause(double seconds);

private:
    bool IsTargetColor(Position cell) const;
    bool CanHelpWith(Position cell) const;
    bool HelpWithPair(Position cell, Position next, int& best);
    void HelpWithLine(Position from, Position to, int& best);

    GameArea& m_board;
    LevelView& m_view;
    const LevelClock& m_clock;

    double m_lastHelpTime = 0;  // of the last search or showing
    MatchCells m_saveHelpBlocks{};
    int m_saveHelpBlocksCount = 0;
    BoardMove m_helpMove;
};
