/*
 * Checks the text form of a level in both directions: reading its tables, converting old forms,
 * turning down bad input and writing the level back. Most tests take the playable LevelText,
 * change a few items, read it and look at the resulting fields. Bad input has two outcomes: what
 * makes a level unplayable throws, while a single entry that does not fit is dropped with an error
 * in the log, which LogWatch collects. The writing tests go through SaveStageData, which takes
 * pieces from a board and fills the level's _config. The last test sends the shipped level files
 * through the same reader.
 */
#include <fstream>

#include "LevelFixture.h"
#include "core/GlobalVars.h"
#include "engine/base/Errors.h"
#include "engine/base/Place.h"
#include "leveldata/CapsConfig.h"

namespace {

// Keeps the map's own order, so comparisons with the result also check order; the cast lets enum
// keys and cell numbers share one helper.
std::vector<int> Keys(const auto& map) {
    std::vector<int> keys;
    for (const auto& entry : map) keys.push_back(static_cast<int>(entry.first));
    return keys;
}

// All that a level file can say, as text.
std::string Written(StageData& level) {
    // Saving fills level._config, so the level passed in is changed. StartingBoard shows the
    // level's own pieces, which keeps play out of the text.
    level.SaveStageData(1, false, StartingBoard(level));
    std::string text;
    // Key and value are parted by a blank here and by a tab in LevelText. ReadText takes both, so
    // this text can be read again.
    for (const auto& [key, item] : level._config->Items()) text += key + " " + item.Value + "\n";
    return text;
}

}  // namespace

TEST(LevelFile, ReadsEveryTable) {
    const GridFlag jelly = GridFlag::GenerateCap | GridFlag::Jelly;
    const auto level = LevelText()
                           .Cells({{{0, 0}, GridFlag::Stone3 | GridFlag::Stone6},
                                   {{1, 0}, GridFlag::Chocolate},
                                   {{2, 0}, jelly},
                                   {{3, 0}, GridFlag::JellyDouble}})
                           .Set("UseColorArray", "1")
                           .Set("CollectCount", "3,4,10,0,")
                           .Set("CollectColors", "8,9,10,0,")
                           .Set("PortalArray", "1,0,1,8,1,")
                           .Set("SpecialArray", "0,1,9,1,1,9,")
                           .Set("SpecialNumArray", "0,1,12,")
                           .Set("ColorArray", "4,4,3,")
                           .Set("RandBoxConfig", "1,50,2,50")
                           .Set("Flowers", "55,1,2,3,")
                           .Set("DoorDatas", "33,1,2,3,")
                           .Set("Ropes", "12,1,2|13,3|12,0")
                           .Set("ExtendBirth", "0,0,16|12,7,16|12")
                           .Set("SpecialDrops", "8,2,1,3,5,0,4/6/1#5/0/2,0,0,|8,9,9,9,9,9,0,0,0,|99,1,1,1,1,1,0,")
                           .Set("SpecialAreaGenTypes", "15,3,4,1,0,0,0,")
                           .Set("ColorWeight", "1,1,2,3,")
                           .Read();

    // Both stone flags lie on one cell and their layers add up: 3 + 6 = 9.
    EXPECT_EQ(level->StoneCount, 9);
    EXPECT_EQ(level->SelfGrowBlockCount, 1);
    // A plain jelly counts one and a double jelly two.
    EXPECT_EQ(level->JellyCount, 3);
    // Targets 8 and 9 are counted together, 3 + 4 = 7, while Nut2Count holds the 4 of target 9
    // alone.
    EXPECT_EQ(level->CollectNutCount, 7);
    EXPECT_EQ(level->Nut2Count, 4);
    // SpecialArray puts piece 9 on two cells, and each of them is counted.
    EXPECT_EQ(level->RandBoxCount, 2);
    // Cells are keyed by y * 10 + x, so the entry for x 0, y 1 is found at 10.
    EXPECT_EQ(level->SpecialBlockNum.At(10), 12);
    // One record is reachable from both ends: under 81 for its exit at x 1, y 8 and under 1 for
    // its entrance at x 1, y 0.
    EXPECT_EQ(level->PortalToMap.At(81), level->PortalFromMap.At(1));
    EXPECT_EQ(level->PortalToMap.At(81)->flag, 1);
    EXPECT_EQ(level->ColorArray.At(44), TBlockColor::Blue);
    EXPECT_EQ(level->RandBoxConfig->size(), 4u);
    EXPECT_EQ(level->Flowers.At(55)->at(2), TBlockColor::Blue);
    EXPECT_EQ(*level->RoundDoors.At(33), (std::vector{1, 2, 3}));
    EXPECT_EQ(level->Ropes.At(12)->size(), 2u) << "the first record of a cell holds";
    EXPECT_FALSE(level->ExtendBirths[12]) << "the last record of a cell holds";
    EXPECT_TRUE(level->CheckBirth(0, 0, TSpecialBlock::Nut));
    // The second record for 8 is ignored in favour of the first, and 99 is dropped because it
    // names no known piece.
    EXPECT_EQ(Keys(level->SpecialDrops), (std::vector{8}));
    const SpecialEditorDropConfig& drop = *level->GetSpecialDrop(TSpecialBlock::TimeBomb);
    EXPECT_EQ(drop.maxCount, 3);
    EXPECT_EQ(drop.dropSpace, 5);
    // Relations are split by # and their fields by /, so 4/6/1#5/0/2 gives Yellow a destoryCount
    // of 6 and Red a leftCount of 2.
    EXPECT_EQ(drop.relation.At(TBlockColor::Yellow).destoryCount, 6);
    EXPECT_EQ(drop.relation.At(TBlockColor::Red).leftCount, 2);
    EXPECT_EQ(level->SpecialAreaGenTypes.At(TSpecialBlock::Syrup)->actionType, 4);
    EXPECT_EQ(level->colorWeight.size(), 4u);
}

