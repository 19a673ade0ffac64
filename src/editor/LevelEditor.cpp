/*
 * Keeps a drawn level beside the running board and sets the board up from a copy of it after a
 * change. Change takes a snapshot, runs the edit on the drawn level, shows it, and goes back to
 * the snapshot where that fails. Where chance has dealt pieces, TakePieces reads them off the
 * board into the level, so the next set-up brings the same ones. One flag, m_isPlaying, tells a
 * game from a board that stands still; Show resets it while the editor is open. Open has to come
 * first, as several methods use m_drawn without asking whether it is there.
 */
#include "editor/LevelEditor.h"

#include "board/GameUitil.h"
#include "boardview/BoardOverlays.h"
#include "core/BaseApplication.h"
#include "core/GlobalVars.h"
#include "editor/Brushes.h"
#include "editor/ChosenBrush.h"
#include "editor/DrawnLevel.h"
#include "editor/EditorHint.h"
#include "engine/base/Errors.h"
#include "engine/base/Log.h"
#include "engine/services/Device.h"
#include "leveldata/CapsConfig.h"
#include "leveldata/DrawnBoard.h"
#include "obstacles/BoardShuffle.h"
#include "play/GameLogic.h"

namespace {

// Counts cells that exist (flags other than 0) and hold no grassland. A level without special
// block data answers 0, however many cells it has.
int CountBareCells(const StageData& level) {
    const SpecialBlockData* blocks = level.specialBlockData.get();
    if (blocks == nullptr) return 0;
    int count = 0;
    for (const Position cell : BoardGeometry::AllCells())
        count += level.GridData[cell.x][cell.y] != 0 && !blocks->HasSameBlock(SpecialType::Grassland, cell);
    return count;
}

int CountPieces(StageData& level, TBlockColor target) {
    using enum TSpecialBlock;
    // A multimap, because one target can stand for several kinds: LineBomb takes the bombs of both
    // directions.
    static const std::multimap<TBlockColor, TSpecialBlock> Kinds{
        {TBlockColor::WenXiang, WenXiang},
        {TBlockColor::Bomb, Bomb},
        {TBlockColor::LineBomb, EatLineDir0},
        {TBlockColor::LineBomb, EatLineDir1},
        {TBlockColor::XBomb, XBomb},
        {TBlockColor::ColorBomb, Rainbow},
        {TBlockColor::Virus, Virus},
        {TBlockColor::FissionVirus, FissionVirus},
        {TBlockColor::SuperVirus, SuperVirus},
        {TBlockColor::TimeBomb, TimeBomb},
        {TBlockColor::InBoxCollect, InBoxCollect},
    };
    const auto [first, last] = Kinds.equal_range(target);
    int count = 0;
    for (const auto& [key, color] : level.ColorArray) {
        const DrawnCell cell(level, Position::CreatePosition(key));
        const bool isKind = std::any_of(first, last, [&](const auto& entry) { return entry.second == cell.Kind(); });
        // A piece counts once, even if both its kind and its colour fit. The test for None keeps
        // pieces without a target colour from matching a target of None.
        count += isKind || (target != TBlockColor::None && cell.TargetColor() == target);
    }
    return count;
}

// Each link leads to the next one. A belt that ends somewhere would never move.
bool BeltsAreRings(const StageData& level) {
    const auto goesOn = [&](const auto& link) { return level.TransporterFromMap.Contains(link.second->to.ToInt()); };
    return std::ranges::all_of(level.TransporterFromMap, goesOn);
}

void RemoveLinks(StageData& level) {
    for (auto* links : {&level.PortalFromMap, &level.PortalToMap, &level.TransporterFromMap, &level.TransporterToMap})
        links->Clear();
}

int CountLayers(const StageData& level, GridFlag obstacle) {
    int count = 0;
    for (const Position cell : BoardGeometry::AllCells()) count += level.LayersAt(cell.x, cell.y, obstacle);
    return count;
}

}  // namespace

bool LevelEditor::IsOpen() const {
    return GlobalVars::EditStageMode;
}

bool LevelEditor::HasBrush() const {
    return ChosenBrush::EditState != TEditState::None;
}

