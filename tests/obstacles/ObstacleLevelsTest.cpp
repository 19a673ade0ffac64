// Plays the levels in tests/levels: one for each obstacle, and one for each pair of special pieces.
#include <gtest/gtest.h>

#include "engine/base/Log.h"
#include "engine/base/Place.h"
#include "engine/services/Files.h"
#include "leveldata/CapsConfig.h"
#include "obstacles/BoardEffects.h"
#include "obstacles/TimeBombTurns.h"
#include "play/LevelRunner.h"

namespace {

const std::filesystem::path Root = engine::InProject();

std::shared_ptr<StageData> Read(const std::string& name) {
    std::shared_ptr<StageData> level = StageData::CreateStageData();
    level->ReadText(*engine::Files::Read(Root / "tests" / "levels" / (name + ".txt")));
    return level;
}

class ObstacleLevels : public testing::Test {
protected:
    void SetUp() override {
        engine::Log::SetSink([this](engine::Log::Level level, std::string_view message) {
            if (level == engine::Log::Level::Error) m_errors.emplace_back(message);
        });
    }
    void TearDown() override {
        engine::Log::SetSink({});
        for (const std::string& error : m_errors) ADD_FAILURE() << error;
    }

    void Start(const std::string& name, int seed = 1) { Game.Start(Read(name), seed); }
    GameArea& Board() { return Game.Logic.m_blockArea; }
    LogicBlock* At(int x, int y) { return Board().m_blocks[x][y]; }
    StageData& Level() { return Game.Logic.PlayingStageData; }
    int CountPieces(TSpecialBlock special) {
        int count = 0;
        for (const Position cell : BoardGeometry::AllCells()) {
            const LogicBlock* block = Board().GetBlock(cell);
            count += block != nullptr && block->special == special;
        }
        return count;
    }
    int CountCells(GridFlag flag) {
        int count = 0;
        for (const Position cell : BoardGeometry::AllCells()) count += Level().CheckFlag(cell.x, cell.y, flag);
        return count;
    }
    // Whether a piece believes to stand on another cell than it does.
    bool HasStrayPiece() {
        for (const Position cell : BoardGeometry::AllCells())
            if (Board().GetBlock(cell) != nullptr && Board().GetBlock(cell)->Cell() != cell) return true;
        return false;
    }
    // Makes hinted moves until the condition holds; false when the level ends before.
    bool PlayUntil(const std::function<bool()>& condition) {
        while (Game.LevelOutcome() == LevelRunner::Outcome::Running) {
            if (condition()) return true;
            if (!Game.SwapByHint()) return false;
        }
        return condition();
    }

    LevelRunner Game{Root / "assets"};

private:
    std::vector<std::string> m_errors;
};

TEST_F(ObstacleLevels, FireBurnsWhatItHasReached) {
    Start("Flames");
    Board().ExchangeBlock({4, 7}, {4, 1});
    static_cast<GameBlock*>(At(4, 1))->flameRiseCount = 2;  // to the torch, and burn there
    ASSERT_TRUE(Board().ProcessFlamesRise());
    const double start = Board().CurTime;
    const float rise = SilentLevelView(AnimationLengths(Root / "assets")).GetDuration("FlameRiseNew");
    while (At(3, 0) == nullptr || !At(3, 0)->IsEating()) Game.Frame();
    EXPECT_GT(rise, 0);
    EXPECT_GE(At(3, 0)->m_eatStartTime - start, rise + CapsConfig::Flame_EffectFlyDuration);
    EXPECT_GT(At(3, 8)->m_eatStartTime, At(3, 0)->m_eatStartTime);
}

}  // namespace

// Every level comes to its end and can be won, the same seed gives the same game, and no piece loses its place.
TEST_F(ObstacleLevels, EachIsPlayedToItsEndTwiceAlike) {
    int levels = 0;
    for (const auto& file : std::filesystem::directory_iterator(Root / "tests" / "levels")) {
        const std::string name = file.path().stem();
        ++levels;
        int won = 0;
        for (int seed = 1; seed <= 5; ++seed) {
            std::array<int, 2> scores{};
            for (int& score : scores) {
                Start(name, seed);
                PlayUntil([&] { return HasStrayPiece(); });
                ASSERT_NE(Game.LevelOutcome(), LevelRunner::Outcome::Running)
                    << name << " with seed " << seed << (HasStrayPiece() ? " has a stray piece" : " is stuck");
                score = Game.Logic.GetProgress();
            }
            EXPECT_EQ(scores[0], scores[1]) << name << " with seed " << seed;
            won += Game.LevelOutcome() == LevelRunner::Outcome::Won;
        }
        EXPECT_EQ(won > 0, name != "Endless") << name;
    }
    EXPECT_GT(levels, 30);
}

