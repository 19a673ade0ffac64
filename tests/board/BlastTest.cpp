// What specials eat, alone, in pairs and in chains.
#include <gtest/gtest.h>

#include "board/TestBoard.h"

namespace {

// A board of 7 x 7 on which no three neighbours match.
constexpr const char* Quiet = R"(
    R G B Y R G B
    B Y R G B Y R
    R G B Y R G B
    B Y R G B Y R
    R G B Y R G B
    B Y R G B Y R
    R G B Y R G B)";

// The board with `x` for each cell whose piece is being eaten.
std::string Eaten(const TestBoard& board) {
    // One line a row from the top, each of seven marks and a newline, so cell (x, y) is at index
    // 8y + x. Every cell has to hold a piece, as each is dereferenced.
    std::string text;
    for (int y = 0; y < 7; ++y) {
        for (int x = 0; x < 7; ++x) text += board.area->GetBlock({x, y})->IsEating() ? 'x' : '-';
        text += '\n';
    }
    return text;
}

// Columns 2 to 4 and rows 2 to 4.
constexpr const char* Cross3 = "--xxx--\n--xxx--\nxxxxxxx\nxxxxxxx\nxxxxxxx\n--xxx--\n--xxx--\n";
constexpr const char* Star = "x--x--x\n-x-x-x-\n--xxx--\nxxxxxxx\n--xxx--\n-x-x-x-\nx--x--x\n";

TEST(Blast, EachSpecialClearsItsShape) {
    struct Case {
        const char* piece;
        const char* eaten;
    };
    // The sign after the colour picks the shape around (3, 3): `|` the column, `-` the row, `x`
    // both diagonals, `*` the cells at most two steps away, counted as |dx| + |dy|, and `t` the
    // cell alone.
    const Case cases[] = {
        {"R|", "---x---\n---x---\n---x---\n---x---\n---x---\n---x---\n---x---\n"},
        {"R-", "-------\n-------\n-------\nxxxxxxx\n-------\n-------\n-------\n"},
        {"Rx", "x-----x\n-x---x-\n--x-x--\n---x---\n--x-x--\n-x---x-\nx-----x\n"},
        {"R*", "-------\n---x---\n--xxx--\n-xxxxx-\n--xxx--\n---x---\n-------\n"},
        {"Rt", "-------\n-------\n-------\n---x---\n-------\n-------\n-------\n"},
    };
    for (const Case& it : cases) {
        SCOPED_TRACE(it.piece);
        TestBoard board(Quiet);
        board.Put(3, 3, it.piece);
        board.area->EatBlock({3, 3});
        // No frame runs in between: EatBlock marks the whole shape at once, even where pieces go
        // later.
        EXPECT_EQ(Eaten(board), it.eaten);
    }
}

TEST(Blast, PairsCombine) {
    struct Case {
        const char* first;
        const char* second;
        const char* eaten;  // around the second cell, the middle; the first lies left of it
        std::vector<TSpecialEffect> effects;
    };
    // Two diamonds reach three steps instead of two. Where an effect is listed, at most the two
    // swapped cells are marked at once and the rest is left to that effect.
    const Case cases[] = {
        {"R|", "R|", "---x---\n---x---\n---x---\nxxxxxxx\n---x---\n---x---\n---x---\n", {}},
        {"R*", "R*", "---x---\n--xxx--\n-xxxxx-\nxxxxxxx\n-xxxxx-\n--xxx--\n---x---\n", {}},
        {"Rx", "R*", Star, {}},
        {"R-", "Rx", Star, {}},
        {"R*", "R-", "-------\n-------\n-------\n--xx---\n-------\n-------\n-------\n", {TSpecialEffect::EAllDirBig}},
        {"W", "R", "-------\n-------\n-------\n-------\n-------\n-------\n-------\n", {TSpecialEffect::EEatAColor}},
        {"W",
         "R*",
         "-------\n-------\n-------\n---x---\n-------\n-------\n-------\n",
         {TSpecialEffect::EEatAColorNDBomb}},
        {"W", "W", "-------\n-------\n-------\n--x----\n-------\n-------\n-------\n", {TSpecialEffect::EEatAColor}},
    };
    for (const Case& it : cases) {
        SCOPED_TRACE(std::string(it.first) + " with " + it.second);
        TestBoard board(Quiet);
        board.Put(2, 3, it.first);
        board.Put(3, 3, it.second);
        ASSERT_TRUE(board.Swap({2, 3}, {3, 3}));
        EXPECT_EQ(Eaten(board), it.eaten);
        EXPECT_EQ(board.effects, it.effects);
        EXPECT_EQ(board.Level().StepLimit, 29);
        EXPECT_FALSE(board.area->StopDropping);
    }
}