// If the running level is already being edited, its drawing and its snapshots stay, and only the
// board is set up again. Otherwise the level is read anew and the snapshots go.
void LevelEditor::Open() {
    // Set before Show runs, which takes m_isPlaying from it.
    GlobalVars::EditStageMode = true;
    if (IsEditing()) return Show(false);
    m_kind.Begin();
    GameLogic::Singleton->SetPlayer(nullptr);
    m_autoSave.clear();
    Begin(m_kind.ReadAnew(), false);
}

// The order matters: Show deals the board, TakePieces reads the dealt pieces back, and only then
// is the text kept as the saved state. Taken earlier, pieces that chance has brought would count
// as edits.
void LevelEditor::Begin(std::unique_ptr<StageData> level, bool hasIntro) {
    m_drawn = std::move(level);
    CancelEditHiddenBlock();
    Show(hasIntro);
    TakePieces();
    m_savedText = Text();
}

// What chance has brought is drawn from now on.
void LevelEditor::TakePieces() {
    StageData& level = *m_drawn;
    const GameBlockArea& board = GameLogic::Singleton->m_blockArea;
    // Both maps are built anew from the board. The old ones stay at hand, for colours that the
    // board can't tell and for telling placed nuts from dealt ones.
    const auto designed = std::exchange(level.ColorArray, {});
    const auto placed = std::exchange(level.SpecialBlock, {});
    // Asked before the list is emptied and IsDrawn is set below, since both have a say in whether
    // a nut that the level didn't place is noted as dealt.
    const bool hasNutsByChance = !level.IsDrawn || !level.NutsByChance.empty();
    level.SpecialBlockNum.Clear();
    level.NutsByChance.clear();
    for (const Position cell : BoardGeometry::AllCells()) {
        const int key = cell.ToInt();
        const GridData& grid = board.Grid(cell);
        // A flower that already has its colours keeps them; only one without an entry takes those
        // of the board.
        if (level.CheckFlag(cell.x, cell.y, GridFlag::Flower) && !level.Flowers.Contains(key))
            level.Flowers.Add(
                key, std::make_shared<std::vector<TBlockColor>>(grid.flowerColor.begin(), grid.flowerColor.end()));
        const std::optional<EditedBoard::Piece> piece = board.PieceAt(cell.x, cell.y);
        if (!piece) continue;
        // What has no colour keeps the one that the file gives it.
        const bool isPlain = GameUitil::IsPlainColor(piece->color);
        // The second choice for a piece without a plain colour: first comes the colour that the
        // level had for the cell, then the saved one if that is plain, and else None.
        const TBlockColor below = GameUitil::IsPlainColor(piece->savedColor) ? piece->savedColor : TBlockColor::None;
        level.ColorArray.Add(key, isPlain ? piece->color : designed.GetOr(key, below));
        if (piece->special == TSpecialBlock::Normal) continue;
        level.SpecialBlock.Add(key, piece->special);
        if (piece->countDown != 0) level.SpecialBlockNum.Add(key, piece->countDown);
        if (hasNutsByChance && piece->special == TSpecialBlock::Nut && placed.GetOr(key) != TSpecialBlock::Nut)
            level.NutsByChance.push_back(key);
    }
    // Change reads the board back only while this is false, so edits that need a new deal reset
    // it.
    level.IsDrawn = true;
}

void LevelEditor::Show(bool hasIntro) {
    GameLogic& logic = *GameLogic::Singleton;
    // With the editor closed, a board that is set up is a game at once; with it open, the board
    // waits for a swap or a bite.
    m_isPlaying = !IsOpen();
    // The head takes its targets from the intro.
    hasIntro |= GlobalVars::CurStageData->CollectColors != m_drawn->CollectColors;
    if (logic.m_bAvailable) logic.ClearGame();
    // The game gets a copy, so what play does to its level doesn't reach the drawn one.
    m_kind.Take(m_drawn->CopyWhole());
    logic.Init();
    if (hasIntro)
        logic.PlayStartEffect();
    else
        logic.StartAtOnce();
}

// Leaves m_drawn and the snapshots alone, so Open can go on with them later.
void LevelEditor::Close() {
    GlobalVars::EditStageMode = false;
    ChosenBrush::EditState = TEditState::None;
    EditorHint::ForBrush("");
    CancelEditHiddenBlock();
    m_isPlaying = true;
}

