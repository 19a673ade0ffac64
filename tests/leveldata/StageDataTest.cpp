/*
 * Checks StageData as an object: its empty state, the flags of a cell, where pieces can fall, and
 * what copying shares or separates. Most levels are read from a LevelText and then queried or
 * copied with CopyStageData. A copy may be changed during play, so its tables must be its own, and
 * a reused target must lose what it held before. With a second argument of true, the copy takes
 * its targets from GlobalVars::CurStageData, which therefore has to be set first.
 */
#include "LevelFixture.h"
#include "core/GlobalVars.h"
#include "engine/base/Errors.h"

TEST(StageData, ANewLevelIsEmpty) {
    const auto level = StageData::CreateStageData();
    // Cells are keyed y * 10 + x, so the last one, x 8, y 8, is 88; a hundred slots cover that
    // range with gaps.
    EXPECT_EQ(level->ExtendBirths.size(), 100u);
    EXPECT_FALSE(level->HasBirth(8, 8));
    EXPECT_FALSE(level->IsPlayable());
    EXPECT_EQ(level->LoadedStageNum, -1);
}

TEST(StageData, FlagsOfOneCell) {
    const auto level = StageData::CreateStageData();
    level->AddFlag(3, 4, GridFlag::RoundDoor | GridFlag::Jelly);
    EXPECT_TRUE(level->CheckFlag(3, 4, GridFlag::RoundDoor | GridFlag::Stone)) << "any flag of the mask will do";
    EXPECT_FALSE(level->CheckFlag(3, 4, GridFlag::CollectBox));
    // An empty mask has no flag in common with a cell, so the answer is no, even for a cell that
    // has flags.
    EXPECT_FALSE(level->CheckFlag(3, 4, GridFlag::None));
    level->ClearFlag(3, 4, GridFlag::RoundDoor);
    EXPECT_FALSE(level->CheckFlag(3, 4, GridFlag::RoundDoor));
    EXPECT_TRUE(level->CheckFlag(3, 4, GridFlag::Jelly));
    // A position off the board is an error and not just a no, and the same holds for births.
    EXPECT_THROW(level->CheckFlag(9, 0, GridFlag::Jelly), engine::Error);
    EXPECT_THROW(level->HasBirth(0, -1), engine::Error);
}

TEST(StageData, WherePiecesMayFall) {
    struct Doors : LevelBoard {
        bool open = false;
        bool IsDoorOpen(int, int) const override { return open; }
    } doors;
    const auto level = LevelText()
                           .Cells({{{0, 0}, GridFlag::Stone4},
                                   {{1, 0}, GridFlag::GenerateCap | GridFlag::Cage},
                                   {{2, 0}, GridFlag::GenerateCap | GridFlag::RoundDoor}})
                           .Set("DoorDatas", "2,1,1,1,")
                           .Read();
    // A cell with stone or a cage blocks falling, whatever a board says.
    EXPECT_FALSE(level->CheckDropAble(0, 0));
    EXPECT_FALSE(level->CheckDropAble(1, 0));
    EXPECT_TRUE(level->CheckDropAble(2, 0)) << "without a board the door stands as it starts";
    EXPECT_TRUE(level->CheckDropAble(3, 0));
    // The level keeps only a pointer. The doors are declared before the level and so outlive it.
    level->Board = &doors;
    EXPECT_FALSE(level->CheckDropAble(2, 0));
    doors.open = true;
    EXPECT_TRUE(level->CheckDropAble(2, 0));
}

TEST(StageData, AJellyOverAnotherCountsThree) {
    LogWatch log;
    const auto level = LevelText().Cells({{{5, 6}, GridFlag::Jelly | GridFlag::JellyDouble}}).Read();
    // The overlap is reported but still counted, as 1 + 2.
    EXPECT_EQ(level->GetJellyCount(), 3);
    ASSERT_EQ(log.Errors.size(), 1u);
    // ReadText is given no stage number, so the message names the current global one.
    EXPECT_EQ(log.Errors[0], "Jelly overlap on 5 6 in stage" + std::to_string(GlobalVars::CurStageNum));
}

