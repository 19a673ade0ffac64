/*
 * Checks how SpecialBlockData answers for a cell that blocks cover, how it lets go of blocks that
 * are removed while being hit, and how grass spreads. The fixture registers TestBlock for four
 * types, and Add creates blocks through the factory and hands them to Level. Hits travel from
 * Level to a block's HitBlock, which may ask Level to remove that same block. ResetSpecialHitFlag
 * ends such a round and frees the removed blocks.
 */
#include <gtest/gtest.h>

#include "leveldata/SpecialBlockData.h"

namespace {

// Blocks that do as little as a test needs: a paper loses its lowest cell, everything else goes at the first hit.
class TestBlock : public SpecialBlock {
public:
    // Holds a reference to the fixture's pointer, so the data to remove from is looked up at the
    // time of the hit.
    TestBlock(SpecialType type, SpecialBlockData*& level) : SpecialBlock(type), m_level(level) {}
    ~TestBlock() override { ++Destroyed; }

    bool HitBlock(Position, TBlockColor) override {
        if (GetSpecialType() == SpecialType::ScrollPaper) points.pop_back();
        if (--hp < 1) m_level->RemoveBlock(this);
        // Reads hp after RemoveBlock, which is valid only as long as the data keeps removed blocks
        // alive until the hit is over.
        return hp >= -1;  // still alive after its removal
    }

    static inline int Destroyed = 0;

private:
    SpecialBlockData*& m_level;
};

class SpecialBlockDataTest : public testing::Test {
protected:
    SpecialBlockDataTest() {
        for (SpecialType type : Types)
            SpecialBlockFactory::Register(type, [this, type] { return std::make_unique<TestBlock>(type, m_playing); });
    }
    ~SpecialBlockDataTest() override {
        // The registered creators capture this fixture, so they must be replaced before it is
        // gone.
        for (SpecialType type : Types) SpecialBlockFactory::Register(type, {});
    }

    void Add(SpecialType type, Position position, int hp = 1) {
        std::unique_ptr<SpecialBlock> block = SpecialBlockFactory::Create(type);
        block->position = position;
        block->hp = hp;
        // Position and hp have to be set before this call, as the covered cells follow from them.
        if (type == SpecialType::ScrollPaper) block->CoverDownTo(8);
        Level.AddBlock(std::move(block));
    }

    static constexpr std::array Types{SpecialType::ScrollPaper, SpecialType::Grassland, SpecialType::Explosive,
                                      SpecialType::PaintBucket};
    SpecialBlockData Level;
    SpecialBlockData* m_playing = &Level;
};

}  // namespace

TEST_F(SpecialBlockDataTest, ACellAnswersThroughOneBlock) {
    Add(SpecialType::Grassland, {4, 4});
    EXPECT_TRUE(Level.CanDrop({4, 4}));
    Add(SpecialType::Explosive, {4, 4}, 3);
    Add(SpecialType::Explosive, {4, 4}, 9);
    EXPECT_FALSE(Level.CanDrop({4, 4}));
    EXPECT_FALSE(Level.HitByHammer({4, 4}));
    // An hp of 3 and not 9 shows that the first explosive kept the cell.
    EXPECT_EQ(Level.GetSpecialBlock({4, 4})->hp, 3) << "the second one found no place";

    Add(SpecialType::ScrollPaper, {2, 5}, 3);
    // Three hp from row 5 cover rows 5 to 7, so row 8 is the first free one.
    EXPECT_FALSE(Level.CanHitOtherBlock({2, 7}));
    EXPECT_TRUE(Level.CanHitOtherBlock({2, 8}));
    const SpecialBlockData copy(Level, nullptr);
    EXPECT_FALSE(copy.CanHitOtherBlock({2, 7}));
    Level.TryRemoveBlock({2, 5});
    EXPECT_TRUE(Level.CanHitOtherBlock({2, 7}));
    // The copy owns blocks of its own and keeps its paper after the source has lost one.
    EXPECT_FALSE(copy.CanHitOtherBlock({2, 7}));
}

TEST_F(SpecialBlockDataTest, BlocksMayRemoveThemselvesWhileTheyAreHit) {
    Add(SpecialType::ScrollPaper, {0, 0}, 2);
    Add(SpecialType::Explosive, {5, 5}, 1);
    // The counter is static and runs on across tests, so only the difference from here counts.
    const int destroyed = TestBlock::Destroyed;
    EXPECT_TRUE(Level.HitPosition({0, 0}, TBlockColor::None));
    EXPECT_TRUE(Level.HitPosition({0, 0}, TBlockColor::None));
    EXPECT_FALSE(Level.HitPosition({0, 0}, TBlockColor::None));
    // The hit lands on an empty cell far away, yet it uses up the explosive's single hp.
    Level.ProcessSpecialWhenHit({8, 8});
    EXPECT_EQ(Level.GetSpecialBlock({5, 5}), nullptr);
    EXPECT_EQ(TestBlock::Destroyed, destroyed);
    Level.ResetSpecialHitFlag();
    // The paper and the explosive left their cells earlier but are destroyed only now, both
    // together.
    EXPECT_EQ(TestBlock::Destroyed, destroyed + 2);
}

TEST_F(SpecialBlockDataTest, GrassGrowsOverWhatIsEatenWithIt) {
    // The cells hit before GenerateGrass form one batch, and grass spreads only within it.
    const auto eat = [this](std::initializer_list<Position> cells) {
        for (Position cell : cells) Level.ProcessSpecialWhenHit(cell);
        Level.GenerateGrass();
    };
    Add(SpecialType::Grassland, {1, 1});
    eat({{1, 1}, {2, 1}});
    EXPECT_FALSE(Level.HasSameBlock(SpecialType::Grassland, {2, 1})) << "only a level that starts with grass grows it";

    Level.InitBlocks(70);
    // Of the 70 asked for, the one grass already lying there is taken off.
    EXPECT_EQ(Level.GetGrassCollectCount(), 69);
    // Grass at x 1 reaches the two other cells of its batch. The repeated cell counts once: 69 - 2
    // = 67.
    eat({{0, 1}, {1, 1}, {2, 1}, {2, 1}});
    EXPECT_EQ(Level.GetGrassCollectCount(), 67);
    // No cell of this batch has grass, so nothing spreads.
    eat({{5, 5}, {6, 5}});
    EXPECT_EQ(Level.GetGrassCollectCount(), 67);
}
