// What a swap does: two specials combine, a colour bomb wipes a colour, a plain swap must make a line. The level calls
// it when the two pieces have arrived.
#pragma once

#include <string_view>

#include "board/BoardWorker.h"

class SwapRules : private BoardWorker {
public:
    explicit SwapRules(GameArea& board) : BoardWorker(board) {}

    // Resolves a swap whose pieces stand exchanged already. False when it was refused and undone.
    bool ProcessExchange(Position p0, Position p1);

private:
    void ForgetHits();
    bool ResolvePlainSwap(Position p0, Position p1);
    void CommitExchange();

    void ResolveSpecialPair(Position p0, Position p1, TSpecialBlock s0, TSpecialBlock s1);
    void ResolveRainbowPair(Position p0, Position p1, TSpecialBlock s0, TSpecialBlock s1);
    void ResolveBombPair(Position p0, Position p1);
    void EatPair(Position p, std::string_view effect, std::string_view audio = "");
    void EatAColor(TBlockColor color, Position startPos);
    void FocusCamera(Position p);
};