TEST(LevelFile, ColorsAreReadOnlyWhereTheLevelUsesThem) {
    // The same two items fill their tables in the test above, where UseColorArray is set; here it
    // is missing and they are passed over.
    const auto level = LevelText().Set("ColorArray", "4,4,3,").Set("Flowers", "55,1,2,3,").Read();
    EXPECT_TRUE(level->ColorArray.Empty());
    EXPECT_TRUE(level->Flowers.Empty());
}

TEST(LevelFile, OldFormsAreConverted) {
    LevelText text;
    // A text without a version counts as old, which is what switches the conversions on.
    text.Remove("version")
        .Cells({{{0, 0}, GridFlag::GenerateCap | GridFlag::Birth | GridFlag::FruitBirth},
                {{1, 0}, GridFlag::GenerateCap | GridFlag::Birth | GridFlag::FruitBirth}})
        .Set("ExtendBirth", "1,16")
        .Set("TimeBombCreateSpace", "4")
        .Set("VirusMinCount", "5")
        .Set("SpecialDrops", "12,1,2,3,4,5,0,")
        .Set("NutInitCount", "1");
    const auto level = text.Read();
    // Cell 0 has no ExtendBirth record, so its list is built from the two flags. Cell 1 already
    // has Nut from its record; the flags add only the missing Normal behind it, hence the other
    // order.
    EXPECT_EQ(*level->ExtendBirths[0], (std::vector{TSpecialBlock::Normal, TSpecialBlock::Nut}));
    EXPECT_EQ(*level->ExtendBirths[1], (std::vector{TSpecialBlock::Nut, TSpecialBlock::Normal}));
    EXPECT_EQ(level->GetSpecialDrop(TSpecialBlock::TimeBomb)->dropSpace, 4);
    // VirusMinCount asks for 5, but the SpecialDrops record for 12 already gives 2 and is not
    // overwritten.
    EXPECT_EQ(level->GetSpecialDrop(TSpecialBlock::Virus)->minCount, 2) << "a schedule of the file stays";
    EXPECT_EQ(level->GetSpecialDrop(TSpecialBlock::Nut), nullptr) << "no target asks for nuts";

    // NutInitCount was in the text all along; it becomes a schedule only now that a target asks
    // for nuts.
    const auto nutLevel = text.Set("CollectCount", "2,0,0,0,").Set("CollectColors", "8,0,0,0,").Read();
    EXPECT_EQ(nutLevel->GetSpecialDrop(TSpecialBlock::Nut)->initNum, 1);

    // With version 1 the same old items are ignored: cell 0 gets no birth list from its flags, and
    // TimeBombCreateSpace makes no schedule.
    const auto newLevel = text.Set("version", "1").Read();
    EXPECT_FALSE(newLevel->HasBirth(0, 0));
    EXPECT_EQ(newLevel->GetSpecialDrop(TSpecialBlock::TimeBomb), nullptr);
}

