/*
 * Turns a tap on the drawn board into changes of a level's tables. Apply picks the brush; pieces
 * are changed through DrawnCell, while links, ropes and special blocks are written here. Portals
 * and belts take two taps, and in between the half-made link waits in ChosenBrush::EditingPortal,
 * which TakeEnd fills and TakeLink renews. A link stands in two maps, by its end and by its
 * beginning, so whatever adds or removes one must treat both maps together.
 */
#include "editor/Brushes.h"

#include "board/BoardGeometry.h"
#include "board/GameUitil.h"
#include "boardview/BoardOverlays.h"
#include "editor/ChosenBrush.h"
#include "editor/DrawnLevel.h"
#include "editor/EditorHint.h"
#include "engine/base/Errors.h"
#include "engine/base/Log.h"

namespace {

using Links = StageData::CellMap<std::shared_ptr<Portal>>;

constexpr int Petals = 3;

// The first None is the next free petal. Three taps fill the list in turn; a fourth finds no None,
// so a new list begins with that colour and two free petals.
void PaintPetal(StageData& level, Position cell, TBlockColor color) {
    std::shared_ptr<std::vector<TBlockColor>>& petals = level.Flowers[cell.ToInt()];
    if (!petals || std::ranges::find(*petals, TBlockColor::None) == petals->end())
        petals = std::make_shared<std::vector<TBlockColor>>(Petals, TBlockColor::None);
    *std::ranges::find(*petals, TBlockColor::None) = color;
}

void ChangeSpecial(StageData& level, Position cell) {
    DrawnCell drawn(level, cell);
    const TSpecialBlock kind = ChosenBrush::EditingSpecial;
    if (!drawn.HasPiece()) {
        engine::Log::Error("空只能改变特殊块!");
        return EditorHint::Notice("EditorNoPiece");
    }
    if (kind == TSpecialBlock::RandomItemBox && level.RandItemID == 0) {
        engine::Log::Error("请配置道具盒子的 item id!");
        return EditorHint::Notice("EditorNoItem");
    }
    // What has no colour of its own keeps the one below it, as a virus does.
    const TBlockColor color = level.ColorArray.GetOr(cell.ToInt());
    // The kind goes on last, because PutCalmPiece makes the piece Normal and would wipe out a kind
    // set before it.
    if (!GameUitil::IsPlainColor(color)) drawn.PutCalmPiece();
    drawn.SetKind(kind);
}

// Both maps hold the same Portal object, one under the cell where it ends, the other under the
// cell where it begins.
void Link(Links& to, Links& from, const Portal& portal) {
    const auto link = std::make_shared<Portal>(portal);
    to.Add(portal.to.ToInt(), link);
    from.Add(portal.from.ToInt(), link);
}

// Two taps make a link: where it begins, and where it ends.
struct LinkTexts {
    const char* isTaken;
    const char* second;
    const char* failed;
    const char* made;
};

// True when the second tap has made `ChosenBrush::EditingPortal` whole.
bool TakeEnd(const StageData& level, Position cell, bool beginsThere, bool endsThere, const LinkTexts& texts) {
    if (!ChosenBrush::EditingPortal) ChosenBrush::EditingPortal = std::make_shared<Portal>();
    Portal& portal = *ChosenBrush::EditingPortal;
    const bool isHole = level.GridData[cell.x][cell.y] == 0;
    // The first tap is known by a beginning that isn't set yet. Where a link already begins it
    // stays unset, so the next tap counts as the first again.
    if (!portal.from.IsAvailable() && !isHole) {
        if (!beginsThere) portal.from = cell;
        EditorHint::ForBrush(beginsThere ? texts.isTaken : texts.second);
        return false;
    }
    // A hole fails at either tap; the same cell, or one where a link already ends, only at the
    // second. The beginning is then forgotten, and the two taps start over.
    if (isHole || cell == portal.from || endsThere) {
        portal.from.MakeItUnAvailable();
        EditorHint::ForBrush(texts.failed);
        return false;
    }
    portal.to = cell;
    return true;
}

// The next link is of the same kind.
Portal TakeLink() {
    const Portal whole = *ChosenBrush::EditingPortal;
    ChosenBrush::EditingPortal = std::make_shared<Portal>();
    ChosenBrush::EditingPortal->flag = whole.flag;
    return whole;
}

// What leaves a portal there would fall into its beginning again, and the board would never rest.
bool FallsForEver(const StageData& level, const Portal& portal) {
    // The walk goes as a piece falls: through a portal that begins at the cell, else one row down.
    // Without other portals, a link from (2,5) to (2,3) passes (2,4) and comes back to (2,5), so
    // it is a loop. One from (2,3) to (2,5) goes on down until a hole or the edge ends the walk.
    Position cell = portal.to;
    // The limit keeps the walk from running on for ever in a loop that doesn't pass the new
    // beginning. Running out of steps counts as a loop, too.
    for (int way = 0; way < BoardRows * BoardColumns && cell != portal.from; ++way) {
        const auto* next = level.PortalFromMap.TryGet(cell.ToInt());
        cell = next != nullptr ? (*next)->to : Position(cell.x, cell.y + 1);
        if (!cell.IsOnBoard() || level.GridData[cell.x][cell.y] == 0) return false;
    }
    return true;
}

void EditPortal(StageData& level, Position cell) {
    constexpr LinkTexts Texts{"EditorPortalTaken", "EditorPortalSecond", "EditorPortalFailed", "EditorPortalMade"};
    const bool begins = level.CheckFlag(cell.x, cell.y, GridFlag::PortalStart);
    const bool ends = level.CheckFlag(cell.x, cell.y, GridFlag::PortalEnd);
    if (!TakeEnd(level, cell, begins, ends, Texts)) return;
    const Portal link = TakeLink();
    // The link isn't in the maps yet, so a refusal has nothing to undo there. TakeLink has already
    // renewed the brush, and the next tap begins another link.
    if (FallsForEver(level, link)) return EditorHint::ForBrush("EditorPortalLoop");
    if (link.flag <= Portal::Visible && !level.PortalToMap.Contains(cell.ToInt())) {
        Link(level.PortalToMap, level.PortalFromMap, link);
        level.AddFlag(link.from.x, link.from.y, GridFlag::Portal | GridFlag::PortalStart);
        level.AddFlag(link.to.x, link.to.y, GridFlag::Portal | GridFlag::PortalEnd);
    }
    EditorHint::ForBrush(Texts.made);
}

void EditPortalTransporter(StageData& level, Position cell) {
    constexpr LinkTexts Texts{"EditorBeltTaken", "EditorBeltSecond", "EditorBeltFailed", "EditorBeltMade"};
    BoardOverlays::ShowFlagInfo = true;
    const int key = cell.ToInt();
    const bool begins = level.TransporterFromMap.Contains(key), ends = level.TransporterToMap.Contains(key);
    if (!TakeEnd(level, cell, begins, ends, Texts)) return;
    Link(level.TransporterToMap, level.TransporterFromMap, TakeLink());
    EditorHint::ForBrush(Texts.made);
}

bool Contains(const std::vector<TDirection>& sides, TDirection side) {
    return std::ranges::find(sides, side) != sides.end();
}

// The sides of a cell that carry a rope.
std::vector<TDirection>& RopesOf(StageData& level, Position cell) {
    // Asking creates the list where there is none. The reference is to the vector behind the
    // shared pointer, so it stays good when another cell gets its list.
    auto& sides = level.Ropes[cell.ToInt()];
    if (!sides) sides = std::make_shared<std::vector<TDirection>>();
    return *sides;
}

// A rope is written at both of its cells.
void EditRope(StageData& level, Position cell) {
    if (ChosenBrush::EditDir.empty()) return DrawnCell(level, cell).RemoveRopes();
    if (level.GridData[cell.x][cell.y] == 0) throw engine::Error("a rope around a hole");
    for (const TDirection side : ChosenBrush::EditDir) {
        if (Contains(RopesOf(level, cell), side)) continue;
        RopesOf(level, cell).push_back(side);
        const Position next = BoardGeometry::GoTo(cell, side);
        // The side is already written at the cell, so this error leaves the level half changed.
        if (!next.IsOnBoard()) throw engine::Error("a rope at the edge of the board");
        if (level.GridData[next.x][next.y] == 0) continue;
        const TDirection back = BoardGeometry::GetOtherDirection(side);
        std::vector<TDirection>& others = RopesOf(level, next);
        if (!Contains(others, back)) others.push_back(back);
    }
}

void DeleteHiddenBlock(StageData& level, Position cell) {
    if (level.HiddenBlocks) level.HiddenBlocks->DestroyBlock(cell.x, cell.y);
}

void RemoveLinks(Links& to, Links& from, int cell) {
    // Those that end here, and those that begin here.
    for (const auto& [ends, begins, other] : {std::tuple(&to, &from, &Portal::from), {&from, &to, &Portal::to}})
        if (const auto* link = ends->TryGet(cell)) {
            // Read before Remove, which takes away the entry that `link` points to. For a link
            // from 12 to 40, a tap at 40 finds it in the first round and removes 40 from `to` and
            // 12 from `from`; a tap at 12 finds it in the second.
            const int there = ((**link).*other).ToInt();
            ends->Remove(cell);
            begins->Remove(there);
        }
}

bool AddBlock(StageData& level, Position cell, SpecialType type, int hp, TBlockColor color) {
    if (!level.specialBlockData) level.specialBlockData = std::make_unique<SpecialBlockData>();
    if (level.specialBlockData->HasSameBlock(type, cell)) return false;
    std::unique_ptr<SpecialBlock> block = SpecialBlockFactory::Create(type);
    block->position = cell;
    block->hp = hp;
    block->color = color;
    if (type == SpecialType::ScrollPaper) {
        // The paper reaches down to the lowest cell of the column that isn't a hole. With nine
        // rows and holes in rows 7 and 8, a paper at row 2 gets 6. Holes in between don't shorten
        // it.
        int lastRow = BoardRows - 1;
        while (lastRow > cell.y && level.GridData[cell.x][lastRow] == 0) --lastRow;
        block->CoverDownTo(lastRow);
    }
    return level.specialBlockData->PlaceBlock(std::move(block));
}

}  // namespace

