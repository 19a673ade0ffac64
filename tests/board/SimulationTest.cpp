// The simulated board, and games that are played to the end.
#include <gtest/gtest.h>

#include "board/MatchSearch.h"
#include "board/TestBoard.h"
#include "engine/base/Allocations.h"

namespace {

constexpr const char* Empty9x9 = R"(
    _ _ _ _ _ _ _ _ _
    _ _ _ _ _ _ _ _ _
    _ _ _ _ _ _ _ _ _
    _ _ _ _ _ _ _ _ _
    _ _ _ _ _ _ _ _ _
    _ _ _ _ _ _ _ _ _
    _ _ _ _ _ _ _ _ _
    _ _ _ _ _ _ _ _ _
    _ _ _ _ _ _ _ _ _)";

// Lets pieces drop in from the top until the board is full and at rest. Colours and steps are set
// both in loaded and in Level(), because the constructor has already copied one into the other.
// The area was built with a reference to its board, so the board is handed out by pointer and
// doesn't move.
std::unique_ptr<TestBoard> FullBoard(int seed, int colors) {
    auto board = std::make_unique<TestBoard>(Empty9x9, seed);
    board->loaded->ColorCount = board->Level().ColorCount = colors;
    board->loaded->StepLimit = board->Level().StepLimit = 1000;
    board->OpenTop();
    board->Settle();
    return board;
}

TEST(Simulation, ACopyPlaysAMoveToTheSameEndAndLeavesTheLiveBoardAlone) {
    int compared = 0;
    for (int seed = 1; seed <= 20; ++seed) {
        auto board = FullBoard(seed, 5);
        // One copy serves all moves of a seed, so AICopyArea has to overwrite whatever the move
        // before left in it.
        AIBlockArea copy(board->view);
        std::array<BoardMove, 32> moves;
        const int count = std::min<int>(board->area->Search->FindMoves(moves), moves.size());
        for (int i = 0; i < count; ++i) {
            const std::string before = board->Text();
            // The random stream is part of what must stay untouched: a copy that drew from it
            // would change the pieces that fall later on the live board, even with the same text
            // now.
            const int streamBefore = board->area->m_gameSeed.GetSeed();
            copy.AICopyArea(*board->area);
            copy.ExchangeBlock(moves[i].from, moves[i].to);
            ASSERT_TRUE(copy.ProcessExchange(moves[i].from, moves[i].to));
            ASSERT_TRUE(copy.RunToRest(board->area->CurTime));
            ASSERT_EQ(board->Text(), before);
            ASSERT_EQ(board->area->m_gameSeed.GetSeed(), streamBefore);
        }
        // The last one for real, as long as no board effect decides it.
        if (count == 0) continue;
        const BoardMove move = moves[count - 1];
        // Works because the loop ended with this very move: the copy still holds its final board.
        // It has to be read before the next AICopyArea.
        const int fromBefore = copy.CalcAICode();
        ASSERT_TRUE(board->Swap(move.from, move.to));
        // Ten frames are a sixth of a second, so the second copy is taken while the move is still
        // being played and has to finish from there.
        for (int frame = 0; frame < 10; ++frame) board->Step();
        copy.AICopyArea(*board->area);
        ASSERT_TRUE(copy.RunToRest(board->area->CurTime));
        const int fromWithin = copy.CalcAICode();
        board->Settle();
        // An effect is run by the level and not by the area, so the copy can't be held to the same
        // result.
        if (!board->effects.empty()) continue;
        ++compared;
        EXPECT_EQ(fromBefore, board->area->CalcAICode()) << "seed " << seed;
        EXPECT_EQ(fromWithin, board->area->CalcAICode()) << "seed " << seed;
    }
    // Guards against a test that passes because nearly all seeds were skipped: at least six of the
    // twenty must have been compared.
    EXPECT_GT(compared, 5);
}

TEST(Simulation, CountsTargetsForItself) {
    TestBoard board("R R G R\nB Y B P");
    board.Target(0, TBlockColor::Red, 9);
    AIBlockArea copy(board.view);
    copy.AICopyArea(*board.area);
    copy.ExchangeBlock({2, 0}, {3, 0});
    ASSERT_TRUE(copy.ProcessExchange({2, 0}, {3, 0}));
    ASSERT_TRUE(copy.RunToRest(0));
    // The swap makes R R R G, and the three reds count only in the copy. The live level keeps its
    // 0 collected, its 30 steps from the constructor and its empty record.
    EXPECT_EQ(copy.AICollected()[0], 3);
    EXPECT_EQ(board.Level().CollectCount[0], 0);
    EXPECT_EQ(board.Level().StepLimit, 30);
    EXPECT_TRUE(board.collected.empty());
}

TEST(Simulation, RatesABoard) {
    EXPECT_EQ(TestBoard("R G").area->EstimateAIScore(), 999) << "nothing is left to collect";
    TestBoard two("R| G*");
    two.Target(0, TBlockColor::Red, 5);
    EXPECT_EQ(two.area->EstimateAIScore(), 200);
    TestBoard one("R W");
    one.Target(0, TBlockColor::Red, 5);
    EXPECT_EQ(one.area->EstimateAIScore(), 100);
    // Unlike the boards above, where five reds are wanted and not there, one swap here brings the
    // three that are asked for, which rates as high as having nothing left to collect.
    TestBoard last("R R G R");
    last.Target(0, TBlockColor::Red, 3);
    EXPECT_EQ(last.area->EstimateAIScore(), 999);
}