TEST(LevelFile, ReadingAgainLeavesNothingOfTheLastLevel) {
    LevelText old;
    old.Set("version", "0").Set("BeeCount", "3").Set("CollectCount", "9,0,0,0,").Set("CollectColors", "8,0,0,0,");
    old.Cells({{{0, 0}, GridFlag::Stone}, {{1, 0}, GridFlag::Chocolate}}).Set("SpecialArray", "3,3,9,");
    const auto level = old.Read();
    // Reading the same text twice must leave the counts at 1; counters that were not reset first
    // would show 2.
    level->ReadText(old.Text());
    EXPECT_EQ(level->StoneCount, 1);
    EXPECT_EQ(level->SelfGrowBlockCount, 1);
    EXPECT_EQ(level->RandBoxCount, 1);

    // The plain text lacks the items set above, so each of these values has to fall back by
    // itself.
    level->ReadText(LevelText().Text());
    EXPECT_EQ(level->MinBeeCount, 0);
    EXPECT_EQ(level->CollectCount[0], 0);
    EXPECT_FALSE(level->IsNutStage());
    EXPECT_TRUE(level->SpecialBlock.Empty());
}

TEST(LevelFile, RefusesWhatCannotBePlayed) {
    // Each text departs from a playable level in the way its name says. Repeats are treated
    // differently from table to table: a cell given twice in BigGridsArray is refused, whereas
    // Ropes keeps the first record and ExtendBirth the last.
    const std::map<std::string, LevelText> bad{
        {"no file at all", LevelText().Remove("GridDataArray").Remove("StarScore")},
        {"two stars", LevelText().Set("StarScore", "1,2")},
        {"too few cells", LevelText().Set("GridDataArray", "1,1,1,")},
        {"no number", LevelText().Set("StepLimit", "many")},
        {"too many colours", LevelText().Set("ColorCount", "8")},
        {"two colours, whose board never rests", LevelText().Set("ColorCount", "2")},
        {"two colours by weight", LevelText().Set("ColorWeight", "1,1,2,")},
        {"an unknown target",
         LevelText().Set("CollectColors", std::to_string(ToNumber(TBlockColor::MaxCount)) + ",0,0,0,")},
        {"an unknown piece",
         LevelText().Set("SpecialArray", "0,0," + std::to_string(ToNumber(TSpecialBlock::Max)) + ",")},
        {"a cell twice", LevelText().Set("BigGridsArray", "5,1,5,2,")},
        {"half a flower", LevelText().Set("UseColorArray", "1").Set("Flowers", "55,1,2,")},
        {"a short schedule", LevelText().Set("SpecialDrops", "8,1,1,1,1,1")},
        {"broken hidden blocks", LevelText().Set("HiddenBlocks", "{\"hiddenBlocks\":[")},
        {"only holes", LevelText().Set("GridDataArray",
                                       [] {
                                           // The table has its full number of cells, so the
                                           // refusal is due to the lack of a playable cell and not
                                           // to a short table.
                                           std::string cells;
                                           for (int i = 0; i < BoardColumns * BoardRows; ++i) cells += "0,";
                                           return cells;
                                       }())},
    };
    for (const auto& [what, text] : bad) {
        // Starting from a playable level shows that a failed read also takes away the level that
        // was there before.
        const auto level = LevelText().Read();
        // The kind of exception is left open, since a bad number, a short table and broken JSON
        // may fail in different ways.
        EXPECT_ANY_THROW(level->ReadText(text.Text())) << what;
        EXPECT_FALSE(level->IsPlayable()) << what;
    }
    // A missing ColorCount is no error and gives 7, although a written 8 is refused.
    EXPECT_EQ(LevelText().Remove("ColorCount").Read()->ColorCount, 7);
}

