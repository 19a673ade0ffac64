// The level editor without its window: brushes, undo, and games on a drawn board.
#include "boardview/BoardOverlays.h"
#include "core/ConfigOperator.h"
#include "editor/ChosenBrush.h"
#include "editor/LevelEditor.h"
#include "engine/base/TemporaryFolder.h"
#include "engine/services/Device.h"
#include "engine/services/Files.h"
#include "leveldata/CapsConfig.h"
#include "leveldata/LevelFixture.h"
#include "play/LevelTest.h"

namespace {

// Joins an editor to the game of LevelTest. The brush lives in static fields of ChosenBrush, so
// the helpers set what their brush needs before they tap, and a test that sets other fields must
// mind that they last beyond the tap.
class LevelEditorTest : public LevelTest {
protected:
    LevelEditorTest() { game.Logic.SetEditor(&editor); }
    ~LevelEditorTest() override { editor.Forget(); }

    void Open(std::shared_ptr<StageData> level) {
        // The game has the level before the editor opens, since the editor draws on the board that
        // is being played.
        game.Start(std::move(level), 1);
        editor.Open();
    }
    void Tap(TEditState brush, Position cell) {
        ChosenBrush::EditState = brush;
        editor.OnTap(cell);
    }
    void Color(Position cell, TBlockColor color) {
        ChosenBrush::EditingColor = color;
        Tap(TEditState::ChangeColor, cell);
    }
    void Special(Position cell, TSpecialBlock kind) {
        ChosenBrush::EditingSpecial = kind;
        Tap(TEditState::ChangeSpecial, cell);
    }
    void Flags(Position cell, GridFlag flags) {
        // Turned off here because a test may have left it on, and the same EditStageGrid tap would
        // then draw a birth too.
        ChosenBrush::IsEditingBirth = false;
        ChosenBrush::EditingGrid = static_cast<int64_t>(flags);
        Tap(TEditState::EditStageGrid, cell);
    }
    // What can be seen of the board.
    std::string Seen() const {
        std::string text;
        for (const Position cell : BoardGeometry::AllCells()) {
            const LogicBlock* block = At(cell.x, cell.y);
            text += std::to_string(game.Logic.PlayingStageData.GridData[cell.x][cell.y]) + ":";
            if (block != nullptr)
                text += std::to_string(ToNumber(block->m_color)) + "/" + std::to_string(ToNumber(block->special));
            text += " ";
        }
        return text;
    }

