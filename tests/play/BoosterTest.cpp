// Boosters before and during a level.
#include "core/GlobalVars.h"
#include "leveldata/CapsConfig.h"
#include "play/AimedItems.h"
#include "play/BoardTouches.h"
#include "play/LevelScore.h"
#include "play/LevelTest.h"
#include "play/StartBoosters.h"

namespace {

class BoosterTest : public LevelTest {
protected:
    ~BoosterTest() override {
        GlobalVars::StartStageItem.fill(PurchasedItem::None);
        GlobalVars::FreeStartStageItem = PurchasedItem::None;
    }
    void Start(std::initializer_list<PurchasedItem> chosen, const char* rows = CalmBoard,
               const std::function<void(StageData&)>& change = {}) {
        GlobalVars::StartStageItem.fill(PurchasedItem::None);
        std::ranges::copy(chosen, GlobalVars::StartStageItem.begin());
        auto level = Draw(rows);
        Target(*level, TBlockColor::Red, 99);
        if (change) change(*level);
        game.Start(level, 1);
    }
    int Count(TSpecialBlock special) const {
        int count = 0;
        for (const Position cell : BoardGeometry::UsedCells()) {
            const LogicBlock* block = game.Logic.m_blockArea.GetBlock(cell);
            count += block != nullptr && block->special == special;
        }
        return count;
    }
};

TEST_F(BoosterTest, ChosenOnesAreTakenFromTheInventory) {
    player.items = {{PurchasedItem::ItemPreGame_PlusStep, 2},
                    {PurchasedItem::ItemPreGame_AddBomb, 1},
                    {PurchasedItem::ItemPreGame_ExtraScore, 1}};
    Start({PurchasedItem::ItemPreGame_PlusStep, PurchasedItem::ItemPreGame_AddBomb,
           PurchasedItem::ItemPreGame_ExtraScore});
    EXPECT_EQ(game.MovesLeft(), 23);
    EXPECT_EQ(Count(TSpecialBlock::Bomb), 1);
    EXPECT_EQ(Count(TSpecialBlock::XBomb), 1);
    EXPECT_EQ(player.items[PurchasedItem::ItemPreGame_PlusStep], 1);
    EXPECT_EQ(player.items[PurchasedItem::ItemPreGame_AddBomb], 0);
    EXPECT_EQ(player.items[PurchasedItem::ItemPreGame_ExtraScore], 0);
    game.Logic.Score->AddProgress(50, {0, 0});
    EXPECT_EQ(game.Logic.GetProgress(), 60);

    // What isn't owned does nothing.
    Start({PurchasedItem::ItemPreGame_AddBomb});
    EXPECT_EQ(Count(TSpecialBlock::Bomb), 0);
    EXPECT_EQ(game.MovesLeft(), 20);
}

TEST_F(BoosterTest, WhatFindsNoPlaceComesBack) {
    player.items = {{PurchasedItem::ItemPreGame_AddEatColor, 1}};
    Start({PurchasedItem::ItemPreGame_AddEatColor}, "R- G- B-\nG- B- R-\nP- R- Y-");
    EXPECT_EQ(player.items[PurchasedItem::ItemPreGame_AddEatColor], 1);
}

TEST_F(BoosterTest, AStageWithoutColourBombsTakesTheOthers) {
    CapsConfig::StagesWithoutColorBomb = {0};  // the stage that levels from files play
    player.items = {{PurchasedItem::ItemPreGame_AddEatColor, 1}, {PurchasedItem::ItemPreGame_PlusStep, 1}};
    Start({PurchasedItem::ItemPreGame_AddEatColor, PurchasedItem::ItemPreGame_PlusStep});
    CapsConfig::StagesWithoutColorBomb.clear();
    EXPECT_EQ(Count(TSpecialBlock::Rainbow), 0);
    EXPECT_EQ(player.items[PurchasedItem::ItemPreGame_AddEatColor], 1);
    EXPECT_EQ(game.MovesLeft(), 23);
}

TEST_F(BoosterTest, ALevelWithoutAMoveLimitGetsNone) {
    player.items = {{PurchasedItem::ItemPreGame_PlusStep, 1}};
    Start({PurchasedItem::ItemPreGame_PlusStep}, CalmBoard,
          [](StageData& level) { level.StepLimit = level.ConstStepLimit = 0; });
    EXPECT_EQ(game.Logic.PlayingStageData.StepLimit, 0);
    EXPECT_FALSE(game.Logic.CheckLimit());
    EXPECT_EQ(player.items[PurchasedItem::ItemPreGame_PlusStep], 1);
}

TEST_F(BoosterTest, PiecesThatWereWonWaitForTheEndOfATutorial) {
    const auto begin = [&] {
        Start({});
        game.Logic.bHaveFtue = true;
        game.Logic.Boosters->AddStartPieces({TSpecialBlock::Bomb, TSpecialBlock::XBomb});
        EXPECT_EQ(Count(TSpecialBlock::Bomb), 0);
    };
    begin();  // the level ends before that
    Start({});
    game.Logic.Boosters->AddAfterTutorial();
    EXPECT_EQ(Count(TSpecialBlock::Bomb), 0);
    begin();
    game.Logic.bHaveFtue = false;
    game.Logic.Boosters->AddAfterTutorial();
    EXPECT_EQ(Count(TSpecialBlock::Bomb), 1);
    EXPECT_EQ(Count(TSpecialBlock::XBomb), 1);
}

// A big grid leaves few cells for them.
TEST_F(BoosterTest, BigGridsSwallowNone) {
    for (int seed = 1; seed <= 10; ++seed) {
        player.items = {{PurchasedItem::ItemPreGame_AddBomb, 1}};
        GlobalVars::StartStageItem[0] = PurchasedItem::ItemPreGame_AddBomb;
        auto level = Draw("P G B\nG B Y\nB Y P");
        Target(*level, TBlockColor::Red, 99);
        level->BigGridsMap.Add(0, 0);
        game.Start(level, seed);
        EXPECT_EQ(Count(TSpecialBlock::Bomb), 1) << seed;
        EXPECT_EQ(Count(TSpecialBlock::XBomb), 1) << seed;
    }
}

TEST_F(BoosterTest, AChosenOneShowsItselfWhereItsPieceIsByThen) {
    player.items = {{PurchasedItem::ItemPreGame_AddBomb, 1}};
    GlobalVars::StartStageItem[0] = PurchasedItem::ItemPreGame_AddBomb;
    auto level = Draw(CalmBoard);
    Target(*level, TBlockColor::Red, 99);
    game.Begin(level, 1);
    game.Logic.Touches->OnTouchEnd(0, {});
    GameBlockArea& board = game.Logic.m_blockArea;
    for (const Position cell : BoardGeometry::UsedCells())
        if (board.GetBlock(cell)->special == TSpecialBlock::Bomb) {
            board.ExchangeBlock(cell, {cell.x == 0 ? 6 : 0, cell.y});
            break;
        }
    Frames(180);  // their icons come in
    for (const Position cell : BoardGeometry::UsedCells()) {
        GameBlock& block = *board.GetGameBlock(cell);
        const PieceName shown = block.SpriteName;
        block.RefreshBlockSprite();
        EXPECT_EQ(std::string_view(shown), std::string_view(block.SpriteName)) << cell.x << " " << cell.y;
    }
}

TEST_F(BoosterTest, TheHammerTellsWhetherItHit) {
    Start({}, CalmBoard, [](StageData& level) {
        level.AddFlag(1, 1, GridFlag::Stone2 | GridFlag::NotGenerateCap);
        level.ClearFlag(1, 1, GridFlag::GenerateCap);
        level.ColorArray.Remove(Position::ToInt(1, 1));
        level.SpecialBlock.Add(Position::ToInt(0, 0), TSpecialBlock::Flame);
    });
    StageData& level = game.Logic.PlayingStageData;
    EXPECT_TRUE(game.Logic.Items->CanHammerEat({1, 1}));
    EXPECT_TRUE(game.Logic.Items->HammerEat({1, 1}));
    EXPECT_TRUE(level.CheckFlag(1, 1, GridFlag::Stone));
    EXPECT_FALSE(game.Logic.Items->HammerEat({0, 0}));

    const LogicBlock* piece = At(6, 5);
    EXPECT_TRUE(game.Logic.Items->HammerEat({6, 5}));
    game.RunToRest();
    EXPECT_NE(At(6, 5), piece);
    EXPECT_EQ(game.MovesLeft(), 20);
}

// The hammer strikes when the move is over and viruses and chocolate are about to spread.
TEST_F(BoosterTest, NothingHangsWhenTheHammerStrikesBetweenTwoTurns) {
    for (const bool hasVirus : {false, true}) {
        Start({}, CalmBoard, [hasVirus](StageData& level) {
            if (hasVirus) {
                level.SpecialBlock.Add(Position::ToInt(0, 0), TSpecialBlock::Virus);
                return;
            }
            level.AddFlag(0, 0, GridFlag::Chocolate | GridFlag::NotGenerateCap);
            level.ClearFlag(0, 0, GridFlag::GenerateCap);
            level.ColorArray.Remove(Position::ToInt(0, 0));
        });
        game.Logic.MoveSelected({3, 4}, {3, 5});
        for (int frame = 0; frame < 600 && game.Logic.GetCurSpecialEffect() != TSpecialEffect::EInfectEffect; ++frame)
            game.Frame();
        ASSERT_EQ(game.Logic.GetCurSpecialEffect(), TSpecialEffect::EInfectEffect);
        EXPECT_TRUE(game.Logic.Items->HammerEat({0, 0}));
        EXPECT_TRUE(game.RunToRest()) << (hasVirus ? "virus" : "chocolate");
    }
}

TEST_F(BoosterTest, AVirusThatTheHammerSplitsNoLongerCounts) {
    Start({}, CalmBoard,
          [](StageData& level) { level.SpecialBlock.Add(Position::ToInt(0, 0), TSpecialBlock::FissionVirus); });
    ASSERT_TRUE(game.Logic.Items->HammerEat({0, 0}));
    Frames(120);  // it shakes first
    EXPECT_EQ(Count(TSpecialBlock::Virus), 2);
    EXPECT_EQ(game.Logic.m_blockArea.GetSpecialCounter(TSpecialBlock::FissionVirus).currentCount(), 0);
}

TEST_F(BoosterTest, TheExchangeItemSwapsAnyTwoPieces) {
    Start({});
    const LogicBlock* first = At(0, 0);
    const LogicBlock* second = At(4, 3);
    int spent = 0;
    game.Logic.Items->SelectFirstExchangeBlock({0, 0});
    game.Logic.Items->SelectSecondExchangeBlock({4, 3}, [&] { ++spent; });
    Frames(80);  // five cells take 1.5 s
    EXPECT_EQ(spent, 0);
    Frames(20);
    EXPECT_EQ(spent, 1);
    EXPECT_EQ(At(0, 0), second);
    EXPECT_EQ(At(4, 3), first);
    EXPECT_EQ(game.MovesLeft(), 20);
    // The next swap is an ordinary one again.
    game.RunToRest();
    ASSERT_TRUE(game.Swap({3, 4}, {3, 5}));
    EXPECT_EQ(game.MovesLeft(), 19);
}

TEST_F(BoosterTest, TheExchangeItemMovesThePieceThatWearsTheMark) {
    Start({});
    const LogicBlock* marked = At(0, 0);
    int spent = 0;
    const auto exchangeWith = [&](Position second) {
        game.Logic.Items->SelectSecondExchangeBlock(second, [&] { ++spent; });
        Frames(120);
        ASSERT_TRUE(game.RunToRest());
    };
    game.Logic.Items->SelectFirstExchangeBlock({0, 0});
    ASSERT_TRUE(game.Logic.Items->HammerEat({0, 1}));
    ASSERT_TRUE(game.RunToRest());
    ASSERT_EQ(At(0, 1), marked);
    EXPECT_EQ(game.Logic.Items->FirstSelectedExchangePos(), Position(0, 1));
    exchangeWith({4, 3});
    EXPECT_EQ(At(4, 3), marked);
    EXPECT_EQ(spent, 1);

    game.Logic.Items->SelectFirstExchangeBlock({0, 0});
    ASSERT_TRUE(game.Logic.Items->HammerEat({0, 0}));
    ASSERT_TRUE(game.RunToRest());
    exchangeWith({4, 3});
    EXPECT_EQ(At(4, 3), marked) << "the marked piece is gone";
    EXPECT_EQ(spent, 1);
}

TEST_F(BoosterTest, TheHammerStrikesAnewInACascadeAndIsNotSpentOnNothing) {
    Start({}, CalmBoard, [](StageData& level) { level.SpecialBlock.Add(Position::ToInt(0, 0), TSpecialBlock::Syrup); });
    game.Logic.m_blockArea.EatBlock({0, 0});
    ASSERT_FALSE(At(0, 0)->IsEating());
    EXPECT_TRUE(game.Logic.Items->HammerEat({0, 0}));
    EXPECT_TRUE(At(0, 0)->IsEating());
    EXPECT_FALSE(game.Logic.Items->HammerEat({0, 0}));

    ASSERT_TRUE(game.Logic.Items->HammerEat({6, 5}));
    for (int frame = 0; frame < 60 && (At(6, 5) == nullptr || !At(6, 5)->IsDroping()); ++frame) game.Frame();
    EXPECT_FALSE(game.Logic.Items->HammerEat({6, 5})) << "it falls past the hammer";
    EXPECT_TRUE(game.RunToRest());
}

TEST_F(BoosterTest, TheColourBombItemTakesOneColour) {
    Start({});
    game.Logic.Items->ItemEatAColor(TBlockColor::Red);
    Frames(90);
    EXPECT_EQ(game.LastEvents().Eaten[ToNumber(TBlockColor::Red)], 3);
    EXPECT_TRUE(game.RunToRest());
}

}  // namespace