TEST(LevelFile, LeavesOutWhatLiesOffTheBoard) {
    LogWatch log;
    const auto level = LevelText()
                           .Set("PortalArray", "0,0,9,0,1,0,1,0,2,1,")
                           .Set("SpecialArray", "-1,0,5,1,1,5,")
                           .Set("TreasureBox", "-7,1,99,1,11,2,")
                           .Set("ExtendBirth", "120,0|9,0|0,0|3,0")
                           .Cells({{{3, 0}, GridFlag::None}})
                           .Read();
    // Cells are numbered y * 10 + x: the portal to x 0, y 2 is kept under 20, and the one leading
    // to x 9 is left out because columns end at 8.
    EXPECT_EQ(Keys(level->PortalToMap), (std::vector{20}));
    EXPECT_EQ(Keys(level->SpecialBlock), (std::vector{11}));
    EXPECT_EQ(Keys(level->TreasureBoxes), (std::vector{11}));
    EXPECT_TRUE(level->HasBirth(0, 0));
    EXPECT_FALSE(level->HasBirth(3, 0)) << "nothing can fall out of a hole";
    // One error comes from the portals, one from SpecialArray, two from TreasureBox and three from
    // ExtendBirth: the cells 120 and 9, and the hole at 3.
    EXPECT_EQ(log.Errors.size(), 7u);
}

TEST(LevelFile, ABlockThatLiesFarOffOrWouldNeverGoIsSkipped) {
    LogWatch log;
    // A paper covers one row per hp, downwards from its position. The first starts far above the
    // board, the second is far too long, and the explosive has no hp that hits could use up.
    const auto level =
        LevelText()
            .Set(
                "specialBlockData",
                R"({"specialBlocks":[[[{"$type":"ScrollPaper,Any","position":{"x":2,"y":-2000000000},"hp":2000000000},)"
                R"({"$type":"ScrollPaper,Any","position":{"x":3,"y":2},"hp":2000000000},)"
                R"({"$type":"Explosive,Any","color":2,"position":{"x":4,"y":4}}]]]})")
            .Read();
    EXPECT_EQ(log.Errors.size(), 2u);
    // Starting in row 2, the paper is cut to the rows that remain, and this is not logged: the two
    // errors belong to the skipped blocks.
    EXPECT_EQ(level->specialBlockData->GetSpecialBlock({3, 2})->hp, BoardRows - 2);
    EXPECT_EQ(level->specialBlockData->GetSpecialBlock({4, 4}), nullptr);
}

TEST(LevelFile, AValueWithABlankIsLogged) {
    LogWatch log;
    // A blank also separates a key from its value, so this line falls into too many parts and the
    // whole item is dropped.
    EXPECT_TRUE(LevelText().Set("ColorWeight", "1, 2, 3,").Read()->colorWeight.empty());
    // Stops the test here if nothing was logged, because the next line reads the first entry.
    ASSERT_EQ(log.Errors.size(), 1u);
    EXPECT_NE(log.Errors[0].find("ColorWeight"), std::string::npos) << log.Errors[0];
}

TEST(LevelFile, AnOldLevelsBeesSurviveBeingWritten) {
    const auto level = LevelText().Remove("version").Set("BeeCount", "3").Read();
    // A fresh level is used, so the 3 can only have come through the written text.
    const auto again = StageData::CreateStageData();
    again->ReadText(Written(*level));
    EXPECT_EQ(again->MinBeeCount, 3);
}

TEST(LevelFile, HiddenAndSpecialBlocksFitTheLevel) {
    LogWatch log;
    LevelText text;
    // Only the first entry is kept. In the second, for example, a block two columns wide cannot
    // fit into a range of one column.
    text.Set("HiddenBlocks",
             R"({"hiddenBlocks":[{"point":{"x":1,"y":1},"range":{"x":3,"y":3},"size":{"x":2,"y":1},"other":1},)"
             R"({"point":{"x":1,"y":1},"range":{"x":1,"y":1},"size":{"x":2,"y":1}},)"
             R"({"point":{"x":0,"y":0},"range":{"x":9,"y":9},"size":{"x":6,"y":6}},)"
             R"({"point":{"x":7,"y":0},"range":{"x":3,"y":1}}]})");
    // The block's own position decides where it lies: the paper is listed in the very first slot
    // but covers x 0 from row 6 on. A null fills the slot of a cell without blocks.
    text.Set("specialBlockData", R"({"specialBlocks":[[[{"$type":"ScrollPaper,Any","position":{"x":0,"y":6},"hp":9}]],)"
                                 R"([null,[{"$type":"Explosive,Any","hp":4,"color":2,"position":{"x":1,"y":1}},)"
                                 R"({"$type":"Grassland,Any","position":{"x":1,"y":1}}]]]})");
    const auto level = text.Read();
    ASSERT_EQ(level->HiddenBlocks->hiddenBlocks.size(), 1u);
    // Each refused hidden block logs one error; shortening the paper adds none.
    EXPECT_EQ(log.Errors.size(), 3u);

    const SpecialBlockData& blocks = *level->specialBlockData;
    const SpecialBlock* paper = blocks.GetSpecialBlock({0, 8});
    ASSERT_NE(paper, nullptr);
    EXPECT_EQ(paper->hp, 3) << "it ends with the board";
    EXPECT_FALSE(level->CheckDropAble(0, 7));
    EXPECT_EQ(blocks.GetSpecialBlock({1, 1})->GetSpecialType(), SpecialType::Explosive)
        << "it answers before the grass";
    EXPECT_TRUE(blocks.HasSameBlock(SpecialType::Grassland, {1, 1}));

    // Rocket is not a known type. Reading still succeeds, just without the block, and the failure
    // goes to the log.
    text.Set("specialBlockData", R"({"specialBlocks":[[[{"$type":"Rocket,Any"}]]]})");
    const auto other = text.Read();
    EXPECT_EQ(other->specialBlockData->GetSpecialBlock({0, 0}), nullptr);
    // The faulty hidden blocks are still in the text and are logged again, so only the last error
    // belongs to the unknown type.
    EXPECT_TRUE(log.Errors.back().starts_with("读取特殊块数据失败：")) << log.Errors.back();
}

