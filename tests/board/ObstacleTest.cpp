// Hits on what lies in cells, on obstacle pieces, and what both leave behind.
#include <gtest/gtest.h>

#include "board/CellObstacles.h"
#include "board/TestBoard.h"
#include "leveldata/SpecialBlockData.h"

namespace {

// Nothing is settled here: what leaves or falls because of the hit is still under way on return,
// so tests of the outcome call Settle first.
void Hit(TestBoard& board, int x, int y) {
    board.area->EatBlock({x, y});
}

// Slot 0 asks for nine stones and the cell has six layers, so the target stays open and each layer
// lost is counted: six entries in collected and 6 * 400 = 2400 points.
TEST(Obstacle, LayersGoOneHitAtATime) {
    TestBoard board("_ _ _");
    board.Target(0, TBlockColor::Stone, 9);
    board.Flag(0, 0, GridFlag::Stone6);
    for (int hits = 1; hits <= 6; ++hits) {
        ASSERT_TRUE(board.Level().CheckFlag(0, 0, AnyStone)) << hits;
        Hit(board, 0, 0);
    }
    EXPECT_FALSE(board.Level().CheckFlag(0, 0, AnyStone));
    EXPECT_EQ(board.collected.size(), 6u);
    EXPECT_EQ(board.score, 6 * 400);

    board.Flag(1, 0, GridFlag::JellyDouble);
    Hit(board, 1, 0);
    EXPECT_TRUE(board.Level().CheckFlag(1, 0, GridFlag::Jelly));
    Hit(board, 1, 0);
    EXPECT_FALSE(board.Level().CheckFlag(1, 0, GridFlag::Jelly | GridFlag::JellyDouble));
}

// Keeps the HitFromBeside mask and HitObstacle in step: for a cell with a single flag, HitObstacle
// must return a value exactly when the mask has that flag. A flag added on one side only fails
// here with its bit number.
TEST(Obstacle, AHitReachesEveryObstacleThatAMatchCanHit) {
    for (int bit = 0; bit < 63; ++bit) {
        const auto flag = static_cast<GridFlag>(int64_t{1} << bit);
        TestBoard board("_");
        board.Flag(0, 0, flag);
        const bool isHit = (HitFromBeside & flag) != GridFlag::None;
        EXPECT_EQ(board.area->Obstacles->HitObstacle({0, 0}, TBlockColor::None, true).has_value(), isHit)
            << "CellObstacles::HitObstacle, flag 1 << " << bit;
    }
}

TEST(Obstacle, AMatchHitsWhatIsNextToItOnce) {
    TestBoard board("R R R\nG G _");
    board.Put(2, 1, "w");
    board.Flag(0, 1, GridFlag::Stone2);
    board.Flag(1, 1, GridFlag::Chocolate);
    board.area->m_needGrowChocolate = true;
    ASSERT_TRUE(board.area->EatLine({0, 0}));
    EXPECT_TRUE(board.Level().CheckFlag(0, 1, GridFlag::Stone));
    EXPECT_FALSE(board.Level().CheckFlag(1, 1, GridFlag::Chocolate));
    EXPECT_FALSE(board.area->m_needGrowChocolate) << "it doesn't grow after a move that hit it";
    EXPECT_TRUE(board.area->GetBlock({2, 1})->IsEating());

    // Cell (1, 1) shares neither row nor column with the line piece at (0, 0), so its stone could
    // only be hit by way of a neighbour that the blast clears. With a single layer, even one such
    // hit would show.
    TestBoard blast("R- G G\nB B B");
    blast.Flag(1, 1, GridFlag::Stone);
    Hit(blast, 0, 0);
    blast.Settle();
    EXPECT_TRUE(blast.Level().CheckFlag(1, 1, GridFlag::Stone)) << "a blast doesn't splash";
}

// An ordinary hit takes one layer, an explosive takes four layers of stone or both of jelly at
// once. The third cell has the same jelly as the second, so the door alone makes the difference.
TEST(Obstacle, ExplosiveTakesAllLayersButNoneBehindADoor) {
    TestBoard board("_ _ _");
    board.Flag(0, 0, GridFlag::Stone4);
    board.Flag(1, 0, GridFlag::JellyDouble);
    board.Flag(2, 0, GridFlag::JellyDouble);
    board.Flag(2, 0, GridFlag::RoundDoor);
    for (int x = 0; x < 3; ++x) board.area->ProcessExplosive({x, 0}, 0.1f);
    board.Settle();
    EXPECT_FALSE(board.Level().CheckFlag(0, 0, AnyStone));
    EXPECT_FALSE(board.Level().CheckFlag(1, 0, AnyJelly));
    EXPECT_TRUE(board.Level().CheckFlag(2, 0, GridFlag::JellyDouble));
}

TEST(Obstacle, ACageSavesItsPiece) {
    TestBoard board("R G B");
    board.Flag(1, 0, GridFlag::Cage);
    Hit(board, 1, 0);
    board.Settle();
    EXPECT_EQ(board.Text(), Tidy("R G B"));
    EXPECT_FALSE(board.Level().CheckFlag(1, 0, GridFlag::Cage));
    EXPECT_EQ(board.area->GetBlock({1, 0})->CurState(), BlockState::Normal);
    EXPECT_EQ(board.area->EatingBlockCount, 0);
}

TEST(Obstacle, BoxesOpenWithTheirLastHitAndKey) {
    TestBoard collect("i");
    collect.Target(0, TBlockColor::InBoxCollect, 1);
    collect.Flag(0, 0, GridFlag::CollectBox);
    collect.Level().CollectBoxes[0] = 2;
    Hit(collect, 0, 0);
    EXPECT_EQ(collect.Text(), Tidy("i"));
    Hit(collect, 0, 0);
    EXPECT_EQ(collect.Text(), Tidy("_"));
    EXPECT_EQ(collect.collected.size(), 1u);

    TestBoard treasure("Rk Gk B Yk");
    treasure.Flag(2, 0, GridFlag::TreasureBox);
    treasure.area->Grid({2, 0}).hp = 2;
    treasure.m_treasureBoxsPos.Add({2, 0});
    Hit(treasure, 2, 0);
    EXPECT_FALSE(treasure.area->GetBlock({2, 0})->IsEating()) << "only keys open it";
    // Each cleared key takes one from hp, 2 to 1 to 0, and at 0 the box opens and leaves B free.
    // With no box remaining, Yk turns into a plain Y.
    Hit(treasure, 0, 0);
    Hit(treasure, 1, 0);
    treasure.Settle();
    EXPECT_FALSE(treasure.Level().CheckFlag(2, 0, GridFlag::TreasureBox));
    EXPECT_EQ(treasure.Text(), Tidy("_ _ B Y")) << "the key that is left is no key any more";
}

TEST(Obstacle, ABigGridLeavesAsAWholeAfterItsHits) {
    TestBoard board("R _ _\nR _ _\nR B G");
    board.Target(0, TBlockColor::BigGrid2, 1);
    const BigGridData* data =
        board.area->KeepBigGridData({.PositionArray = {{0, 0}, {1, 0}, {0, 1}, {1, 1}}, .ID = 1, .Strenth = 2});
    // The offsets count from the corner (1, 0), which gives (1, 0), (2, 0), (1, 1) and (2, 1). All
    // four attach to that corner, and hits are counted in its hp.
    for (const Position offset : data->PositionArray) {
        const Position cell{1 + offset.x, offset.y};
        board.Flag(cell.x, cell.y, GridFlag::BigBlock);
        board.area->Grid(cell).bigGridData = data;
        board.area->Grid(cell).bigGridAttachTo = {1, 0};
    }
    board.area->Grid({1, 0}).hp = data->Strenth;
    // The red column touches two cells of the same big grid, (1, 0) and (1, 1), and still hp may
    // fall only from 2 to 1.
    ASSERT_TRUE(board.area->EatLine({0, 0}));
    EXPECT_EQ(board.area->Grid({1, 0}).hp, 1) << "one match, one hit";
    Hit(board, 2, 1);
    // The hit before has used up hp, so this one lands on a grid that is already finished. It must
    // not be collected a second time.
    Hit(board, 2, 1);
    board.Settle();
    EXPECT_FALSE(board.Level().CheckFlag(1, 0, GridFlag::BigBlock));
    EXPECT_EQ(board.collected, std::vector{TBlockColor::BigGrid2}) << "counted once, under its own kind";
}

// The petals lie in the order Red, Blue, Green, and Flower3 asks for Blue. Colourless hits work
// from the back and pass over it: Green at index 2 goes first, then Red at index 0, and Blue at
// index 1 only when nothing else is left.
TEST(Obstacle, AColourlessHitOnAFlowerSparesWantedPetals) {
    TestBoard board("_");
    board.Target(0, TBlockColor::Flower3, 1);
    board.Flag(0, 0, GridFlag::Flower);
    FlowerColors& petals = board.area->Grid({0, 0}).flowerColor;
    for (const TBlockColor petal : {TBlockColor::Red, TBlockColor::Blue, TBlockColor::Green}) petals.Add(petal);
    // The result is an optional bool: empty would mean that nothing here can be hit, while false
    // means that there is a flower but the hit did nothing, as it has no yellow petal.
    EXPECT_EQ(board.area->Obstacles->HitObstacle({0, 0}, TBlockColor::Yellow, true), false);
    Hit(board, 0, 0);
    EXPECT_EQ(petals[2], TBlockColor::None);
    Hit(board, 0, 0);
    EXPECT_EQ(petals[0], TBlockColor::None);
    Hit(board, 0, 0);
    EXPECT_FALSE(board.Level().CheckFlag(0, 0, GridFlag::Flower));
}

TEST(Obstacle, FlowersStopLookingWhenThereAreNoMoreColours) {
    TestBoard board("_");
    // With two colours in the level, a search for a third different one could not end, so two
    // petals have to do.
    board.Level().ColorCount = 2;
    board.Flag(0, 0, GridFlag::Flower);
    board.area->InitFlowers();
    EXPECT_EQ(board.area->Grid({0, 0}).flowerColor.Count(), 2);
}

// The hit that opened the cage was not theirs.
TEST(Piece, BoxesAndVirusesOutOfACageCanBeCleared) {
    for (const char* word : {"R?", "v", "s", "w"}) {
        TestBoard board(std::string("G ") + word + " B");
        const LogicBlock& piece = *board.area->GetBlock({1, 0});
        const TSpecialBlock kind = piece.special;
        board.Flag(1, 0, GridFlag::Cage);
        const auto hit = [&] {
            Hit(board, 1, 0);
            board.Settle();
        };
        while (board.Level().CheckFlag(1, 0, GridFlag::Cage)) hit();
        // Hits on the cage must not change the piece inside. From here on its own hitCount hits
        // have to be enough to clear it.
        ASSERT_EQ(piece.special, kind) << word;
        for (int hits = 0; hits < SepcialDropConfig::Of(kind).hitCount; ++hits) hit();
        // Two ways to be cleared: the cell has let go of the object, or the same object stays and
        // has become another kind.
        EXPECT_TRUE(board.area->GetBlock({1, 0}) != &piece || piece.special != kind) << word;
    }
}

TEST(Piece, AVirusGivesBackWhatItCovers) {
    TestBoard board("R R R\n_ v _");
    LogicBlock& virus = *board.area->GetBlock({1, 1});
    virus.saveSpecial = TSpecialBlock::EatLineDir0;
    virus.saveColor = TBlockColor::Blue;
    virus.saveSpecialHitCount = 1;
    ASSERT_TRUE(board.area->EatLine({0, 0}));
    board.Settle();
    EXPECT_EQ(board.Text(), Tidy("_ _ _\n_ B| _"));
    // Put counted the virus in, so its counter was 1 before the match; changing back to the
    // covered piece must count it out.
    EXPECT_EQ(board.area->GetSpecialCounter(TSpecialBlock::Virus).currentCount(), 0);
}

TEST(Piece, HitsOfEachKind) {
    TestBoard fission("R R R\nV _ _");
    ASSERT_TRUE(fission.area->EatLine({0, 0}));
    EXPECT_EQ(fission.area->GetBlock({0, 1})->specialHitCount, 1) << "only bombs hit it";
    fission.area->BombExplode({1, 1}, 1, 1, 0.05f, false);
    fission.Settle();
    EXPECT_EQ(fission.effects, std::vector{TSpecialEffect::EL2VirusFission});

    TestBoard super("S");
    Hit(super, 0, 0);
    EXPECT_FALSE(super.area->GetBlock({0, 0})->IsEating());
    Hit(super, 0, 0);
    super.Settle();
    EXPECT_EQ(super.Text(), Tidy("_"));

    TestBoard bee("R R R\nb _ _");
    ASSERT_TRUE(bee.area->EatLine({0, 0}));
    EXPECT_TRUE(bee.Level().CheckFlag(0, 1, GridFlag::Jelly));
}

TEST(Piece, AFlameRisesToItsTorchAndBurnsTheBoard) {
    TestBoard board("G\nB\nF\nR R R");
    board.Flag(0, 0, GridFlag::Torch);
    LogicBlock& flame = *board.area->GetBlock({0, 2});
    flame.flameRiseCount = 2;
    flame.SetCurState(BlockState::Locked);
    // With a rise count of 2 the flame climbs from row 2 to the torch in row 0 and pushes G and B
    // down a cell each, but burns nothing yet. Its path has three cells, both ends included. Once
    // it is at the torch with a count of 1, the next call starts the burning.
    EXPECT_FALSE(board.area->ProcessFlamesRise());
    EXPECT_EQ(board.Text(), Tidy("F . .\nG . .\nB . .\nR R R"));
    EXPECT_EQ(board.area->flamesPaths[0].Count(), 3);
    flame.flameRiseCount = 1;
    EXPECT_TRUE(board.area->ProcessFlamesRise());
    EXPECT_EQ(board.effects, std::vector{TSpecialEffect::EEatAllByFlame});
}

TEST(Piece, AFallingFlameThatIsHitEndsItsFall) {
    TestBoard board("F\n_\n_\n_\nG");
    ASSERT_TRUE(board.area->DropDown());
    board.Step();
    // A falling piece belongs to the cell where it will land from the start of its fall, so after
    // one frame the flame is already found, and can be hit, at (0, 3). The hit waits for the
    // landing; then the flame rises one row, to row 2.
    const LogicBlock* flame = board.area->GetBlock({0, 3});
    Hit(board, 0, 3);
    EXPECT_TRUE(flame->IsDroping());
    board.Settle();
    EXPECT_EQ(board.Text(), Tidy("_\n_\nF\n_\nG")) << "it rises from there";
    EXPECT_EQ(flame->CurState(), BlockState::Locked);
}

TEST(Generation, ShapesAndOrder) {
    // Lists the planned cells in order, each as x, y and a time in hundredths of a second: 31@10
    // is cell (3, 1) after 0.1 s. Rounding keeps float noise out of the text.
    const auto plan = [](Position from, int action, int range) {
        TestBoard board(R"(
            s s s s s
            s s s s s
            s s s s s
            s s s s s
            s s s s s)");
        AreaGenConfig config;
        config.elementType = 3;
        config.actionType = action;
        config.range = range;
        board.Level().SpecialAreaGenTypes.Set(TSpecialBlock::Syrup, std::make_shared<AreaGenConfig>(config));
        board.area->GenAreaElements(from);
        std::string cells;
        for (const DelyGen& it : board.area->m_genAreaBlocks)
            cells +=
                std::to_string(it.x) + std::to_string(it.y) + "@" + std::to_string(std::lround(it.genTime * 100)) + " ";
        return cells;
    };
    // Range 0 runs to the edges of the board. The right arm counts from the start cell, so (3, 1)
    // comes at 0.1 s, while the left arm starts a count of its own and (1, 1) comes at 0.
    EXPECT_EQ(plan({2, 1}, 1, 0), "21@0 31@10 41@20 11@0 01@10 ");
    EXPECT_EQ(plan({0, 4}, 1, 1), "04@0 14@10 ");
    EXPECT_EQ(plan({2, 2}, 4, 1), "22@0 32@5 33@10 23@15 ");
    // From (2, 2) the walk goes right, down and left and stops at (2, 3), below its start. From
    // (2, 4) that cell would be (2, 5), so nothing stops the walk and it goes on round the ring.
    // Cells off the board take no time: (1, 4) follows (3, 4) by one step of 0.05 s.
    EXPECT_EQ(plan({2, 4}, 4, 1), "24@0 34@5 14@10 13@15 23@20 33@25 ") << "the stop cell is off the board";
}

TEST(Generation, WhatWaitsComesWhenTheBoardIsAtRest) {
    TestBoard board("R R R\nG s B");
    AreaGenConfig config{.elementType = 3, .actionType = 1, .range = 0};
    board.Level().SpecialAreaGenTypes.Set(TSpecialBlock::Syrup, std::make_shared<AreaGenConfig>(config));
    // One hit is left, so the match above finishes the syrup. Its elements are only planned at
    // that moment; they appear in the EGenAreaBlocks effect, which empties the list.
    board.area->GetBlock({1, 1})->specialHitCount = 1;
    ASSERT_TRUE(board.area->EatLine({0, 0}));
    board.Settle();
    EXPECT_EQ(board.effects, std::vector{TSpecialEffect::EGenAreaBlocks});
    EXPECT_TRUE(board.Level().CheckFlag(0, 1, GridFlag::Stone));
    EXPECT_TRUE(board.Level().CheckFlag(2, 1, GridFlag::Stone));
    EXPECT_TRUE(board.area->m_genAreaBlocks.empty());
}

TEST(Generation, AVirusGivesBackThePieceThatItCameOver) {
    TestBoard board("R R R\nG s B");
    AreaGenConfig config{.elementType = 11, .actionType = 1, .range = 0};
    board.Level().SpecialAreaGenTypes.Set(TSpecialBlock::Syrup, std::make_shared<AreaGenConfig>(config));
    board.area->GetBlock({1, 1})->specialHitCount = 1;
    board.area->GetBlock({0, 1})->saveSpecial = TSpecialBlock::Key;  // of an earlier virus
    ASSERT_TRUE(board.area->EatLine({0, 0}));
    board.Settle();
    ASSERT_EQ(board.area->GetBlock({0, 1})->special, TSpecialBlock::Virus);
    EXPECT_EQ(board.area->GetBlock({0, 1})->m_color, TBlockColor::None) << "or another virus would take it";
    Hit(board, 0, 1);
    board.Settle();
    // A Key here would mean that the new virus had kept the stale saveSpecial and not saved the
    // plain green piece it covered.
    EXPECT_EQ(board.area->GetBlock({0, 1})->special, TSpecialBlock::Normal);
    EXPECT_EQ(board.area->GetBlock({0, 1})->m_color, TBlockColor::Green);
}

TEST(Generation, APieceThatIsLeavingIsLeftAlone) {
    TestBoard board("R G");
    board.area->m_genAreaBlocks.push_back({.genFlag = GridFlag::Stone, .x = 0});
    board.area->m_genAreaBlocks.push_back({.genFlag = GridFlag::Stone, .x = 1});
    // The piece is on its way out when the elements are placed, so its cell is skipped while the
    // other one gets its stone. The count of leaving pieces must still come down to 0 afterwards.
    board.area->GetBlock({0, 0})->Eat(0.1f);
    board.area->GenAreaBlockWhenDropEnd();
    EXPECT_FALSE(board.Level().CheckFlag(0, 0, GridFlag::Stone));
    EXPECT_TRUE(board.Level().CheckFlag(1, 0, GridFlag::Stone));
    board.Settle();
    EXPECT_EQ(board.area->EatingBlockCount, 0);
}

TEST(Generation, ARandomBoxFollowsTheLevelsWeights) {
    int stones = 0;
    for (int seed = 1; seed <= 400; ++seed) {
        TestBoard board("R?", seed);
        board.Level().RandBoxConfig = std::vector{4, 1, 10, 3};
        Hit(board, 0, 0);
        board.Settle();
        stones += board.Level().CheckFlag(0, 0, GridFlag::Stone);
    }
    // For a chance of one half, 400 draws have a standard deviation of sqrt(400 * 0.25) = 10, so
    // the margin of 40 is four of them. The seeds are fixed, so the count doesn't vary between
    // runs.
    EXPECT_NEAR(stones, 200, 40);
}

}  // namespace
