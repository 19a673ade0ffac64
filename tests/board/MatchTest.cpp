// Lines, the special that each shape makes, and swaps.
#include <gtest/gtest.h>

#include "board/MatchSearch.h"
#include "board/TestBoard.h"
#include "core/GlobalVars.h"

namespace {

// A search that starts at `from` and what it must find. `place` is Nowhere when no special is
// made, and `cells` counts the pieces of the same colour.
struct Shape {
    const char* name;
    const char* board;
    Position from;
    TSpecialBlock special;
    Position place;
    int cells;
    int factor;
};

constexpr Position Nowhere = Position::UnAvailablePos;

TEST(Match, EveryShapeMakesItsSpecialAsSeenFromTheSearchedCell) {
    using enum TSpecialBlock;
    // The result depends on the searched cell. From its junction (1, 0) the T shows a row and a
    // column of three that share a cell: 3 + 3 - 1 = 5 and an XBomb. From its foot (1, 2) only the
    // column is seen: three cells and no special. In `R| R R R` a line bomb holds (0, 0), so the
    // new special goes to (1, 0); where all four cells hold specials, none is made.
    const Shape shapes[] = {
        {"three from the end", "R R R G", {0, 0}, Normal, Nowhere, 3, 4},
        {"four in a row", "G R R R R", {2, 0}, EatLineDir0, {2, 0}, 4, 1},
        {"four in a column", "R\nR\nR\nR", {0, 1}, EatLineDir1, {0, 1}, 4, 1},
        {"five in a row", "R R R R R", {2, 0}, Rainbow, {2, 0}, 5, 3},
        {"corner", "R R R\nR G B\nR B G", {0, 0}, Bomb, {0, 0}, 5, 2},
        {"T from its junction", "R R R\nG R B\nB R G", {1, 0}, XBomb, {1, 0}, 5, 2},
        {"T from its foot", "R R R\nG R B\nB R G", {1, 2}, Normal, Nowhere, 3, 4},
        {"four across three, from inside", "R R R R\nG R B G\nG R B G", {1, 0}, XBomb, {1, 0}, 6, 2},
        {"four and three from the common end", "R R R R\nR G B G\nR B B G", {0, 0}, EatLineDir0, {0, 0}, 6, 1},
        {"two fours from the common end", "R R R R\nR G B G\nR B B G\nR B G G", {0, 0}, EatLineDir1, {0, 0}, 7, 1},
        {"square", "R R G\nR R B", {1, 1}, FlyBomb, {1, 1}, 4, 4},
        {"square on a line", "R R R\nR R B", {0, 0}, FlyBomb, {0, 0}, 5, 4},
        {"a line with a pair across it", "R G B\nR R G\nR G B", {0, 1}, Normal, Nowhere, 3, 4},
        {"a line bomb moves the new special aside", "R| R R R", {0, 0}, EatLineDir0, {1, 0}, 4, 1},
        {"a bubble is replaced in place", "Ro R R R", {0, 0}, EatLineDir0, {0, 0}, 4, 1},
        {"no place for the special", "R| R* Rx R-", {0, 0}, Normal, Nowhere, 4, 1},
    };
    for (const Shape& shape : shapes) {
        SCOPED_TRACE(shape.name);
        TestBoard board(shape.board);
        MatchCells cells;
        MatchResult match;
        ASSERT_TRUE(board.area->CheckEatLine(shape.from, cells, match));
        EXPECT_EQ(match.genSpecial, shape.special);
        EXPECT_EQ(match.posToGenSpecial, shape.place);
        EXPECT_EQ(match.sameColorCount, shape.cells);
        EXPECT_EQ(match.scoreKItem, shape.factor);
    }
}

TEST(Match, WhatCoversACellBreaksTheLine) {
    // Lays the flag on the middle of three reds, on a new board each time.
    const auto matches = [](GridFlag flag) {
        TestBoard board("R R R");
        board.Flag(1, 0, flag);
        MatchCells cells;
        MatchResult match;
        return board.area->CheckEatLine({0, 0}, cells, match);
    };
    EXPECT_FALSE(matches(GridFlag::TreasureBox));
    EXPECT_FALSE(matches(GridFlag::CollectBox));
    EXPECT_FALSE(matches(GridFlag::RoundDoor));
    EXPECT_TRUE(matches(GridFlag::Cage));

    // Neither direction has three in a row, so the square alone could match.
    TestBoard squareOnly("R R\nR R");
    squareOnly.OpenPlaneBomb = false;
    EXPECT_FALSE(squareOnly.area->EatLine({0, 0}));
}

// The exchange item may leave a square on a board at rest.
TEST(Match, ALookAtTheRestingBoardMakesEachMatchOnce) {
    TestBoard board("G B\nR R\nR R");
    EXPECT_TRUE(board.area->Match3GameZone());
    board.Settle();
    // The four reds belong to one square and leave a single `Rf`; G and B fall into the gaps.
    EXPECT_EQ(board.Text(), Tidy("_ _\nG _\nRf B"));
}

TEST(Match, ASpecialIsNotLaidOnAPieceThatIsBeingEaten) {
    TestBoard board("R R R R");
    board.area->EatBlock({1, 0}, {.delay = 0.2f});
    ASSERT_TRUE(board.area->GetBlock({1, 0})->IsEating());
    // The line is searched from (1, 0), where its special would go, but that piece is on its way
    // out. The special goes to (2, 0) instead.
    ASSERT_TRUE(board.area->EatLine({1, 0}));
    board.Settle();
    EXPECT_EQ(board.Text(), Tidy("_ _ R| _"));
}

TEST(Match, AMatchLeavesItsSpecialAndTheRestGoes) {
    TestBoard board(R"(
        G R Y B
        R G R R
        B Y B Y)");
    // Brings R down into row 1, which becomes R R R R. The new special stays at (1, 1), the three
    // others go, and G, Y and B drop by one.
    ASSERT_TRUE(board.Swap({1, 0}, {1, 1}));
    board.Settle();
    EXPECT_EQ(board.Text(), Tidy(R"(
        _ G _ _
        G R| Y B
        B Y B Y)"))
        << "the pieces above fall into the gaps";
    EXPECT_EQ(board.Level().StepLimit, 29);
    EXPECT_EQ(board.combos, 1);
    EXPECT_EQ(board.movesClosed, 1);
}

TEST(Swap, ARefusedSwapIsUndoneAndCostsNothing) {
    TestBoard board("R G B\nG B R");
    EXPECT_FALSE(board.Swap({0, 0}, {1, 0}));
    EXPECT_EQ(board.refused, 1);
    EXPECT_EQ(board.Level().StepLimit, 30);
    EXPECT_EQ(board.Text(), Tidy("R G B\nG B R"));

    TestBoard virus("R v R R");
    EXPECT_FALSE(virus.Swap({0, 0}, {1, 0})) << "a virus can't be swapped, even into a line";
}

TEST(Swap, WithoutShaderEffectsNoPairMovesTheCamera) {
    for (const bool usesEffects : {true, false}) {
        GlobalVars::UseShaderEffects = usesEffects;
        for (const char* pair : {"R- G-", "R* G*", "R- G*", "Rx G-", "Rx Gx", "Rf G*", "W W"}) {
            TestBoard board(pair);
            board.Swap({0, 0}, {1, 0});
            // Checks only the round without effects; with them a camera move is allowed.
            EXPECT_TRUE(usesEffects || board.view.cameraMoves == 0) << pair;
        }
    }
}

// A swap may be tried while the last cascade still runs.
TEST(Swap, ARefusedSwapCancelsNothingOfTheRunningMove) {
    TestBoard board("R R G R Y B\nB Y B P G C");
    board.Put(5, 1, "v");
    ASSERT_TRUE(board.Swap({2, 0}, {3, 0}));
    board.Step();
    // Comes one frame after the accepted swap, while that move is still open.
    EXPECT_FALSE(board.Swap({4, 0}, {4, 1}));
    board.Settle();
    // The infection belongs to the first move, so it must still come, and once.
    EXPECT_EQ(board.effects, std::vector{TSpecialEffect::EInfectEffect});
}

TEST(Swap, FindMovesListsWhatASwapWouldAccept) {
    TestBoard board(R"(
        R G R R
        B Y P G
        Y B* Gx P
        G P B Y)");
    std::array<BoardMove, 8> moves;
    ASSERT_EQ(board.area->Search->FindMoves(moves), 2);
    // R to the right gives G R R R.
    EXPECT_EQ(moves[0].from, Position(0, 0));
    EXPECT_EQ(moves[0].to, Position(1, 0));
    // No line here: `B*` and `Gx` are accepted as a pair of specials.
    EXPECT_EQ(moves[1].from, Position(1, 2));
    EXPECT_EQ(moves[1].to, Position(2, 2));
}

}  // namespace