TEST(LevelFile, IsWrittenAsItWasRead) {
    // The flags of the first row go with the tables below: cell 4, for instance, has the FishBirth
    // flag and the FishBirth record 4,5. Records and flags have to agree for the level to come
    // back whole.
    const auto level =
        LevelText()
            .Cells({{{0, 0}, GridFlag::Flower},
                    {{1, 0}, GridFlag::JetBottle},
                    {{2, 0}, GridFlag::GenerateCap | GridFlag::TreasureBox},
                    {{3, 0}, GridFlag::GenerateCap | GridFlag::CollectBox},
                    {{4, 0}, GridFlag::GenerateCap | GridFlag::FishBirth},
                    {{5, 0}, GridFlag::GenerateCap | GridFlag::RoundDoor}})
            .Set("UseColorArray", "1")
            .Set("DisableFTUE", "1")
            .Set("CollectCount", "3,4,0,0,")
            .Set("CollectColors", "8,12,0,0,")
            .Set("PortalArray", "1,1,1,8,1,2,2,2,7,0,")
            .Set("TransporterArray", "3,3,4,3,2,4,3,3,3,2,")
            .Set("BigGridsArray", "66,2,")
            .Set("SpecialArray", "3,1,5,4,1,8,")
            .Set("SpecialNumArray", "4,1,9,")
            .Set("RandBoxConfig", "1,50,2,50")
            .Set("Flowers", "0,1,2,3,")
            .Set("JetBottle", "1,6,")
            .Set("TreasureBox", "2,4,")
            .Set("CollectBoxes", "3,2,")
            .Set("FishBirth", "4,5,")
            .Set("DoorDatas", "5,1,2,3,")
            .Set("DoorDatasExtra", "5,1,0,0,")
            .Set("Ropes", "12,1,2|13,3")
            .Set("ExtendBirth", "0,0,16|5,0")
            .Set("SpecialDrops", "8,2,1,3,5,0,4/6/1,0,0,|16,1,1,2,3,0,0,0,")
            .Set("SpecialAreaGenTypes", "15,3,4,1,0,0,0,")
            .Set("ColorWeight", "1,1,2,3,")
            .Set("HiddenBlocks",
                 R"({"hiddenBlocks":[{"point":{"x":1,"y":1},"range":{"x":3,"y":3},"size":{"x":2,"y":1}}]})")
            .Set("specialBlockData",
                 R"({"specialBlocks":[[null,[{"$type":"ScrollPaper,Any","position":{"x":0,"y":1},"hp":2}]],)"
                 R"([null,[{"$type":"PaintBucket,Any","color":2,"position":{"x":1,"y":1}}]]]})")
            .Read();
    const std::string first = Written(*level);
    // These items must come out in exactly this form. In the second schedule the relation of 0 is
    // written as an empty field and the missing last field as 0.
    for (const char* line : {"DisableFTUE 1\n", "PortalArray 1,1,1,8,1,2,2,2,7,0,\n", "SpecialArray 3,1,5,4,1,8,\n",
                             "Flowers 0,1,2,3,\n", "DoorDatas 5,1,2,3,\n", "Ropes 12,1,2|13,3\n", "CollectBoxes 3,2,\n",
                             "SpecialDrops 8,2,1,3,5,0,4/6/1,0,0,|16,1,1,2,3,0,,0,0,\n"})
        EXPECT_NE(first.find(line), std::string::npos) << line << first;

    const auto again = StageData::CreateStageData();
    again->ReadText(first);
    // Comparing two written texts instead of the input allows for harmless changes of form, but
    // anything lost in the second reading shows up.
    EXPECT_EQ(Written(*again), first);
}