void Brushes::Apply(TEditState brush, StageData& level, Position cell, const BrushSettings& settings) {
    switch (brush) {
        case TEditState::ChangeColor:
            return ChangeColor(level, cell, ChosenBrush::EditingColor);
        case TEditState::ChangeSpecial:
            return ChangeSpecial(level, cell);
        case TEditState::EditStageGrid:
            return EditStageGrid(level, cell, settings);
        case TEditState::EditPortal:
            return EditPortal(level, cell);
        case TEditState::EditPortalTransporter:
            return EditPortalTransporter(level, cell);
        case TEditState::DelPortal:
            return DelPortal(level, cell);
        case TEditState::EditRope:
            return EditRope(level, cell);
        case TEditState::DeleteHiddenBlock:
            return DeleteHiddenBlock(level, cell);
        default:
            return;
    }
}

void Brushes::ChangeColor(StageData& level, Position cell, TBlockColor color) {
    // Else the file would leave the colours to chance.
    level.UseColorArray = 1;
    // Nuts are chosen like colours but are a kind of piece, so even on a flower's cell they go to
    // the piece and not to the petals.
    const bool isNut = color == TBlockColor::Nut1 || color == TBlockColor::Nut2;
    if (!isNut && level.CheckFlag(cell.x, cell.y, GridFlag::Flower)) return PaintPetal(level, cell, color);
    DrawnCell drawn(level, cell);
    if (!drawn.HasPiece()) return;
    if (isNut) {
        drawn.SetKind(TSpecialBlock::Nut);
        // This follows SetKind, which removes the cell's number. DrawnCell::TargetColor tells the
        // two nuts apart by it.
        level.SpecialBlockNum.Add(cell.ToInt(), color == TBlockColor::Nut1 ? 1 : 2);
        return;
    }
    // A nut has no colour, so this makes another piece of it.
    if (drawn.Kind() == TSpecialBlock::Nut) drawn.SetKind(TSpecialBlock::Normal);
    level.ColorArray.Set(cell.ToInt(), color);
}

void Brushes::DelPortal(StageData& level, Position cell) {
    // A cell can end one link and begin another; both go.
    RemoveLinks(level.TransporterToMap, level.TransporterFromMap, cell.ToInt());
    RemoveLinks(level.PortalToMap, level.PortalFromMap, cell.ToInt());
}

void Brushes::EditScrollPaper(StageData& level, Position cell, int hp) {
    AddBlock(level, cell, SpecialType::ScrollPaper, hp, TBlockColor::None);
}
void Brushes::EditGrassland(StageData& level, Position cell) {
    AddBlock(level, cell, SpecialType::Grassland, 0, TBlockColor::None);
}
void Brushes::EditExplosive(StageData& level, Position cell, int hp, TBlockColor color) {
    AddBlock(level, cell, SpecialType::Explosive, hp, color);
}
void Brushes::EditPaintBucket(StageData& level, Position cell) {
    AddBlock(level, cell, SpecialType::PaintBucket, 0, TBlockColor::None);
}
