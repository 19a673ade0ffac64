// A player who waits for nothing: it drags and taps pieces while others fall, aims boosters that never run out, and
// leaves the finger on the glass. Whatever it does, the rules must hold.
#pragma once

#include <functional>
#include <random>

#include "play/GameLogic.h"

class HastyPlayer {
public:
    enum class Finger { Down, Moves, Up };
    // Touches the middle of a cell.
    using Touch = std::function<void(Finger finger, Position cell)>;

    // The same seed makes the same touches where the board is the same.
    HastyPlayer(GameLogic& level, int seed, Touch touch);

    // Makes the next gesture, or goes on with a slow one.
    void Act();

private:
    int Draw(int below) { return static_cast<int>(m_random() % static_cast<unsigned>(below)); }
    Position DrawCell() { return {Draw(BoardColumns), Draw(BoardRows)}; }
    // Mostly a move that brings something.
    BoardMove ChooseMove();
    void Drag(const BoardMove& move);
    void Tap(Position cell) const;
    void AimItem();

    GameLogic& m_level;
    Touch m_touch;
    std::minstd_rand m_random;
    std::optional<Position> m_slowDrag;  // where the finger, which is down, goes next
};