TEST(StageData, ACopyPlaysWithoutTouchingItsSource) {
    const auto level = LevelText()
                           .Set("PortalArray", "0,0,0,8,1,5,0,5,8,1,1,0,1,8,1,")
                           .Set("ExtendBirth", "0,0,16")
                           .Set("CollectBoxes", "3,2,")
                           .Set("CollectCount", "2,6,0,0,")
                           .Set("CollectColors", "9,20,0,0,")
                           .Set("ColorWeight", "1,2,3,")
                           .Read();
    const auto copy = StageData::CreateStageData();
    // Leaves the target with an old entry and a removed one, to show that neither disturbs the
    // order taken from the source.
    copy->PortalToMap.Add(1, nullptr);
    copy->PortalToMap.Add(2, nullptr);
    copy->PortalToMap.Remove(1);
    copy->CopyStageData(*level, false);

    std::vector<int> portals;
    for (const auto& [cell, portal] : copy->PortalToMap) portals.push_back(cell);
    // The exits are in the order of PortalArray, 80, 85, 81; sorting by cell would put 81 second.
    EXPECT_EQ(portals, (std::vector{80, 85, 81})) << "the order is part of the level";
    EXPECT_EQ(copy->PortalToMap.At(80), level->PortalToMap.At(80)) << "the records are shared";
    EXPECT_EQ(copy->Nut2Count, 2);
    EXPECT_TRUE(copy->HasSpecialCollect);

    copy->CollectBoxes[3] = 1;
    copy->PortalToMap.Remove(80);
    // Empties the list itself, not just the slot, so the source keeps its birth only if the lists
    // were copied as well.
    copy->ExtendBirths[0]->clear();
    copy->colorWeight.clear();
    copy->AddFlag(0, 0, GridFlag::Stone);
    EXPECT_EQ(level->CollectBoxes.At(3), 2);
    EXPECT_TRUE(level->PortalToMap.Contains(80));
    EXPECT_TRUE(level->HasBirth(0, 0));
    EXPECT_EQ(level->colorWeight.size(), 3u);
    EXPECT_FALSE(level->CheckFlag(0, 0, GridFlag::Stone));
}

TEST(StageData, AReusedCopyKeepsNothingOfTheLastLevel) {
    const auto rich = LevelText()
                          .Set("RandBoxConfig", "1,50")
                          .Set("CollectCount", "6,0,0,0,")
                          .Set("CollectColors", "20,0,0,0,")
                          .Set("HiddenBlocks", R"({"hiddenBlocks":[{"point":{"x":1,"y":1},"range":{"x":3,"y":3}}]})")
                          .Read();
    const auto copy = StageData::CreateStageData();
    // The first copy fills the target with things the plain level lacks, so the second one has to
    // clear them and not merely skip them.
    copy->CopyStageData(*rich, false);
    EXPECT_TRUE(copy->HiddenBlocks->InRange(3, 3));
    copy->CopyStageData(*LevelText().Read(), false);
    EXPECT_EQ(copy->HiddenBlocks, nullptr);
    EXPECT_FALSE(copy->RandBoxConfig);
    EXPECT_FALSE(copy->HasSpecialCollect);
}

TEST(StageData, ASnapshotAsksForWhatTheLoadedLevelAsks) {
    GlobalVars::CurStageData = LevelText().Set("CollectCount", "5,0,0,0,").Set("CollectColors", "8,0,0,0,").Read();
    const auto playing = StageData::CreateStageData();
    playing->CopyStageData(*GlobalVars::CurStageData, false);
    // Only the playing copy is lowered; the loaded level still asks for 5.
    playing->CollectCount[0] = 3;  // collected so far
    const auto snapshot = StageData::CreateStageData();
    snapshot->CopyStageData(*playing, true);
    // The 5 comes from the loaded level and not from the 3 in the source, and the nut count
    // follows it.
    EXPECT_EQ(snapshot->CollectCount[0], 5);
    EXPECT_EQ(snapshot->CollectNutCount, 5);
    // The level is held by a global, so it is released here for the tests that follow.
    GlobalVars::CurStageData.reset();
}

TEST(StageData, AClearedLevelCanStillBeCopied) {
    const auto level = LevelText().Set("ExtendBirth", "0,0").Read();
    level->Clear();
    EXPECT_EQ(level->NutMaxCount, 0);
    // Clear takes the contents away but keeps the move limit.
    EXPECT_EQ(level->StepLimit, 20);
    LogWatch log;
    const auto copy = StageData::CreateStageData();
    copy->CopyStageData(*level, false);
    // One error is logged for each of the 9 x 9 cells, whose birth lists are gone; the copy is
    // completed all the same.
    EXPECT_EQ(log.Errors.size(), 81u);
    EXPECT_FALSE(copy->HasBirth(0, 0));
    // The grid is still there after Clear, so pieces can fall in the copy.
    EXPECT_TRUE(copy->CheckDropAble(0, 0));
}
