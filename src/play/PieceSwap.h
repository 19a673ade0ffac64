// Two pieces on their way to each other's cells, by the player's swap or by the exchange item. In the grid they have
// changed places already; until they arrive, nothing comes of it.
#pragma once

#include <array>
#include <optional>

#include "board/GameArea.h"

class LevelClock;

class PieceSwap : private BoardGeometry {
public:
    PieceSwap(GameArea& board, const LevelClock& clock) : m_board(board), m_clock(clock) {}

    // Sets off the swap of two neighbours.
    void MoveSelected(Position p1, Position p2);
    // The board has put them back in the grid: they slide to where they came from.
    void ChangeBackSelected(Position p0, Position p1);
    // Carries two pieces to each other's cells, however far, and answers how long that takes.
    float CarryBlocks(Position first, Position second);
    // Nothing moves any more.
    void ClearSelected() { timerMoveBlock.reset(); }

    bool IsSwapMoving() const { return timerMoveBlock.has_value(); }
    bool Moves(Position cell) const {
        return IsSwapMoving() && std::ranges::find(m_selectedPos, cell) != m_selectedPos.end();
    }

    // Once a step: lets go of the pieces when they arrive. Those of a swap, which the board must now decide on, are
    // `Swapped`; any others lie where they belong.
    enum class Arrival { None, Swapped, AtRest };
    Arrival ProcessMoveBlock();
    std::array<Position, 2> Cells() const { return m_selectedPos; }
    // Once a frame: shows where they are.
    void PlaceSwap();

private:
    void SetOff(Position p1, Position p2, float duration);
    void EmitBeeParticles() const;
    void ProcessMoveBlock(float remaining);

    GameArea& m_board;
    const LevelClock& m_clock;

    std::array<Position, 2> m_selectedPos{Position::UnAvailablePos, Position::UnAvailablePos};
    std::optional<double> timerMoveBlock;  // when the pieces began to slide
    float m_exchangeMoveTime = 0;
    bool m_changeBack = false;    // they lie where they belong once they arrive
    bool m_isCarried = false;     // by the exchange item
    bool m_isSwapInVain = false;  // it makes no match, as the board stood when the pieces began to slide
};