// What a pair clears at least, on a full board: the special pieces that it must reach, and the pieces around them.
TEST_F(ObstacleLevels, PairsOfSpecialsClearWhatTheyPromise) {
    const std::map<std::string, int> least{
        {"LineColumn", 15},  // a row and a column
        {"LineBomb", 39},    // three rows and three columns
        {"LineX", 15},      {"BombBomb", 30}, {"BombX", 20},      {"XX", 12},        {"FlyFly", 3},
        {"FlyLine", 8},     {"FlyBomb", 8},   {"FlyX", 5},        {"ColorLine", 30}, {"ColorBomb", 30},
        {"ColorX", 30},     {"ColorFly", 20}, {"ColorColor", 79},  // everything
    };
    for (const auto& [pair, pieces] : least) {
        Start("Pair" + pair);
        const int steps = Level().StepLimit;
        ASSERT_TRUE(Game.Swap({4, 4}, {5, 4})) << pair;
        int cleared = 0;
        for (int color = 1; color <= 6; ++color) cleared += Game.LastEvents().Cleared[color];
        EXPECT_GE(cleared, pieces) << pair;
        EXPECT_EQ(Level().StepLimit, steps - 1) << pair;
    }
}

TEST_F(ObstacleLevels, SyrupOfTheOpeningBoardLooksWhole) {
    const std::shared_ptr<StageData> level = Read("Syrup");
    const auto schedule = std::make_shared<SpecialEditorDropConfig>();
    schedule->initNum = 20;
    level->SpecialDrops.Set(TSpecialBlock::Syrup, schedule);
    Game.Start(level, 1);
    EXPECT_GE(CountPieces(TSpecialBlock::Syrup), 20);
    for (const Position cell : BoardGeometry::AllCells()) {
        const GameBlock* block = Game.Logic.m_blockArea.GetGameBlock(cell);
        if (block == nullptr || block->special != TSpecialBlock::Syrup) continue;
        EXPECT_EQ(std::string_view(block->SpriteName), "Syrup_2") << cell.x << " " << cell.y;
    }
}

TEST_F(ObstacleLevels, ChocolateGrowsAfterMovesThatAteNone) {
    Start("Chocolate");
    int grown = 0, spared = 0;
    PlayUntil([&, before = 0]() mutable {
        const int now = CountCells(GridFlag::Chocolate);
        const int eaten = Game.LastEvents().Cleared[ToNumber(TBlockColor::SelfGrowBlock)];
        if (before > 0 && eaten == 0) {
            EXPECT_EQ(now, before + 1);
            ++grown;
        } else if (before > 0) {
            EXPECT_LT(now, before);
            ++spared;
        }
        before = now;
        return now == 0;
    });
    EXPECT_GT(grown, 0);
    EXPECT_GT(spared, 0);
}

TEST_F(ObstacleLevels, BubblesChangeTheirColourWithEveryMove) {
    Start("ColorBubbles");
    std::map<LogicBlock*, TBlockColor> colors;
    for (const Position cell : BoardGeometry::AllCells())
        if (LogicBlock* block = Board().GetBlock(cell); block->special == TSpecialBlock::ColorBubble)
            colors[block] = block->m_color;
    ASSERT_GT(colors.size(), 2u);
    ASSERT_TRUE(Game.SwapByHint());
    int kept = 0;
    for (const Position cell : BoardGeometry::AllCells()) {
        LogicBlock* block = Board().GetBlock(cell);
        if (block->special != TSpecialBlock::ColorBubble || !colors.contains(block)) continue;
        EXPECT_NE(block->m_color, colors[block]);
        ++kept;
    }
    EXPECT_GT(kept, 0);
}

