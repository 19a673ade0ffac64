// Flames that were hit rise when a move closes, and one that reaches its torch burns the board.
#pragma once

#include <string_view>

#include "board/BoardState.h"
#include "board/BoardWorker.h"

class FlameRise : private BoardWorker {
public:
    explicit FlameRise(GameArea& board) : BoardWorker(board) {}

    // True when one has reached a torch: it burns the board.
    bool ProcessFlamesRise();
    // Seconds from the arrival of a flame at its torch until its fire sets out for the cell.
    static float FlameDelay(Position torch, Position cell);
    // How a flame is shown that leaves the cell upwards, or by the portal that ends there.
    std::string_view FlameFlightFrom(Position cell) const;

private:
    using Path = TurnLists::Path;

    void RiseFlame(LogicBlock& flame, Position cell);
    Position NextForFlame(Position cell) const;
    float DropPassedPieces(const Path& path);
    void EatAllByFlame(LogicBlock& block);
};