TEST(LevelFile, TheWriterTakesPiecesFromTheBoard) {
    // The level text places no pieces, so whatever appears in the piece tables must have come from
    // this board.
    class Board : public StartingBoard {
        using StartingBoard::StartingBoard;
        std::optional<Piece> PieceAt(int x, int y) const override {
            // Only the first two cells of the top row hold a piece, which keeps the expected
            // tables short.
            if (y > 0) return std::nullopt;
            if (x == 0) return Piece{TSpecialBlock::Nut, TBlockColor::None, TBlockColor::None, 4};
            if (x == 1) return Piece{TSpecialBlock::Virus, TBlockColor::None, TBlockColor::Blue, 0};
            return std::nullopt;
        }
    };
    const auto level = LevelText().Set("UseColorArray", "1").Set("SpecialDrops", "16,1,2,3,4,0,0,").Read();
    GlobalVars::CurStageNum = 480;
    CapsConfig::TotalStageCount = 480;
    level->SaveStageData(480, false, Board(*level));
    // The nut at x 0 is missing from SpecialArray, yet its count of 4 is written. The virus gets a
    // count too, although it is 0.
    EXPECT_EQ(level->_config->GetStringValue("SpecialArray"), "1,0,12,");
    EXPECT_EQ(level->_config->GetStringValue("SpecialNumArray"), "0,0,4,1,0,0,");
    EXPECT_EQ(level->_config->GetStringValue("ColorArray"), "0,0,0,1,0,3,");
    EXPECT_EQ(level->_config->GetStringValue("NutStep"), "4");
    EXPECT_EQ(level->_config->GetStringValue("BeeCount"), "0");

    // The same _config is filled a second time, so the NutStep written for stage 480 has to
    // disappear and not just stay unwritten.
    GlobalVars::CurStageNum = 481;
    level->SaveStageData(481, false, Board(*level));
    EXPECT_FALSE(level->_config->Items().Contains("NutStep"));
    // Both values are static and would otherwise carry over into later tests of the same run.
    GlobalVars::CurStageNum = 1;
    CapsConfig::TotalStageCount = 180;
}

// Every level that comes with the game can be read without a complaint, and has what its targets ask for.
TEST(LevelFile, ShippedLevelsAreSound) {
    int count = 0;
    for (const auto& file : std::filesystem::directory_iterator(engine::InProject("assets/levels"))) {
        // A new watch for each file keeps the errors of one level from being blamed on the next.
        LogWatch log;
        std::ifstream stream(file.path());
        const std::string text(std::istreambuf_iterator<char>(stream), {});
        const auto level = StageData::CreateStageData();
        ASSERT_NO_THROW(level->ReadText(text)) << file.path();
        // The message is built only when the check fails, so Errors[0] is never read from an empty
        // list.
        EXPECT_TRUE(log.Errors.empty()) << file.path() << ": " << log.Errors[0];
        EXPECT_GT(level->StepLimit, 0) << file.path();
        EXPECT_TRUE(0 < level->StarScore[0] && level->StarScore[0] < level->StarScore[1] &&
                    level->StarScore[1] < level->StarScore[2])
            << file.path();
        for (int slot = 0; slot < StageData::CollectSlots; ++slot) {
            // Jelly and stone targets must match what lies on the board: a higher number could not
            // be reached from it, and a lower one would leave some over.
            if (level->CollectColors[slot] == TBlockColor::Jelly) {
                EXPECT_EQ(level->CollectCount[slot], level->JellyCount) << file.path();
            }
            if (level->CollectColors[slot] == TBlockColor::Stone) {
                EXPECT_EQ(level->CollectCount[slot], level->StoneCount) << file.path();
            }
        }
        ++count;
    }
    // Without this an empty folder would pass, because the loop would check nothing.
    EXPECT_GE(count, 4);
}
