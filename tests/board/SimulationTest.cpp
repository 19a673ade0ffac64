// The simulated board, and games that are played to the end.
#include <gtest/gtest.h>

#include "board/TestBoard.h"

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
        AIBlockArea copy(board->view);
        std::array<BoardMove, 32> moves;
        const int count = std::min<int>(board->area->FindMoves(moves), moves.size());
        for (int i = 0; i < count; ++i) {
            const std::string before = board->Text();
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
        ASSERT_TRUE(board->Swap(move.from, move.to));
        board->Settle();
        if (!board->effects.empty()) continue;
        ++compared;
        EXPECT_EQ(copy.CalcAICode(), board->area->CalcAICode()) << "seed " << seed;
    }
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
            const int count = std::min<int>(board->area->FindMoves(moves), moves.size());
            if (count == 0) break;
            const BoardMove choice = moves[(seed * 7 + move * 13) % count];
            EXPECT_TRUE(board->Swap(choice.from, choice.to));
            board->Settle();
            EXPECT_EQ(board->area->EatingBlockCount, 0);
            EXPECT_EQ(board->area->m_dropingCount, 0);
            EXPECT_EQ(board->Text().find('_'), std::string::npos) << "seed " << seed << " move " << move;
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

}  // namespace

// --- Heap ----------------------------------------------------------------------------------------------------------

static size_t s_allocations = 0;

void* operator new(size_t size) {
    ++s_allocations;
    if (void* memory = std::malloc(size)) return memory;
    throw std::bad_alloc();
}
void operator delete(void* memory) noexcept {
    std::free(memory);
}
void operator delete(void* memory, size_t) noexcept {
    std::free(memory);
}

TEST(Play, AsksNothingOfTheHeap) {
    auto board = FullBoard(3, 4);
    board->effects.reserve(100);
    AIBlockArea copy(board->view);
    copy.AICopyArea(*board->area);
    std::array<BoardMove, 64> moves;
    for (int move = 0; move < 30; ++move) {
        const int count = std::min<int>(board->area->FindMoves(moves), moves.size());
        if (count == 0) break;
        const BoardMove choice = moves[move % count];
        const size_t before = s_allocations;
        copy.AICopyArea(*board->area);
        copy.ExchangeBlock(choice.from, choice.to);
        copy.ProcessExchange(choice.from, choice.to);
        copy.RunToRest(board->area->CurTime);
        board->Swap(choice.from, choice.to);
        board->Settle();
        ASSERT_EQ(s_allocations, before) << "move " << move;
    }
}
