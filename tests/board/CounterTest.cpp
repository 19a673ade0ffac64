// Which pieces drop when.
#include <gtest/gtest.h>

#include "board/TestBoard.h"

namespace {

struct Schedule {
    const char* name;
    SpecialEditorDropConfig config;
    const char* granted;  // by request, one a move: y or -
};

TEST(DropSchedule, GrantsAsTheLevelSays) {
    const auto config = [](int initNum, int dropSpace, int minCount, int maxCount, int spaceCount) {
        SpecialEditorDropConfig it;
        it.initNum = initNum;
        it.dropSpace = dropSpace;
        it.minCount = minCount;
        it.maxCount = maxCount;
        it.spaceCount = spaceCount;
        return it;
    };
    // One piece every third move: three requests are refused, the fourth is granted, and three
    // moves later the seventh. With spaceCount 2 the fourth and fifth are granted, and the gap
    // counts from the fifth, so the eighth and ninth follow.
    const Schedule schedules[] = {
        {"nothing set", config(0, 0, 0, 0, 0), "-----"},
        {"two at any time", config(0, 0, 2, 0, 0), "yy---"},
        {"three from the start, in spite of the gap", config(3, 9, 0, 0, 0), "yyy--"},
        {"one every third move", config(0, 3, 0, 0, 0), "---y--y"},
        {"two in a row every third move", config(0, 3, 0, 0, 2), "---yy--yy"},
        {"at most one", config(0, 1, 0, 1, 0), "-y---"},
    };
    for (const Schedule& it : schedules) {
        SCOPED_TRACE(it.name);
        TestBoard board("_");
        board.Level().SpecialDrops.Set(TSpecialBlock::Bomb, std::make_shared<SpecialEditorDropConfig>(it.config));
        SpecialCounter& counter = board.area->GetSpecialCounter(TSpecialBlock::Bomb);
        std::string granted;
        // Each request uses up a move, since the gaps are measured in moves.
        for (size_t i = 0; i < std::strlen(it.granted); ++i, --board.Level().StepLimit) {
            const bool grant = counter.Gen();
            // Gen doesn't count what it grants. Without this, minCount 2 would never be used up
            // and would go on granting.
            if (grant) ++counter.dropDownCount;
            granted += grant ? 'y' : '-';
        }
        EXPECT_EQ(granted, it.granted);
    }
}

TEST(DropSchedule, WaitsForOtherColours) {
    TestBoard board("_");
    auto config = std::make_shared<SpecialEditorDropConfig>();
    // So large that only the relation to red can hold a bomb back.
    config->minCount = 99;
    config->relation[TBlockColor::Red].destoryCount = 10;
    board.Level().SpecialDrops.Set(TSpecialBlock::Bomb, config);
    SpecialCounter& bombs = board.area->GetSpecialCounter(TSpecialBlock::Bomb);
    GameCounter& reds = board.area->GetGameCounter(TBlockColor::Red);
    // Ten isn't enough: more than destoryCount must be gone. The grant at 11 then becomes the new
    // start, so the next request is refused.
    reds.SetTotalDestoryCount(10);
    EXPECT_FALSE(bombs.Gen());
    reds.SetTotalDestoryCount(11);
    EXPECT_TRUE(bombs.Gen());
    EXPECT_FALSE(bombs.Gen()) << "the count starts again";
}

TEST(DropSchedule, TheOpeningBoardAvoidsLines) {
    TestBoard board("R R _\n_ _ _");
    // Only red is offered, and it would complete R R R, so another colour is laid instead.
    board.Level().colorWeight = {TBlockColor::Red};
    ASSERT_TRUE(board.area->CreateBlock(2, 0, -1, true));
    EXPECT_EQ(board.area->GetBlock({2, 0})->m_color, TBlockColor::Cyan);

    TestBoard stuck("R R _ G G\n. . P . .\n. . P . .");
    stuck.Level().ColorCount = 1;
    // Purple would complete the column below. With a single colour there is nothing to turn to, so
    // CreateBlock answers false.
    stuck.Level().colorWeight = {TBlockColor::Purple};
    EXPECT_FALSE(stuck.area->CreateBlock(2, 0, -1, true));
}

TEST(CollectIndex, TheFirstTargetThatFitsCounts) {
    struct Case {
        const char* piece;
        std::vector<TBlockColor> targets;
        int index;
    };
    // `R|` counts both as red and as a line bomb; the lower slot wins, so its index changes with
    // the order of the targets. -1 means that no target fits.
    const Case cases[] = {
        {"R", {TBlockColor::LineBomb, TBlockColor::Red}, 1},   {"R|", {TBlockColor::Red, TBlockColor::LineBomb}, 0},
        {"R|", {TBlockColor::Blue, TBlockColor::LineBomb}, 1}, {"m", {TBlockColor::Nut2, TBlockColor::Red}, 0},
        {"W", {TBlockColor::Red, TBlockColor::ColorBomb}, 1},  {"G", {TBlockColor::Red}, -1},
    };
    for (const Case& it : cases) {
        SCOPED_TRACE(it.piece);
        TestBoard board(it.piece);
        for (size_t slot = 0; slot < it.targets.size(); ++slot)
            board.Target(static_cast<int>(slot), it.targets[slot], 9);
        EXPECT_EQ(board.area->GetBlock({0, 0})->CollectIndex, it.index);
    }
}

}  // namespace