void LevelEditor::Forget() {
    Close();
    // Other levels are played as they are.
    LevelEditor::EditStopDroping = BoardOverlays::ShowFlagInfo = BoardOverlays::ShowXYInfo = false;
    // From here on IsEditing is false, and taps, undo and the end of a game pass the editor by.
    m_drawn = nullptr;
    m_autoSave.clear();
}

bool LevelEditor::Change(const std::function<void(StageData&)>& change, bool hasIntro) {
    // Comes before the edit, so a throw halfway through it or through the set-up leaves a whole
    // level to return to. After a success the snapshot stays for CtrlZ.
    AutoSave();
    const auto run = [&] {
        change(*m_drawn);
        Show(hasIntro);
        if (!m_drawn->IsDrawn) TakePieces();
    };
    if (engine::Guard("change of the level", run)) return true;
    // Moved off the list, so a change that failed leaves no undo step behind.
    m_drawn = std::move(m_autoSave.back());
    m_autoSave.pop_back();
    Show(false);
    EditorHint::Notice("EditorFailed");
    return false;
}

void LevelEditor::DealAnew(int seed) {
    const auto deal = [seed](StageData& level) {
        // Dealt nuts stand in SpecialBlock like placed ones. Left there, they would be taken for
        // placed, and the next deal would come on top of them.
        for (const int cell : std::exchange(level.NutsByChance, {})) level.SpecialBlock.Remove(cell);
        // Only a level with fixed colours keeps them through a new deal.
        if (level.UseColorArray == 0) level.ColorArray.Clear();
        level.Seed = seed;
        level.IsDrawn = false;
    };
    Change(deal, true);
}

// In a game only the running board is shuffled, without a snapshot, and the drawn level stays.
// Otherwise the shuffled pieces are read into the level, and the board is set up from them again.
void LevelEditor::Shuffle() {
    GameLogic& logic = *GameLogic::Singleton;
    if (!m_isPlaying) AutoSave();
    logic.Shuffle->AutoResort();
    if (m_isPlaying) return;
    TakePieces();
    Show(false);
}

void LevelEditor::ClearGrid() {
    const auto clear = [](StageData& level) {
        level.Clear();
        level.ExtendBirths.resize(BoardCellKeys);
        level.NutsByChance.clear();
        // Holes have the flags 0 and stay holes, so the board keeps its shape while its cells lose
        // all flags but one.
        for (auto& column : level.GridData)
            for (int64_t& flags : column)
                if (flags != 0) flags = static_cast<int64_t>(GridFlag::GenerateCap);
        level.IsDrawn = false;
    };
    Change(clear, true);
}

void LevelEditor::ClearLinks() {
    Change([](StageData& level) {
        // Maps and flags go together: a cell still marked as a portal would have no link behind
        // it.
        RemoveLinks(level);
        for (const Position cell : BoardGeometry::AllCells())
            level.ClearFlag(cell.x, cell.y, GridFlag::Portal | GridFlag::PortalStart | GridFlag::PortalEnd);
    });
}

void LevelEditor::CreateArea(int lastColumn, int lastRow) {
    // Thrown outside of Change, so it reaches the caller and costs no snapshot.
    if (!Position(lastColumn, lastRow).IsOnBoard()) throw engine::Error("the board has no such cell");
    const auto create = [=](StageData& level) {
        RemoveLinks(level);
        level.BigGridsMap.Clear();
        level.HiddenBlocks.reset();
        level.Seed = 0;
        // Goes through the cells outside the area too, so no piece stays behind on a cell that is
        // now a hole. The last column and row themselves still belong to the area.
        for (const Position cell : BoardGeometry::AllCells()) {
            const bool isCell = cell.x <= lastColumn && cell.y <= lastRow;
            level.GridData[cell.x][cell.y] = isCell ? static_cast<int64_t>(GridFlag::GenerateCap) : 0;
            DrawnCell(level, cell).RemovePiece();
            DrawnCell(level, cell).Tidy();
        }
        level.IsDrawn = false;
    };
    Change(create, true);
}

void LevelEditor::Revert() {
    // Lets CtrlZ bring back what the file's level replaces.
    AutoSave();
    Begin(m_kind.ReadAnew(), true);
}

