// Falls, slides, portals, ropes and refills.
#include <gtest/gtest.h>

#include "board/FallMotion.h"
#include "board/TestBoard.h"
#include "leveldata/CapsConfig.h"

namespace {

struct Fall {
    const char* name;
    const char* before;
    std::vector<std::pair<Position, GridFlag>> flags;
    const char* after;
};

TEST(Gravity, PiecesFallStraightFirstAndThenSlidePastObstacles) {
    // In the third case the gap at (1, 1) has nothing above it and a piece on either side; R from
    // the left takes it and G stays.
    const Fall falls[] = {
        {"straight down over a hole's edge", "R\nG\n_\n_", {}, "_\n_\nR\nG"},
        {"a hole in the board ends the fall", "R\n.\n_", {}, "R\n.\n_"},
        {"from the left first", "R _ G\nB _ B", {}, "_ _ G\nB R B"},
        {"past a stone", "R _ _\nG _ P", {{{1, 0}, GridFlag::Stone}}, "_ _ _\nG R P"},
        {"a caged piece stays", "R G\n_ _", {{{0, 0}, GridFlag::Cage}}, "R _\n_ G"},
    };
    for (const Fall& fall : falls) {
        SCOPED_TRACE(fall.name);
        TestBoard board(fall.before);
        for (const auto& [cell, flag] : fall.flags) board.Flag(cell.x, cell.y, flag);
        board.Settle();
        EXPECT_EQ(board.Text(), Tidy(fall.after));
    }
}

TEST(Gravity, RopesStopFallsAndTheSlidesWhoseCornerTheyClose) {
    const auto rope = [](TestBoard& board, Position cell, std::vector<TDirection> sides) {
        board.Level().Ropes[cell.ToInt()] = std::make_shared<std::vector<TDirection>>(std::move(sides));
    };
    TestBoard fall("R\n_");
    rope(fall, {0, 1}, {TDirection::EDir_Up});
    fall.Settle();
    EXPECT_EQ(fall.Text(), Tidy("R\n_"));

    TestBoard slide("R _ G\nB _ B");
    // These two sides close the corner through which R would slide, which otherwise goes first, so
    // G comes from the right.
    rope(slide, {0, 0}, {TDirection::EDir_Down, TDirection::EDir_Right});
    slide.Settle();
    EXPECT_EQ(slide.Text(), Tidy("R _ _\nB G B")) << "only the other side is open";
}

TEST(Gravity, APortalTakesPiecesToItsExit) {
    TestBoard board("R . _\nG . _\n. . B");
    board.Flag(2, 0, GridFlag::PortalEnd);
    // G stands on the entrance (0, 1), leaves at (2, 0) and falls on to B. R follows the same way
    // and stops at the exit, since G is below it.
    board.Level().PortalToMap[2] = std::make_shared<Portal>(Position(0, 1), Position(2, 0), Portal::Visible);
    board.Settle();
    EXPECT_EQ(board.Text(), Tidy("_ . R\n_ . G\n. . B"));
}

TEST(Gravity, NewPiecesComeOneAfterAnotherFromAboveTheBirthCell) {
    TestBoard board("_\n_\n_\nR");
    board.OpenTop();
    ASSERT_TRUE(board.area->DropDown());
    EXPECT_EQ(board.area->m_dropingCount, 3);
    for (int y = 0; y < 3; ++y) {
        const LogicBlock* block = board.area->GetBlock({0, y});
        ASSERT_NE(block, nullptr);
        // The lowest gap is served first, so the pieces for rows 2, 1 and 0 start at 0, 0.21 and
        // 0.42 s. By the formula 3t + 5t^2 used further down, 0.21 s is the time for 0.63 + 0.22 =
        // 0.85 of a cell.
        EXPECT_NEAR(block->DropingStartTime, 0.21 * (2 - y), 1e-6);
        EXPECT_EQ(block->droppingFrom, Position(0, -1));
    }
    board.Settle();
    EXPECT_EQ(board.area->m_dropingCount, 0);
    EXPECT_EQ(board.Text().find('_'), std::string::npos);
}

TEST(Gravity, AColumnComesInAsAColumnAtAnySpeed) {
    for (const auto& [speed, acceleration] : {std::pair(3.0f, 5.0f), {5.0f, 20.0f}, {8.0f, 0.0f}}) {
        TestBoard board("_\n_\n_");
        CapsConfig& config = *CapsConfig::Instance;
        // CapsConfig is shared, so the usual values are kept and put back after the check.
        // EXPECT_NEAR goes on after a failure and lets that happen; an ASSERT would return too
        // early.
        const float usualSpeed = std::exchange(config.DropSpeed, speed);
        const float usualAcceleration = std::exchange(config.DropAcc, acceleration);
        board.OpenTop();
        board.area->DropDown();
        // The next piece follows when the one before it has made room.
        board.area->Motion->PlaceFallingPieces(board.area->GetBlock({0, 1})->DropingStartTime);
        // y_move is the distance from the goal in row 2, negative above it. The piece starts three
        // cells higher, at row -1, so -2.15 cells means that 0.85 are behind it.
        const float fallen = 3 + board.area->GetBlock({0, 2})->y_move / BoardGeometry::BLOCKHEIGHT;
        EXPECT_NEAR(fallen, 0.85, 0.02) << speed;
        config.DropSpeed = usualSpeed;
        config.DropAcc = usualAcceleration;
    }
}

// One cell takes the time t with 3t + 5t^2 = 1, two cells that with 2.
TEST(Gravity, APieceThatFallsOnKeepsItsSpeed) {
    TestBoard board("R\n_\n_");
    ASSERT_TRUE(board.area->DropDown());
    LogicBlock* block = board.area->GetBlock({0, 2});
    double time = 0;
    while (block->CurState() == BlockState::Moving)
        board.area->CurTime = time += 0.001, board.area->ProcessDropDownMove();
    // 3 * 0.4 + 5 * 0.16 = 2. Two falls of one cell, each from the start speed, would take about
    // 0.48 s.
    EXPECT_NEAR(time, 0.4, 0.01);

    TestBoard still("R\n_");
    still.m_gameFlow = TGameFlow::EGameState_EffectTime;
    EXPECT_FALSE(still.area->DropDown()) << "nothing falls while an effect runs";
}

TEST(Gravity, TheDropEndWaitsForASwapThatIsUnderWay) {
    TestBoard board("R G");
    // Nothing falls here, so the board has to be woken to come to a drop end at all.
    board.area->Wake();
    board.swapMoving = true;
    for (int frame = 0; frame < 5; ++frame) board.Step();
    EXPECT_EQ(board.movesClosed, 0);
    board.swapMoving = false;
    board.Settle();
    EXPECT_EQ(board.movesClosed, 1);
}

TEST(Gravity, AMoveStaysOpenWhileHitsAreUnderWay) {
    TestBoard board("R _");
    board.Flag(1, 0, GridFlag::Stone);
    board.area->EatBlock({1, 0}, {.delay = 0.5f});
    board.area->Wake();
    // The hit is due after 0.5 s, which lies between frames 25 and 35.
    for (int frame = 0; frame < 25; ++frame) board.Step();
    EXPECT_EQ(board.movesClosed, 0);
    for (int frame = 0; frame < 10; ++frame) board.Step();
    EXPECT_EQ(board.movesClosed, 1);
}

TEST(Gravity, NutsLeaveByTheirExit) {
    // The nut falls two cells to the exit, then leaves the board and is counted for the target.
    TestBoard board("n\n_\n_");
    board.Flag(0, 2, GridFlag::FruitExit);
    board.Target(0, TBlockColor::Nut1, 1);
    board.Settle();
    EXPECT_EQ(board.Text(), Tidy("_\n_\n_"));
    EXPECT_EQ(board.collected, std::vector{TBlockColor::Nut1});
}

TEST(Gravity, ANutLandsWithASoundOfItsOwn) {
    TestBoard board("n R G\n_ _ _");
    board.Settle();
    // Three pieces land, and the nut is not counted among the others.
    EXPECT_EQ(board.nutsHeard, 1);
    EXPECT_EQ(board.piecesHeard, 2);
}

}  // namespace