TEST_F(ObstacleLevels, DoorsOpenAndCloseOnTheirSchedule) {
    Start("RoundDoors");
    const Position door = Game.Logic.m_blockArea.Host().m_roundDoorPos[0];
    const GridData& state = Board().Grid(door);
    for (int move = 0; move < 6; ++move) {
        const bool wasOpen = state.doorOpen;
        const int left = (wasOpen ? state.doorOpenRound : state.doorCloseRound) - state.doorRound;
        ASSERT_TRUE(Game.SwapByHint());
        EXPECT_EQ(state.doorOpen, left <= 1 ? !wasOpen : wasOpen) << "move " << move;
        const LogicBlock* block = Board().GetBlock(door);
        EXPECT_TRUE(block == nullptr || (block->CurState() == BlockState::Locked) != state.doorOpen) << "move " << move;
    }
}

// A belt carries every piece on; nothing on it is doubled or lost.
TEST_F(ObstacleLevels, BeltsCarryTheirPiecesOneCellOn) {
    Start("ConveyorBelts");
    std::map<int, LogicBlock*> before;
    for (const auto& [from, link] : Level().TransporterFromMap) before[from] = Board().GetBlock(link->from);
    ASSERT_TRUE(Game.SwapByHint());
    int carried = 0;
    for (const auto& [from, link] : Level().TransporterFromMap) carried += Board().GetBlock(link->to) == before[from];
    EXPECT_GT(carried, static_cast<int>(before.size()) / 2);
    std::set<LogicBlock*> pieces;
    for (const Position cell : BoardGeometry::AllCells())
        EXPECT_TRUE(Board().GetBlock(cell) == nullptr || pieces.insert(Board().GetBlock(cell)).second);
}

TEST_F(ObstacleLevels, TimeBombsCountDownAndLoseTheLevel) {
    Start("TimeBombs");
    const auto lowest = [&] {
        int count = 1000;
        for (const Position cell : BoardGeometry::AllCells())
            if (const LogicBlock* block = Board().GetBlock(cell); block->special == TSpecialBlock::TimeBomb)
                count = std::min(count, block->TimeBombCountDown);
        return count;
    };
    const int before = lowest();
    ASSERT_TRUE(Game.SwapByHint());
    EXPECT_EQ(lowest(), before - 1);
    for (const Position cell : BoardGeometry::AllCells())
        if (LogicBlock* block = Board().GetBlock(cell); block->special == TSpecialBlock::TimeBomb)
            block->TimeBombCountDown = 1;
    while (Game.LevelOutcome() == LevelRunner::Outcome::Running && Game.SwapByHint()) {
    }
    EXPECT_EQ(Game.LevelOutcome(), LevelRunner::Outcome::Lost);
    EXPECT_EQ(Game.Logic.GetFailReason(), TGameFailReason::TimeBombIsBombed);
    Game.Logic.TimeBombs->AddTimeBombCountDownStep(5);
    EXPECT_EQ(lowest(), 5);
}

// Viruses move but never multiply; a splitting one makes two.
TEST_F(ObstacleLevels, VirusesSpreadByMoving) {
    Start("FissionViruses");
    const auto all = [&] { return CountPieces(TSpecialBlock::Virus) + CountPieces(TSpecialBlock::FissionVirus); };
    ASSERT_EQ(all(), 2);
    ASSERT_TRUE(PlayUntil([&] { return CountPieces(TSpecialBlock::Virus) > 0; }));
    EXPECT_EQ(all(), 2 + CountPieces(TSpecialBlock::Virus) / 2);
}

TEST_F(ObstacleLevels, ExplosivesCountTheEatenPiecesOfTheirColour) {
    Start("Explosives");
    const auto explosives = [&] {
        std::vector<SpecialBlock*> found;
        for (const auto& column : Level().specialBlockData->specialBlocks)
            for (const auto& list : column)
                for (const auto& block : list) found.push_back(block.get());
        return found;
    };
    SpecialBlock* first = explosives().at(0);
    const int before = first->hp;
    int eaten = 0;
    while (eaten == 0) {
        ASSERT_TRUE(Game.SwapByHint());
        eaten = Game.LastEvents().Eaten[ToNumber(first->color)];
    }
    // The piece that a match turns into a special counts too.
    EXPECT_TRUE(explosives().size() < 2 || first->hp <= before - eaten);
    EXPECT_EQ(Board().GetBlock(first->position), nullptr) << "it keeps its cell empty";
}