void LevelEditor::Reload() {
    const int seed = m_drawn->Seed;
    AutoSave();
    std::unique_ptr<StageData> level = m_kind.ReadAnew();
    // The seed has to go in before Begin, because the board is dealt there.
    level->Seed = seed;
    Begin(std::move(level), true);
}

bool LevelEditor::Save(int number) {
    // Ends a running game, so the drawn board is back before anything is written.
    if (m_isPlaying) Show(false);
    const int old = m_kind.Number();
    // Write takes its number from m_kind, so that moves to the new number first, and back to the
    // old one if the write fails.
    if (number != old && !m_kind.GoTo(number)) {
        EditorHint::Notice("EditorNoLevel", {std::to_string(number)});
        return false;
    }
    if (!Write()) {
        if (number != old) m_kind.GoTo(old);
        return false;
    }
    m_savedText = Text();
    EditorHint::Notice(BeltsAreRings(*m_drawn) ? "EditorSaved" : "EditorSavedOpenBelt", {m_drawn->fileName});
    // Under its own number the drawing simply goes on. Under another one the level is read back
    // from there, and the snapshots taken under the old number go.
    if (number == old) return true;
    m_autoSave.clear();
    Begin(m_kind.ReadAnew(), true);
    return true;
}

// What can't be read again isn't written.
bool LevelEditor::Write() const {
    if (!engine::Device::IsDevelopmentEditor()) {
        EditorHint::Notice("EditorNotWritten");
        return false;
    }
    const auto write = [this] {
        // A trial: the text is read into a level that is thrown away, and a throw here ends the
        // write before SaveStageData is reached.
        StageData::CreateStageData()->ReadText(Text());
        const std::unique_ptr<StageData> level = m_drawn->CopyWhole();
        level->SaveStageData(m_kind.Number(), false, DrawnBoard(*level));
    };
    try {
        write();
        return true;
    } catch (const std::exception& fault) {
        engine::Log::Error(std::string("save of the level: ") + fault.what());
        EditorHint::Notice("EditorNotSaved", {fault.what()});
        return false;
    }
}

void LevelEditor::OnTap(Position cell) {
    const TEditState brush = ChosenBrush::EditState;
    if (!IsOpen() || !IsEditing() || brush == TEditState::None) return;
    EditorHint::EndNotice();
    // The brush that eats plays on. With any other, a running game ends first, and the same tap
    // then still works on the drawn board.
    if (brush == TEditState::Eat) return Eat(cell);
    if (m_isPlaying) Show(false);
    // The hidden block is only a draft up to here, so its taps take no snapshot and set up no
    // board; CreateEditHiddenBlock does both.
    if (brush == TEditState::EditHiddenBlockRange) return m_hiddenBlock.EditHiddenBlockRange(*m_drawn, cell.x, cell.y);
    if (brush == TEditState::EditHiddenBlockSize) {
        if (!m_hiddenBlock.EditHiddenBlockSize(cell.x, cell.y))
            EditorHint::Notice("EditorHiddenTooLarge", {std::to_string(HiddenBlock::MaxCovers)});
        return;
    }
    const bool isDone = Change([&](StageData& level) { Brushes::Apply(brush, level, cell, *m_settings); });
    // A link that failed begins anew.
    if (!isDone && ChosenBrush::EditingPortal) ChosenBrush::EditingPortal->from.MakeItUnAvailable();
}

void LevelEditor::Eat(Position cell) {
    GameLogic& logic = *GameLogic::Singleton;
    // Set before StopsFalls is asked, which is also true while the editor holds the board. Now
    // EditStopDroping alone decides.
    m_isPlaying = true;
    logic.m_blockArea.Host().EditStopDroping = StopsFalls();
    logic.ClearHelpPoint();
    logic.m_blockArea.EatBlock(cell, {.effect = CapsConfig::EatEffect});
    // If the tap set no eating going, the fall is started here.
    if (logic.m_blockArea.EatingBlockCount == 0) logic.m_blockArea.DropDown();
}

void LevelEditor::CreateEditHiddenBlock() {
    // Without a draft there is no change, and so no empty undo step.
    if (!EditedHiddenBlock()) return;
    Change([this](StageData& level) { m_hiddenBlock.CreateEditHiddenBlock(level); });
}