// Every board comes to rest with every cell filled and nothing left over, and the same seed gives the same game.
TEST(Play, GamesEndAtRestAndRepeat) {
    const auto play = [](int seed) {
        auto board = FullBoard(seed, 4 + seed % 3);
        std::string record;
        for (int move = 0; move < 40; ++move) {
            std::array<BoardMove, 64> moves;
            const int count = std::min<int>(board->area->Search->FindMoves(moves), moves.size());
            if (count == 0) break;
            // Picks a move from seed and move number alone, so choosing draws nothing from the
            // board's random stream. Seed 1, move 2 and ten moves give (7 + 26) % 10 = 3.
            const BoardMove choice = moves[(seed * 7 + move * 13) % count];
            EXPECT_TRUE(board->Swap(choice.from, choice.to));
            board->Settle();
            EXPECT_EQ(board->area->EatingBlockCount, 0);
            EXPECT_EQ(board->area->m_dropingCount, 0);
            EXPECT_EQ(board->Text().find('_'), std::string::npos) << "seed " << seed << " move " << move;
            // The lambda returns a string, so it can't use ASSERT macros; it breaks off here and
            // the loop over the seeds asserts for it.
            if (testing::Test::HasFailure()) break;
            record += board->Text();
        }
        return record;
    };
    for (int seed = 1; seed <= 30; ++seed) {
        const std::string record = play(seed);
        ASSERT_FALSE(testing::Test::HasFailure());
        ASSERT_EQ(record, play(seed));
    }
}

// Boards thrown together from everything there is, hit and swapped at random.
TEST(Play, AnythingComesToRestWithItsCountsRight) {
    // Plain colours are listed twice to make them likelier: 8 of the 27 entries.
    constexpr const char* Pieces[] = {"R",  "G",  "B",  "Y", "R", "G", "B", "Y", "R|", "G-", "Bx", "Y*", "Rf", "Go",
                                      "Bt", "Yk", "R?", "W", "w", "b", "v", "V", "S",  "s",  "F",  "n",  "m"};
    constexpr GridFlag Flags[] = {GridFlag::Jelly,     GridFlag::JellyDouble, GridFlag::Cage,
                                  GridFlag::Stone3,    GridFlag::Chocolate,   GridFlag::RoundDoor,
                                  GridFlag::FruitExit, GridFlag::Torch,       GridFlag::FishBirth,
                                  GridFlag::Flower,    GridFlag::JetBottle,   GridFlag::CollectBox};
    const auto fillsCell = [](GridFlag flag) {
        return flag == GridFlag::Stone3 || flag == GridFlag::Chocolate || flag == GridFlag::Flower ||
               flag == GridFlag::JetBottle;
    };
    for (int seed = 1; seed <= 400; ++seed) {
        SCOPED_TRACE("seed " + std::to_string(seed));
        MyRandom random(seed);
        auto board = FullBoard(seed, 4);
        board->Target(0, TBlockColor::Red, 500);
        board->Target(1, TBlockColor::Jelly, 500);
        for (int i = 0; i < 12; ++i)
            board->Put(random.Next(0, 9), random.Next(0, 9), Pieces[random.Next(0, std::size(Pieces))]);
        for (int i = 0; i < 8; ++i) {
            // The upper bound of Next is exclusive, as its use with std::size shows. Rows start at
            // 1, which keeps obstacles out of the top row where pieces are born.
            const Position cell{random.Next(0, 9), random.Next(1, 9)};
            const GridFlag flag = Flags[random.Next(0, std::size(Flags))];
            // These obstacles take the place of a piece, so the cell is emptied before the flag
            // goes in.
            if (fillsCell(flag)) board->area->MakeBlockFree(cell);
            board->Flag(cell.x, cell.y, flag);
            board->area->Grid(cell).hp = 2;
        }
        board->area->InitFlowers();
        board->Settle();
        for (int i = 0; i < 6; ++i) {
            board->area->EatBlock({random.Next(0, 9), random.Next(0, 9)}, {.delay = 0.1f * random.Next(0, 3)});
            std::array<BoardMove, 64> moves;
            const int count = std::min<int>(board->area->Search->FindMoves(moves), moves.size());
            if (count > 0) {
                const BoardMove move = moves[random.Next(0, count)];
                board->Swap(move.from, move.to);
            }
            board->Settle();
            // FAIL in Settle only leaves Settle, so without this check the loop would carry on
            // with a board that never came to rest.
            ASSERT_FALSE(testing::Test::HasFailure());
            EXPECT_EQ(board->area->EatingBlockCount, 0);
            EXPECT_EQ(board->area->m_dropingCount, 0);
            for (const Position cell : BoardGeometry::UsedCells()) {
                const LogicBlock* block = board->area->GetBlock(cell);
                // The grid and the piece each record where the piece is, and the two must agree.
                EXPECT_TRUE(block == nullptr || block->Cell() == cell);
            }
        }
    }
}

}  // namespace

TEST(Play, AsksNothingOfTheHeap) {
    auto board = FullBoard(3, 4);
    // The log of effects belongs to the test board, so it gets its room beforehand. The copy is
    // likewise filled once before counting starts.
    board->effects.reserve(100);
    AIBlockArea copy(board->view);
    copy.AICopyArea(*board->area);
    std::array<BoardMove, 64> moves;
    for (int move = 0; move < 30; ++move) {
        const int count = std::min<int>(board->area->Search->FindMoves(moves), moves.size());
        if (count == 0) break;
        const BoardMove choice = moves[move % count];
        // Read after FindMoves, so the search isn't measured: only copying, simulating and playing
        // the move are.
        const size_t before = engine::AllocationCount;
        copy.AICopyArea(*board->area);
        copy.ExchangeBlock(choice.from, choice.to);
        copy.ProcessExchange(choice.from, choice.to);
        copy.RunToRest(board->area->CurTime);
        board->Swap(choice.from, choice.to);
        board->Settle();
        ASSERT_EQ(engine::AllocationCount, before) << "move " << move;
    }
}