TEST(Blast, TheBigCrossIsThreeWide) {
    TestBoard board(Quiet);
    for (const LineSweep lines : {LineSweep::Columns, LineSweep::Rows})
        board.area->EatALLDirLine(TBlockColor::Red, {3, 3}, true, 0, 0.05f, lines);
    // Index 27 is 3 * 8 + 3, the middle cell.
    EXPECT_EQ(Eaten(board), std::string(Cross3).replace(27, 1, "-")) << "the cell itself is its owner's business";
}

TEST(Blast, SpecialsInABlastGoOffInTurn) {
    TestBoard board(Quiet);
    board.Put(3, 3, "R-");
    // The ray along row 3 meets this one and sets off column 5.
    board.Put(5, 3, "G|");
    board.area->EatBlock({3, 3});
    EXPECT_EQ(Eaten(board), "-----x-\n-----x-\n-----x-\nxxxxxxx\n-----x-\n-----x-\n-----x-\n");
    // Both cells are marked already, but the top of the column goes later than the piece that set
    // it off.
    EXPECT_GT(board.area->GetBlock({5, 0})->m_eatStartTime, board.area->GetBlock({5, 3})->m_eatStartTime);
}

TEST(Blast, ARayEndsInAPieceThatAbsorbsIt) {
    TestBoard board(Quiet);
    board.Put(3, 3, "R-");
    board.Put(5, 3, "w");
    // The box set on this cell below makes the difference: its piece is neither eaten nor stops
    // the ray, which goes on to column 0. The uncovered one at column 5 is eaten and spares column
    // 6.
    board.Put(1, 3, "w");
    board.Flag(1, 3, GridFlag::TreasureBox);
    board.area->EatBlock({3, 3});
    EXPECT_EQ(Eaten(board), "-------\n-------\n-------\nx-xxxx-\n-------\n-------\n-------\n");
}

TEST(Blast, AColourBombInABlastTakesTheMostFrequentColour) {
    // Four greens stand against three reds, two blues and two yellows.
    TestBoard board("R G R G\nW B G Y\nR G Y B");
    board.area->EatBlock({0, 1});
    int greens = 0;
    for (const Position cell : BoardGeometry::UsedCells())
        greens += board.area->GetBlock(cell)->IsEating() && board.area->GetBlock(cell)->m_color == TBlockColor::Green;
    EXPECT_EQ(greens, 4);
    board.Settle();
    EXPECT_EQ(board.Text().find('G'), std::string::npos);
    EXPECT_EQ(board.Text().find('W'), std::string::npos);
}

// What a booster sets off leaves no marks for the next blast, which hits each cell once.
TEST(Blast, TheNextOneHitsAllAlsoAfterABooster) {
    TestBoard board(Quiet);
    // Lets new pieces fill the gaps, so that each cell holds a piece again when the loop below
    // dereferences it.
    board.OpenTop();
    board.Put(3, 3, "W");
    board.area->EatBlock({3, 3});
    board.Settle();
    ASSERT_EQ(board.movesClosed, 1);
    int left = 0;
    for (const Position cell : BoardGeometry::UsedCells()) {
        board.area->EatBlock(cell, {.onlyChangeGridOnce = true});
        // A cell that still counted as hit would be passed over by onlyChangeGridOnce and show up
        // here.
        left += !board.area->GetBlock(cell)->IsEating();
        EXPECT_EQ(board.area->Grid(cell).noActionStep, 0) << "no move was made";
    }
    EXPECT_EQ(left, 0);
}

TEST(FlyBomb, ThreeFlyToThreeCellsAndTheBoardWaitsForThem) {
    TestBoard board(Quiet);
    board.Put(2, 3, "Rf");
    board.Put(3, 3, "Gf");
    ASSERT_TRUE(board.Swap({2, 3}, {3, 3}));
    int marked = 0;
    for (const Position cell : BoardGeometry::UsedCells()) marked += board.area->Grid(cell).hitBy == HitType::FlyBomb;
    EXPECT_EQ(marked, 3);
    board.Settle();
    const std::string text = board.Text();
    // The two bombs and the three cells they hit; with the top closed nothing fills the gaps.
    EXPECT_EQ(std::count(text.begin(), text.end(), '_'), 5) << text;
}

TEST(FlyBomb, ItFliesWhereTheLevelNeedsItAndNeverOntoANut) {
    TestBoard stone(Quiet);
    stone.Target(0, TBlockColor::Stone, 3);
    // The only stone lies in the corner farthest from the start, so nearness can't be what picks
    // it.
    stone.Flag(6, 6, GridFlag::Stone);
    EXPECT_EQ(stone.area->GetFlyBombTarget({0, 0}), Position(6, 6));

    TestBoard nut(Quiet);
    nut.Target(0, TBlockColor::Nut1, 1);
    nut.Level().CollectNutCount = 1;
    nut.Put(4, 2, "n");
    const Position target = nut.area->GetFlyBombTarget({0, 0});
    EXPECT_EQ(target.x, 4);
    // Rows count downwards, so a larger y is lower.
    EXPECT_GT(target.y, 2) << "below the nut, to bring it down";
}

}  // namespace
