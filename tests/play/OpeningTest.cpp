// Openings that a designer has drawn. The game takes them as they are, so what it ensures for the others is looked
// after here.
#include "engine/base/Place.h"
#include "play/LevelTest.h"
#include "play/ShownSwaps.h"

namespace {

class OpeningTest : public LevelTest {
protected:
    bool HasMatch() {
        MatchCells cells;
        MatchResult match;
        return std::ranges::any_of(
            PositionsInUse(), [&](Position cell) { return game.Logic.m_blockArea.CheckEatLine(cell, cells, match); });
    }
    static std::vector<Position> PositionsInUse() {
        std::vector<Position> cells;
        for (const Position cell : BoardGeometry::UsedCells()) cells.push_back(cell);
        return cells;
    }
};

TEST_F(OpeningTest, DrawnOnesAreCalmAndOfferTheirSwaps) {
    int drawn = 0;
    for (const auto& file : std::filesystem::directory_iterator(engine::InProject("assets/levels"))) {
        const std::string name = file.path().stem();
        const std::vector<BoardMove> swaps = ShownSwaps(file.path());
        const bool isDrawn = Read(name)->UseColorArray != 0;
        drawn += isDrawn;
        EXPECT_TRUE(isDrawn || swaps.empty()) << name << " shows a swap that chance may take away";
        for (int seed = 1; isDrawn && seed <= 5; ++seed) {
            SCOPED_TRACE(name + " with seed " + std::to_string(seed));
            const std::shared_ptr<StageData> level = Read(name);
            game.Start(level, level->Seed != 0 ? level->Seed : seed);
            EXPECT_EQ(game.LastEvents().Points, 0) << "it has a line";
            EXPECT_FALSE(game.LastEvents().Shuffled) << "it has no move";
            for (const BoardMove& swap : swaps) {
                const int moves = game.MovesLeft();
                EXPECT_TRUE(game.Swap(swap.from, swap.to));
                if (game.LevelOutcome() != LevelRunner::Outcome::Running) break;
                EXPECT_EQ(game.MovesLeft(), moves - 1) << "nothing matches";
            }
        }
    }
    EXPECT_GT(drawn, 10);
}

TEST_F(OpeningTest, NothingMatchesInOpenDoors) {
    for (int seed = 1; seed <= 20; ++seed) {
        auto level = Draw(CalmBoard);
        level->UseColorArray = 0;
        level->ColorCount = 4;
        Target(*level, TBlockColor::Red, 99);
        for (const int cell : {11, 12, 21, 22, 14, 15, 24, 25}) {
            const Position door = Position::CreatePosition(cell);
            level->AddFlag(door.x, door.y, GridFlag::RoundDoor);
            level->RoundDoors.Add(cell, std::make_shared<std::vector<int>>(std::initializer_list<int>{1, 2, 2}));
        }
        game.Start(level, seed);
        EXPECT_EQ(game.LastEvents().Points, 0) << seed;
    }
}

// A file may promise drawn colours and name none, or ask for a seventh, which has no picture.
TEST_F(OpeningTest, ABoardOpensFullAndInColoursThatCanBeSeen) {
    for (const int colors : {5, 7}) {
        auto level = Draw(CalmBoard);
        level->ColorArray.Clear();
        level->ColorCount = colors;
        Target(*level, TBlockColor::Red, 99);
        game.Begin(level, 1);
        for (const Position cell : PositionsInUse()) {
            ASSERT_NE(At(cell.x, cell.y), nullptr) << cell.x << " " << cell.y;
            EXPECT_LE(At(cell.x, cell.y)->m_color, TBlockColor::Cyan);
        }
    }
}

TEST_F(OpeningTest, ADrawnNutHasNoColour) {
    auto level = Draw(CalmBoard);
    level->ExtendBirths[0] = {TSpecialBlock::Normal, TSpecialBlock::Nut};
    level->SpecialDrops.Add(TSpecialBlock::Nut, std::make_shared<SpecialEditorDropConfig>(SpecialEditorDropConfig{
                                                    .initNum = 1, .minCount = 1, .relation = {}}));
    Target(*level, TBlockColor::Nut1, 1);
    level->CountNutTargets();
    game.Start(level, 1);
    ASSERT_EQ(At(0, 0)->special, TSpecialBlock::Nut);
    EXPECT_EQ(At(0, 0)->m_color, TBlockColor::None);
}

}  // namespace