    LevelEditor editor;
};

TEST_F(LevelEditorTest, WhatWasDrawnStaysWhateverIsPlayedOnIt) {
    auto level = Draw(CalmBoard);
    Target(*level, TBlockColor::Red, 99);
    Open(level);
    // A line of three stands until a game begins.
    for (int x = 0; x < 3; ++x) Color({x, 0}, TBlockColor::Cyan);
    Frames(120);
    const std::string drawn = Seen();
    // The cyan line at x 0 to 2 is still there after 120 frames, so drawing alone does not clear
    // it.
    ASSERT_EQ(At(1, 0)->m_color, TBlockColor::Cyan);

    game.Logic.MoveSelected({3, 4}, {3, 5});
    Frames(300);
    EXPECT_NE(Seen(), drawn);
    // The last thing drawn was a cyan piece, yet this undo removes the play and not that piece:
    // the board equals the picture taken after drawing.
    editor.CtrlZ();
    EXPECT_EQ(Seen(), drawn);

    game.Logic.EndIntro();
    Tap(TEditState::Eat, {5, 5});
    Frames(300);
    EXPECT_NE(Seen(), drawn);
    // This cell is cyan already, so the tap adds no difference of its own and the board can be
    // compared with the drawn one.
    Color({0, 0}, TBlockColor::Cyan);
    EXPECT_EQ(Seen(), drawn) << "the next brush finds the drawn board";
}

TEST_F(LevelEditorTest, UndoTakesBackOneChangeAfterTheOther) {
    Open(Draw(CalmBoard));
    // Holds the untouched board first and then one picture after each change, so four changes
    // leave five pictures.
    std::vector<std::string> boards{Seen()};
    ChosenBrush::EditDir = {TDirection::EDir_Right};
    const std::function<void()> changes[] = {
        [&] {
            Color({0, 0}, TBlockColor::Red);
        },
        [&] {
            Special({1, 1}, TSpecialBlock::Bomb);
        },
        [&] {
            Flags({2, 2}, GridFlag::None);
        },
        [&] {
            Flags({3, 3}, GridFlag::Stone3 | GridFlag::NotGenerateCap);
        },
    };
    for (const auto& change : changes) {
        change();
        // Each change must show in the picture, otherwise the undo checks below would pass without
        // proving a thing.
        EXPECT_NE(Seen(), boards.back());
        boards.push_back(Seen());
    }
    // The newest picture equals the present board, so it is dropped before the first undo. Four
    // undos then meet the pictures at index 3, 2, 1 and 0, and the loop ends when the list is
    // empty.
    for (boards.pop_back(); !boards.empty(); boards.pop_back()) {
        editor.CtrlZ();
        EXPECT_EQ(Seen(), boards.back());
    }
    EXPECT_FALSE(editor.HasEdits());
    Tap(TEditState::EditRope, {3, 4});
    // A rope on the right side of {3, 4} is also the left side of {4, 4}. The drawing is checked
    // from the neighbour and the undo from the tapped cell, so both ends are covered.
    EXPECT_TRUE(game.Logic.m_blockArea.HasRopes(4, 4, TDirection::EDir_Left));
    editor.CtrlZ();
    EXPECT_FALSE(game.Logic.m_blockArea.HasRopes(3, 4, TDirection::EDir_Right));
}

TEST_F(LevelEditorTest, ABrushThatFailsChangesNothing) {
    Open(Draw(CalmBoard));
    const std::string drawn = Seen();
    // Right alone would fit, but up from row 0 leaves the board. The brush fails as a whole: no
    // rope for the right side stays behind, and there is no edit to undo.
    ChosenBrush::EditDir = {TDirection::EDir_Right, TDirection::EDir_Up};
    Tap(TEditState::EditRope, {3, 0});
    EXPECT_TRUE(editor.Drawn().Ropes.Empty());
    EXPECT_EQ(Seen(), drawn);
    EXPECT_FALSE(editor.HasEdits());
}

TEST_F(LevelEditorTest, ThePiecesOfACellFollowItsFlags) {
    Open(Draw(CalmBoard));
    const auto has = [&](int x, int y, GridFlag flag) { return editor.Drawn().CheckFlag(x, y, flag); };
    Flags({0, 0}, GridFlag::None);
    EXPECT_EQ(At(0, 0), nullptr);
    // Painting the hole with GenerateCap brings a piece back. It must not complete a line with its
    // neighbours, and the Jelly flag adds one to the count of that type.
    Flags({0, 0}, GridFlag::GenerateCap | GridFlag::Jelly);
    ASSERT_NE(At(0, 0), nullptr);
    EXPECT_FALSE(game.Logic.m_blockArea.IsHaveLine({0, 0}));
    EXPECT_EQ(editor.GetBlockTypeCount(TBlockColor::Jelly), 1);

    Flags({1, 1}, GridFlag::GenerateCap | GridFlag::Cage);
    EXPECT_EQ(At(1, 1)->CurState(), BlockState::Locked);
    Flags({2, 1}, GridFlag::Flower | GridFlag::NotGenerateCap);
    EXPECT_EQ(game.Logic.m_blockArea.Grid({2, 1}).flowerColor.Count(), 3);
    // A flower cell starts with three colors, and each tap sets the next one in turn. The order
    // and the doubled red are kept.
    for (const TBlockColor color : {TBlockColor::Red, TBlockColor::Blue, TBlockColor::Red}) Color({2, 1}, color);
    // The keys of cells here follow 10 * y + x, so {2, 1} is 12.
    EXPECT_EQ(*editor.Drawn().Flowers.At(12), (std::vector{TBlockColor::Red, TBlockColor::Blue, TBlockColor::Red}));

    // The brush gets its own copy, so the entry in CapsConfig is not shared with the board.
    ChosenBrush::EditingBigGrid = std::make_shared<BigGridData>(*CapsConfig::GetBigGridData(0));
    Flags({3, 3}, GridFlag::BigBlock | GridFlag::NotGenerateCap);
    EXPECT_EQ(At(3, 3), nullptr);
    EXPECT_EQ(editor.GetBlockTypeCount(TBlockColor::BigGrid1), 1);
    EXPECT_NE(game.Logic.m_blockArea.Grid({3, 3}).bigGridData, nullptr);
    // Painting plain flags over the big block undoes everything it brought: the flag and its count
    // go, and a piece stands in the cell again.
    Flags({3, 3}, GridFlag::GenerateCap);
    EXPECT_NE(At(3, 3), nullptr);
    EXPECT_FALSE(has(3, 3, GridFlag::BigBlock));
    EXPECT_EQ(editor.GetBlockTypeCount(TBlockColor::BigGrid1), 0);

    // A birth behind a stone.
    ChosenBrush::IsEditingBirth = true;
    ChosenBrush::EditExtendSpecialBirth = {TSpecialBlock::Normal};
    ChosenBrush::EditingGrid = static_cast<int64_t>(GridFlag::Stone | GridFlag::NotGenerateCap);
    Tap(TEditState::EditStageGrid, {5, 0});
    EXPECT_EQ(At(5, 0), nullptr);
    EXPECT_TRUE(editor.Drawn().ExtendBirths[5].has_value());
    // The field is static, so the birth is taken out before other brushes are used.
    ChosenBrush::EditExtendSpecialBirth.clear();

    ChosenBrush::EditDir = {TDirection::EDir_Right};
    Tap(TEditState::EditRope, {4, 5});
    // Flags also ends the birth brush here, so the cell becomes a hole and nothing else.
    Flags({4, 5}, GridFlag::None);
    EXPECT_TRUE(editor.Drawn().Ropes.Empty()) << "a hole has none, and its neighbour none towards it";
}

TEST_F(LevelEditorTest, PortalsTakeTwoTaps) {
    Open(Draw(CalmBoard));
    ChosenBrush::EditingPortal = std::make_shared<Portal>();
    ChosenBrush::EditingPortal->flag = Portal::Visible;
    // The first tap names the entry and the second the exit. The comma operator runs them in that
    // order.
    const auto link = [&](Position from, Position to) {
        Tap(TEditState::EditPortal, from), Tap(TEditState::EditPortal, to);
    };
    link({0, 5}, {0, 5});
    EXPECT_TRUE(editor.Drawn().PortalToMap.Empty());
    // Pieces fall towards larger y, so one that leaves at row 5 and returns at row 1 of the same
    // column would come round again.
    link({0, 5}, {0, 1});
    EXPECT_TRUE(editor.Drawn().PortalToMap.Empty()) << "pieces would fall for ever";
    link({0, 5}, {6, 0});
    EXPECT_EQ(editor.Drawn().PortalToMap.At(6)->from, Position(0, 5));
    // What fills the cell takes neither end away.
    Flags({0, 5}, GridFlag::Cage);
    EXPECT_TRUE(editor.Drawn().CheckFlag(0, 5, GridFlag::PortalStart));
    // Tapping the exit is enough to delete the portal; its entry goes from PortalFromMap with it.
    Tap(TEditState::DelPortal, {6, 0});
    EXPECT_TRUE(editor.Drawn().PortalFromMap.Empty());
    ChosenBrush::EditingPortal = nullptr;
}

TEST_F(LevelEditorTest, AHiddenBlockFitsItsRangeAndItsCovers) {
    auto level = StageData::CreateStageData();
    // Every cell is covered with jelly, so it is the range and the size that limit the hidden
    // block here.
    for (const Position cell : BoardGeometry::AllCells())
        level->AddFlag(cell.x, cell.y, GridFlag::GenerateCap | GridFlag::Jelly);
    level->StepLimit = level->ConstStepLimit = 20;
    Open(std::move(level));
    const auto draw = [this](Position size) {
        Tap(TEditState::EditHiddenBlockRange, {0, 0});
        Tap(TEditState::EditHiddenBlockRange, {8, 8});
        // The size is given as the far corner counted from zero: {5, 5} asks for 6 x 6 = 36 cells
        // and is refused, while {7, 3} asks for 8 x 4 = 32 and is taken.
        Tap(TEditState::EditHiddenBlockSize, size);
    };
    draw({5, 5});
    EXPECT_NE(BoardOverlays::EditStageModeStr, "");
    EXPECT_EQ(editor.EditedHiddenBlock()->size, Position(1, 1)) << "36 cells are too many";
    draw({7, 3});
    EXPECT_EQ(editor.EditedHiddenBlock()->size, Position(8, 4));
    // The range now ends at {2, 2}, which is 3 x 3 cells, so the block of 8 x 4 is cut down to 3 x
    // 3 before it is created.
    Tap(TEditState::EditHiddenBlockRange, {2, 2});
    editor.CreateEditHiddenBlock();
    ASSERT_EQ(editor.Drawn().HiddenBlocks->hiddenBlocks.size(), 1u);
    EXPECT_EQ(editor.Drawn().HiddenBlocks->hiddenBlocks[0].size, Position(3, 3));
}

TEST_F(LevelEditorTest, ASavedBeltThatIsNoRingIsTold) {
    const engine::TemporaryFolder folder;
    auto level = Draw(CalmBoard);
    level->fileName = folder / "Belt.txt";
    engine::Files::Write(level->fileName, "");
    Open(level);
    // Saving works only in this mode. It is global, so the test switches it off at the end.
    engine::Device::SetDevelopmentEditor(true);
    const auto link = [this](Position from, Position to) {
        ChosenBrush::EditingPortal = std::make_shared<Portal>();
        ChosenBrush::EditingPortal->flag = Portal::ConveyorBelt;
        Tap(TEditState::EditPortalTransporter, from);
        Tap(TEditState::EditPortalTransporter, to);
        EXPECT_TRUE(editor.Save(0));
        return BoardOverlays::EditStageModeStr;
    };
    const std::string open = link({2, 2}, {3, 2});
    // The way back from {3, 2} to {2, 2} closes a ring of two cells. Both saves succeed, and only
    // the message tells the open belt from the closed one.
    EXPECT_NE(open, link({3, 2}, {2, 2}));
    EXPECT_NE(open.find("EditorSavedOpenBelt"), std::string::npos) << open;
    engine::Device::SetDevelopmentEditor(false);
}

// A copied level is cleared and drawn anew, played, changed back and saved; the file has it the next time.
TEST_F(LevelEditorTest, TheFileHasWhatWasDrawn) {
    const engine::TemporaryFolder folder;
    const std::string file = folder / "Copy.txt";
    // Works on a copy, so the saves below never reach the shipped level.
    std::filesystem::copy(engine::InProject("assets/levels/Level12.txt"), file);
    const std::string before = engine::Files::Read(file).value();
    const auto read = [&] {
        std::shared_ptr<StageData> level = StageData::CreateStageData();
        level->ReadText(engine::Files::Read(file).value());
        level->fileName = file;
        return level;
    };
    Open(read());
    ASSERT_FALSE(editor.Save(0)) << "only a developer's game writes";
    EXPECT_EQ(engine::Files::Read(file), before);

    engine::Device::SetDevelopmentEditor(true);
    editor.ClearGrid();
    editor.Change([](StageData& level) {
        // By 10 * y + x these keys lie in columns 3, 4, 5, 2, 6, 1, 7, 0 and 8: one birth for each
        // of the nine columns of the cleared board.
        for (const int key : {3, 4, 5, 12, 16, 21, 27, 30, 38}) level.ExtendBirths[key] = {{TSpecialBlock::Normal}};
    });
    game.Logic.EndIntro();
    for (const TSpecialBlock kind : {TSpecialBlock::Bomb, TSpecialBlock::Virus, TSpecialBlock::Rainbow})
        Special({3 + ToNumber(kind) % 3, 4}, kind);
    Color({0, 5}, TBlockColor::Nut2);
    Color({1, 5}, TBlockColor::Red);
    Flags({4, 3}, GridFlag::GenerateCap | GridFlag::TreasureBox);
    Flags({5, 3}, GridFlag::GenerateCap | GridFlag::RoundDoor);
    Flags({6, 3}, GridFlag::GenerateCap | GridFlag::CollectBox);
    Flags({7, 3}, GridFlag::JetBottle | GridFlag::NotGenerateCap);
    const std::string drawn = Seen();
    Tap(TEditState::Eat, {4, 5});
    Frames(200);
    // The board has been played on since the picture was taken. The save must put back and write
    // the drawn one, and afterwards no edits are left.
    ASSERT_TRUE(editor.Save(0));
    EXPECT_EQ(Seen(), drawn);
    EXPECT_FALSE(editor.HasEdits());
    engine::Device::SetDevelopmentEditor(false);
    editor.Forget();

    const std::string after = engine::Files::Read(file).value();
    EXPECT_EQ(after.substr(0, after.find('\n')), before.substr(0, before.find('\n')));
    // Read from the disk again and begun without the editor, so what is compared comes from the
    // file alone.
    game.Begin(read(), 1);
    EXPECT_EQ(Seen(), drawn);
    game.RunToRest();
    EXPECT_TRUE(game.SwapByHint());
}

// Every level that comes with the game: saved untouched, it is the level that it was, with the board that was seen.
TEST_F(LevelEditorTest, ShippedLevelsLoseNothing) {
    int count = 0;
    for (const auto& file : std::filesystem::directory_iterator(engine::InProject("assets/levels"))) {
        const std::string name = file.path().stem();
        // Read twice, so the level used for comparison is not the one the editor works on.
        const auto before = Read(name);
        Open(Read(name));
        EXPECT_FALSE(editor.HasEdits()) << name;
        const std::string seen = Seen();
        const ConfigOperator saved = editor.Written();
        editor.Forget();

        // Puts the untouched level into the same written form, so the two can be compared key by
        // key.
        before->WriteItems(StartingBoard(*before));
        std::string text;
        for (const auto& [key, item] : saved.Items()) {
            text += key + " " + item.Value + "\n";
            // These arrays are not compared as text, but they are already part of the text read
            // back below. The special blocks are then compared one by one, and the colors through
            // the board.
            if (key == "ColorArray" || key == "SpecialArray" || key == "SpecialNumArray") continue;
            EXPECT_EQ(item.Value, before->_config->GetStringValue(key)) << name << " " << key;
        }
        const std::shared_ptr<StageData> after = StageData::CreateStageData();
        after->ReadText(text);
        for (const auto& [key, kind] : before->SpecialBlock) EXPECT_EQ(after->SpecialBlock.GetOr(key), kind) << name;
        ++count;
        // Without its own color array a level has no fixed board to compare. It has been counted
        // by now, and its other values were checked.
        if (before->UseColorArray == 0) continue;
        game.Start(after, 1);
        EXPECT_EQ(Seen(), seen) << name;
    }
    // A wrong or empty folder would skip the loop and pass, so a least number of levels is asked
    // for.
    EXPECT_GE(count, 80);
}

}  // namespace
