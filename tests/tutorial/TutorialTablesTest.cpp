// What the tables of tutorials and stories may say, and what the shipped ones do.
#include "engine/base/Place.h"
#include "engine/services/Files.h"
#include "leveldata/ConfigFixture.h"
#include "play/LevelRunner.h"
#include "tutorial/DialogData.h"
#include "tutorial/FtueScript.h"

class TutorialTablesTest : public ConfigTest {};

TEST_F(TutorialTablesTest, StepsHoldWhatIsSaidThen) {
    // The columns are step, name, text, the two cells of the swap and the highlighted cells. After
    // them may follow the picture, the kind of highlight, the positions of text and picture, the
    // object to point to and the window to wait for. Rows must be in the order of their steps: the
    // last one returns to step 0 after step 2 and is dropped.
    Texts["FTUE7"] =
        "// a comment\n"
        "0 Swap Move_the_fox! 1,2 1,3 3,4,5\n"
        "0 Full Look_here 4,4 4,5 1,1,2,2 Coin 2 1,4 PlayBtn UIStageInfo\n"
        "0 Broken Nine 1,9 1,8 None\n"
        "2 Tap Up_there None None None None 3\n"
        "0 Late Too_late None None None\n";
    FtueScript script;
    ASSERT_TRUE(script.Load("FTUE7"));
    // Loading alone starts nothing; the tutorial runs from the first GoTo() that succeeds.
    EXPECT_FALSE(script.HasFtue());
    ASSERT_TRUE(script.GoTo(0));
    const FTUEData swap = *script.Entry();
    EXPECT_EQ("Move the fox! ", swap.dialog);
    EXPECT_EQ(Position(1, 3), swap.to);
    // "3,4,5" holds one pair and a number left over: 3,4 becomes a cell and the 5 is dropped.
    EXPECT_EQ(std::vector{Position(3, 4)}, swap.highLightPosList);
    EXPECT_TRUE(swap.bHighLightBlock && !swap.bHighLightBackground);
    // These are the values of columns that the row leaves out: no picture, text position 0,
    // picture position 9.
    EXPECT_EQ("None 0 9", swap.pic + " " + std::to_string(swap.dialogPos) + " " + std::to_string(swap.picturePos));

    ASSERT_TRUE(script.GoOn());
    const FTUEData full = *script.Entry();
    EXPECT_TRUE(full.bHighLightBlock && full.bHighLightBackground);
    EXPECT_EQ(1, full.dialogPos);
    EXPECT_EQ(4, full.picturePos);
    EXPECT_EQ("Coin PlayBtn UIStageInfo", full.pic + " " + full.pointToObject + " " + full.waitForWindow);
    // The broken row, and the one that comes after its step has ended, are left out.
    EXPECT_FALSE(script.GoOn());

    script.EndStep();
    // A step that has ended can't be entered again, and step 1 has no rows. Both calls fail
    // without harming the script, since step 2 can still be reached.
    EXPECT_FALSE(script.GoTo(0));
    EXPECT_FALSE(script.GoTo(1));
    EXPECT_FALSE(script.HasStepAfter(2));
    ASSERT_TRUE(script.GoTo(2));
    // The 3 in the eighth column picks a part of the display to highlight instead of cells, so the
    // highlight of blocks stays off.
    EXPECT_EQ(FTUEData::CollectBottle, script.Entry()->hightLightUI);
    EXPECT_FALSE(script.Entry()->bHighLightBlock || script.Entry()->HasSwap());
    script.Finish();
    EXPECT_FALSE(script.HasFtue() || script.GoTo(2));
}

TEST_F(TutorialTablesTest, TheSecondGroupHasTextsOfItsOwn) {
    Texts["FTUE5"] = "0 Plain Hello None None None\n";
    Texts["FTUE5B"] = "0 Other Hello None None None\n";
    Texts["FTUE6"] = "0 Plain Hello None None None\n";
    const auto nameIn = [](int group, const char* file) {
        // The group is global and decides which text is read, so it must be set before Load(); the
        // test puts it back to 0 at its end.
        GlobalVars::ABTest.Assume(group);
        FtueScript script;
        return script.Load(file) && script.GoTo(0) ? script.Name() + " " + script.Entry()->FTUEName : "";
    };
    EXPECT_EQ("FTUE5 Plain", nameIn(0, "FTUE5"));
    // Group 1 reads FTUE5B, yet the script keeps the name FTUE5. FTUE6 has no such second text, so
    // the same group gets the plain one.
    EXPECT_EQ("FTUE5 Other", nameIn(1, "FTUE5"));
    EXPECT_EQ("FTUE6 Plain", nameIn(1, "FTUE6"));
    EXPECT_EQ("", nameIn(1, "FTUE8"));
    GlobalVars::ABTest.Assume(0);
}