TEST_F(ObstacleLevels, ScrollPapersHoldWhatTheyCover) {
    Start("ScrollPapers");
    SpecialBlock* paper = Level().specialBlockData->GetSpecialBlock({1, 3});
    ASSERT_NE(paper, nullptr);
    const std::vector<Position> covered = paper->points;
    for (const Position cell : covered) EXPECT_EQ(Board().GetBlock(cell)->CurState(), BlockState::Locked);
    ASSERT_TRUE(PlayUntil([&] { return paper->hp < static_cast<int>(covered.size()); }));
    EXPECT_EQ(static_cast<int>(paper->points.size()), paper->hp);
    EXPECT_NE(Board().GetBlock(covered.back())->CurState(), BlockState::Locked) << "the lowest cell is freed first";
}

TEST_F(ObstacleLevels, HiddenBlocksAreFoundWhenTheirJellyIsGone) {
    Start("HiddenBlocks");
    const auto& blocks = Level().HiddenBlocks->hiddenBlocks;
    const size_t count = blocks.size();
    ASSERT_GT(count, 1u);
    ASSERT_TRUE(PlayUntil([&] {
        for (const HiddenBlock& block : blocks) {
            int jelly = 0;
            for (const Position cell : BoardGeometry::AllCells())
                jelly += block.InSize(cell.x, cell.y) &&
                         Level().CheckFlag(cell.x, cell.y, GridFlag::Jelly | GridFlag::JellyDouble);
            EXPECT_EQ(jelly, block.coverCount);
            EXPECT_GT(jelly, 0);
        }
        return blocks.size() < count;
    }));
    EXPECT_EQ(Level().CollectCount[0], static_cast<int>(count - blocks.size()));
}

// The level editor draws a range from corner to corner.
TEST_F(ObstacleLevels, AHiddenBlocksRangeLiesOnTheBoardAndBesideTheOthers) {
    Start("HiddenBlocks");
    Level().GridData[8][0] = 0;
    HiddenBlock block;
    EXPECT_TRUE(block.SetRange(3, 1, 0, 0, Level()));
    EXPECT_EQ(block.range, Position(4, 2));
    EXPECT_FALSE(block.SetRange(3, 1, 3, 2, Level())) << "over the range of another";
    EXPECT_FALSE(block.SetRange(7, 0, 8, 0, Level())) << "over a hole";
    EXPECT_EQ(block.point, Position(0, 0));

    Level().HiddenBlocks->AddBlock(block);
    EXPECT_FALSE(block.SetRange(0, 0, 0, 0, Level()));
    EXPECT_TRUE(Level().HiddenBlocks->DestroyBlock(2, 1));
    EXPECT_FALSE(Level().HiddenBlocks->DestroyBlock(2, 1));
}

TEST_F(ObstacleLevels, AFullBottlePaintsThreePiecesAlsoWhenFewAreLeft) {
    for (int seed = 1; seed <= 10; ++seed) {
        Start("JetBottles", seed);
        Board().Grid(Position::CreatePosition(Level().JetBottles.begin()->first)).hp = 0;
        int others = 0;
        for (const Position cell : BoardGeometry::AllCells())
            if (LogicBlock* block = Board().GetBlock(cell); block != nullptr && ++others > 4)
                block->m_color = TBlockColor::Cyan;
        Game.Logic.m_blockArea.Host().SetSpecialEffectState(TSpecialEffect::EJetBloom, 0);
        while (!Game.Logic.Effects->HasActed()) Game.Frame();
        int painted = 0;
        for (const Position cell : BoardGeometry::AllCells())
            painted += Board().GetBlock(cell) != nullptr && Board().GetBlock(cell)->IsJetBlock;
        EXPECT_EQ(painted, 3) << "seed " << seed;
    }
}

TEST_F(ObstacleLevels, ABigGridIsHitFromNextDoorFromItsFirstMoveOn) {
    Start("BigGrids");
    const int life = Board().Grid({2, 2}).hp;
    // A red line above the grid's upper cells.
    for (int x = 1; x <= 3; ++x) {
        LogicBlock& block = *At(x, 1);
        block.special = TSpecialBlock::Normal;
        block.m_color = TBlockColor::Red;
    }
    ASSERT_TRUE(Board().EatLine({2, 1}));
    EXPECT_EQ(Board().Grid({2, 2}).hp, life - 1);
}