bool LevelEditor::TakesEnd() {
    if (!IsEditing()) return false;
    const GameLogic& logic = *GameLogic::Singleton;
    const LevelResult result = logic.Result();
    const std::string points = std::to_string(result.Score);
    if (result.IsWon)
        EditorHint::Notice("EditorWon",
                           {points, std::to_string(result.Stars), std::to_string(logic.m_passStageLeftStep)});
    else
        EditorHint::Notice("EditorLost", {points});
    // The level's own call is running.
    BaseApplication::RunInMainThread(Tied([this] {
        // Asked again, because the level may have been left before this call gets its turn.
        if (IsEditing()) Show(true);
    }));
    return true;
}

void LevelEditor::ForgetOtherLevel() {
    // The newest snapshot speaks for all, as AutoSave empties the list of another level before it
    // adds to it.
    if (!m_autoSave.empty() && m_autoSave.back()->LoadedStageNum != GlobalVars::CurStageData->LoadedStageNum)
        m_autoSave.clear();
}

void LevelEditor::AutoSave() {
    ForgetOtherLevel();
    m_autoSave.push_back(m_drawn->CopyWhole());
    // A new change gives OnFailure its one undo back.
    m_hasFailed = false;
}

void LevelEditor::CtrlZ() {
    if (!IsEditing()) return;
    EditorHint::EndNotice();
    // In a game the first undo only brings the drawn board back; the snapshots wait for the next
    // one.
    if (IsOpen() && m_isPlaying) return Show(true);
    ForgetOtherLevel();
    if (m_autoSave.empty()) {
        engine::Log::Error("检测不到快照!");
        return EditorHint::Notice("EditorNothingToUndo");
    }
    m_drawn = std::move(m_autoSave.back());
    m_autoSave.pop_back();
    Show(true);
}

void LevelEditor::OnFailure() {
    // The flag is set as it is asked. Otherwise a fault that comes back in each frame would use up
    // one snapshot after the other.
    if (!IsOpen() || std::exchange(m_hasFailed, true)) return;
    engine::Log::Error("报错自动 Ctrl Z");
    engine::Guard("undo after a failure", [this] { CtrlZ(); });
    EditorHint::Notice("EditorFailed");
}

ConfigOperator LevelEditor::Written() const {
    // The items are written into a copy, which lets this method stay const and leaves the drawn
    // level as it is.
    const std::unique_ptr<StageData> level = m_drawn->CopyWhole();
    level->WriteItems(DrawnBoard(*level));
    return *level->_config;
}

// One line of key and value for each item. HasEdits compares this text with the saved one, and
// Write reads it back as a trial.
std::string LevelEditor::Text() const {
    const ConfigOperator file = Written();
    std::string text;
    for (const auto& [key, item] : file.Items()) text += key + " " + item.Value + "\n";
    return text;
}

int LevelEditor::GetBlockTypeCount(TBlockColor kind) const {
    const StageData& level = *m_drawn;
    if (kind == TBlockColor::PaintBucket)
        return level.specialBlockData ? level.specialBlockData->PaintBucketCount() : 0;
    if (kind == TBlockColor::Grass) return CountBareCells(level);
    if (kind == TBlockColor::HiddenBlock)
        return level.HiddenBlocks ? static_cast<int>(level.HiddenBlocks->hiddenBlocks.size()) : 0;
    const int pieces = CountPieces(*m_drawn, kind);
    // Layers and big blocks are counted only where no piece fits and the target lies between Jelly
    // and BigGrid3, so this rests on the order of TBlockColor.
    if (pieces > 0 || kind < TBlockColor::Jelly || kind > TBlockColor::BigGrid3) return pieces;
    if (kind == TBlockColor::Jelly) return CountLayers(level, AnyJelly);
    if (kind == TBlockColor::SelfGrowBlock) return CountLayers(level, GridFlag::Chocolate);
    if (kind == TBlockColor::Stone) return CountLayers(level, AnyStone);
    if (kind < TBlockColor::BigGrid1) return 0;
    // The map's numbers count from BigGrid1: that target looks for 0, the one whose value is one
    // higher for 1.
    return static_cast<int>(std::ranges::count_if(level.BigGridsMap, [kind](const auto& grid) {
        return grid.second == ToNumber(kind) - ToNumber(TBlockColor::BigGrid1);
    }));
}