TEST_F(TutorialTablesTest, StoriesAreToldAtTheirMoment) {
    // Each row is stage, moment, group of lines and background. Stage 6 has two rows for the same
    // moment, and the first one wins. Group 9 has no lines, so stage 7 has no story.
    Texts["DialogEvent"] = "6 1 1 None\n7 1 9 None\n6 1 2 None\n8 0 2 Hills\n";
    Texts["Dialog"] =
        "1 L dog None None 2,255,0,0,3-4,Thunder 1.5 你_好 #Hello  there_dog\n"
        "1 L dog None None 9 0 x #No such effect\n"
        "2 B dog chick Coin None 0\n"
        "1 R dog None None None 0 x #Too late\n";
    GameEnviroment::Instance().CurLanguage = Language::English;
    const DialogTables english;
    EXPECT_EQ(1, english.FindEvent(6, DialogTriggerPos::StageEnd)->dialogGroupNum);
    EXPECT_EQ(nullptr, english.FindEvent(6, DialogTriggerPos::StageStart));
    EXPECT_EQ(nullptr, english.FindEvent(7, DialogTriggerPos::StageEnd)) << "a story without lines is none";
    EXPECT_EQ("Hills", english.FindEvent(8, DialogTriggerPos::StageStart)->backPic);

    ASSERT_EQ(1u, english.FindLines(1)->size());
    const DialogData& line = english.FindLines(1)->front();
    // Underscores become blanks, and the two blanks in the row stay two.
    EXPECT_EQ("Hello  there dog", line.content);
    EXPECT_EQ(1.5f, line.waitTime);
    EXPECT_TRUE(line.Speaks(ActiveHead::Left) && !line.Speaks(ActiveHead::Right));
    ASSERT_EQ(2u, line.effects.size());
    EXPECT_EQ(engine::Color(1, 0, 0), line.effects[0].ColorParam());
    EXPECT_EQ(3, line.effects[0].SpeedParam());
    EXPECT_EQ("Thunder", line.effects[1].effectCaseParam[0]);
    EXPECT_TRUE(english.FindLines(2)->front().Speaks(ActiveHead::Right));

    GameEnviroment::Instance().CurLanguage = Language::Chinese;
    // The tables are built anew after the change of language, and the same row now gives its other
    // text.
    EXPECT_EQ("你 好", DialogTables().FindLines(1)->front().content);
}

std::shared_ptr<StageData> ReadLevel(int stage) {
    const std::string file = engine::InProject("assets/levels/Level") + std::to_string(stage) + ".txt";
    std::shared_ptr<StageData> level = StageData::CreateStageData();
    // value() throws when the file can't be read, so a missing level stops the test instead of
    // being played empty.
    level->ReadText(engine::Files::Read(file).value());
    return level;
}

// The player is shown a swap and makes it: it must do what is said.
TEST(ShippedTutorials, TheirSwapsMakeMatches) {
    LevelRunner game(engine::InProject("assets"));
    int swaps = 0;
    for (int stage = 1; stage <= CapsConfig::TotalStageCount; ++stage) {
        FtueScript tutorial;
        if (!tutorial.Load("FTUE" + std::to_string(stage))) continue;
        // The swap has to work for several seeds, not by the luck of one board.
        for (const int seed : {1, 2, 3}) {
            game.Start(ReadLevel(stage), seed);
            // The same script serves all three seeds, and EndStep() has closed its steps in the
            // round before.
            tutorial.Restart();
            for (int move = 0; tutorial.GoTo(move); ++move) {
                // Rows of a step that only talk are passed over until one has a swap or the step
                // has no more rows.
                while (!tutorial.Entry()->HasSwap() && tutorial.GoOn()) {
                }
                const FTUEData& entry = *tutorial.Entry();
                // Without a swap to copy, the test can't know the board that the next step
                // expects, so it goes on with the next seed.
                if (!entry.HasSwap()) break;
                const int left = game.MovesLeft();
                // A swap that matches costs exactly one move, so the count must have gone down by
                // one.
                EXPECT_TRUE(game.Swap(entry.from, entry.to) && game.MovesLeft() == left - 1)
                    << "stage " << stage << ", move " << move << ", seed " << seed;
                tutorial.EndStep();
                ++swaps;
            }
        }
    }
    // Without this the test would pass even if no tutorial could be loaded.
    EXPECT_GT(swaps, 0);
}
