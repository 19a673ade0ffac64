// The brush that gives a cell its flags. What the flags stand for follows at once: the piece on the cell, the numbers
// of its obstacle, and the special blocks that were ticked with them.
#include "core/GlobalVars.h"
#include "editor/Brushes.h"
#include "editor/ChosenBrush.h"
#include "editor/DrawnLevel.h"
#include "engine/base/Errors.h"
#include "leveldata/CapsConfig.h"

namespace {

// An obstacle among these drives the piece off a linked cell. The two left out here don't, and are
// merely added to the cell's flags.
constexpr GridFlag Occupying = AnyObstacle & ~(GridFlag::ChocolateMachine | GridFlag::BigBlock);
// What a linked cell loses before it gets a new obstacle, so that the old one doesn't stay beside
// it.
constexpr GridFlag ClearedOnLink = Occupying | GridFlag::NotGenerateCap | GridFlag::GenerateCap;
constexpr GridFlag BirthsAndExits = GridFlag::Birth | GridFlag::FruitBirth | GridFlag::TimeBomberBirth |
                                    GridFlag::WenXiangBirth | GridFlag::FruitExit | GridFlag::VirusBirth |
                                    GridFlag::FissionVirusBirth | GridFlag::SuperVirusBirth | GridFlag::RandomBoxBirth |
                                    GridFlag::MilkBirth;

// Does one tap of the flag brush, and is used once. The order in Apply matters: RemoveBigGrid
// resets flags, so it comes before SetFlags; Tidy goes by the new flags, so it comes after. Fill
// then sees to the piece, and may clear births and special blocks, so the chosen ones are written
// after it.
class CellBrush {
public:
    CellBrush(StageData& level, Position cell, const BrushSettings& settings)
        : m_level(level), m_cell(cell), m_key(cell.ToInt()), m_drawn(level, cell), m_settings(settings) {}

    void Apply() {
        RemoveBigGrid();
        SetFlags();
        m_drawn.Tidy();
        if (Paints(GridFlag::RoundDoor)) SetDoor();
        Fill();
        if (ChosenBrush::IsEditingBirth && !Paints(KeepsPiece | GridFlag::Flower))
            m_level.ExtendBirths[m_key] = ChosenBrush::EditExtendSpecialBirth;
        if (Paints(GridFlag::FishBirth)) m_level.FishBirths.Set(m_key, m_settings.GetFishBirthCount());
        AddSpecialBlocks();
    }

private:
    using Numbers = std::vector<int>;

    // Asks what the brush paints, not what the cell has, and is true if even one of the flags is
    // among them. On a linked cell the two can differ.
    static bool Paints(GridFlag flags) { return (ChosenBrush::EditingGrid & static_cast<int64_t>(flags)) != 0; }

    // The ends of portals and belts keep theirs.
    void SetFlags() {
        int64_t& flags = m_level.GridData[m_cell.x][m_cell.y];
        const bool isLinked = m_level.TransporterToMap.Contains(m_key) || m_level.PortalToMap.Contains(m_key) ||
                              m_level.PortalFromMap.Contains(m_key);
        if (!isLinked) {
            // An unlinked cell takes exactly the painted flags, so a brush of 0 makes it a hole. A
            // linked one below only gains flags from a brush of 0 or more: with 0 it keeps what it
            // had.
            flags = ChosenBrush::EditingGrid;
            return;
        }
        int64_t painted = ChosenBrush::EditingGrid;
        if (Paints(Occupying)) {
            m_drawn.RemovePiece();
            m_level.ClearFlag(m_cell.x, m_cell.y, ClearedOnLink);
            painted |= static_cast<int64_t>(GridFlag::NotGenerateCap);
        }
        flags |= painted;
    }

    void SetDoor() {
        const auto list = [](Numbers numbers) { return std::make_shared<Numbers>(std::move(numbers)); };
        // The places in the lists are fixed: state as 1 or 0, opening round, closing round. The
        // default settings give 1, 1, 1 here and 0, 0, 0 in DoorsData.
        m_level.RoundDoors.Set(
            m_key, list({m_settings.GetDoorState(), m_settings.GetDoorOpenRound(), m_settings.GetDoorCloseRound()}));
        m_level.DoorsData.Set(m_key, list({m_settings.GetDoorCurrentRound(), 0, 0}));
    }

    // The first case that fits.
    void Fill() {
        if (Paints(KeepsPiece)) return FillHolder();
        if (Paints(GridFlag::Flower)) return m_drawn.RemovePiece();
        // A birth leaves the cell as it is, unless something comes with it.
        if (ChosenBrush::IsEditingBirth && !Paints(TakesCell)) return;
        if (Paints(GridFlag::JetBottle)) {
            m_drawn.RemovePiece();
            m_level.JetBottles.Set(m_key, TBlockColor::Cyan);
            return;
        }
        // The 0 needs its own test, since Paints is false for every flag then. BigBlock is left
        // out because it has its own case further down.
        if (ChosenBrush::EditingGrid == 0 || Paints(TakesCell & ~GridFlag::BigBlock)) {
            m_drawn.RemovePiece();
            m_level.ExtendBirths[m_key].reset();
            return;
        }
        if (Paints(GridFlag::GenerateCap)) return FillPlain();
        if (Paints(GridFlag::BigBlock) && ChosenBrush::EditingBigGrid) return AddBigGrid();
        if (!Paints(GridFlag::NotGenerateCap)) return;
        // SetFlags may just have painted these together with NotGenerateCap; here they are taken
        // off again.
        m_level.ClearFlag(m_cell.x, m_cell.y, BirthsAndExits);
        RemoveSpecialBlocks();
    }

    // A holder needs something inside, so an empty cell gets a purple piece. Whatever is neither
    // cage nor treasure box is treated as a collect box, and if both settings are on, empty wins
    // over target.
    void FillHolder() {
        if (!m_drawn.HasPiece()) m_drawn.PutPiece(TBlockColor::Purple);
        if (Paints(GridFlag::Cage)) return;
        if (Paints(GridFlag::TreasureBox)) {
            m_level.TreasureBoxes.Set(m_key, m_settings.GetTreasureBoxCount());
            return;
        }
        if (m_settings.IsCollectBoxEmpty())
            m_drawn.SetKind(TSpecialBlock::InBoxEmpty);
        else if (m_settings.IsCollectBoxAsTarget())
            m_drawn.SetKind(TSpecialBlock::InBoxCollect);
        m_level.CollectBoxes.Set(m_key, m_settings.GetCollectBoxHp());
    }

    // The two box kinds have no place outside a box, so they become a plain piece. Other pieces
    // stay as they are.
    void FillPlain() {
        RemoveSpecialBlocks();
        const TSpecialBlock kind = m_drawn.Kind();
        if (!m_drawn.HasPiece())
            m_drawn.PutCalmPiece();
        else if (kind == TSpecialBlock::InBoxCollect || kind == TSpecialBlock::InBoxEmpty)
            m_drawn.PutPiece(TBlockColor::Purple);
    }

    void RemoveSpecialBlocks() {
        if (m_level.specialBlockData) m_level.specialBlockData->TryRemoveBlock(m_cell);
    }

    // With the origin (3,4), an offset of (1,0) gives (4,4). Nothing is checked against the board
    // here.
    std::vector<Position> CellsOf(const BigGridData& grid, Position origin) const {
        std::vector<Position> cells;
        for (const Position offset : grid.PositionArray) cells.emplace_back(origin.x + offset.x, origin.y + offset.y);
        return cells;
    }

    void AddBigGrid() {
        const std::vector<Position> cells = CellsOf(*ChosenBrush::EditingBigGrid, m_cell);
        // All cells are tested before the first is covered. The tapped cell is left out, since
        // SetFlags has just given it BigBlock and it would fail its own test; `at` throws for an
        // index out of range.
        for (const Position cell : cells)
            if (cell != m_cell &&
                (m_level.GridData.at(cell.x).at(cell.y) == 0 || m_level.CheckFlag(cell.x, cell.y, GridFlag::BigBlock)))
                throw engine::Error("the big grid has no place there");
        m_level.BigGridsMap.Add(m_key, ChosenBrush::EditingBigGrid->ID);
        constexpr GridFlag Replaced = AnyObstacle | GridFlag::GenerateCap;
        for (const Position cell : cells) {
            m_level.ClearFlag(cell.x, cell.y, Replaced);
            m_level.AddFlag(cell.x, cell.y, GridFlag::NotGenerateCap | GridFlag::BigBlock);
            DrawnCell covered(m_level, cell);
            covered.RemovePiece();
            // The flags are changed by now, so Tidy drops the numbers of the obstacles that were
            // cleared.
            covered.Tidy();
        }
    }

    // That which covers the cell goes as a whole, and leaves plain cells.
    void RemoveBigGrid() {
        for (const auto& [key, id] : m_level.BigGridsMap) {
            const std::optional<BigGridData> grid = CapsConfig::GetBigGridData(id);
            if (!grid) continue;
            const std::vector<Position> cells = CellsOf(*grid, Position::CreatePosition(key));
            if (std::ranges::find(cells, m_cell) == cells.end()) continue;
            // The cells were worked out before this, as `key` belongs to the removed entry. For
            // the same reason the loop isn't continued but left by the return.
            m_level.BigGridsMap.Remove(key);
            for (const Position cell : cells) {
                m_level.ClearFlag(cell.x, cell.y, GridFlag::BigBlock | GridFlag::NotGenerateCap);
                m_level.AddFlag(cell.x, cell.y, GridFlag::GenerateCap);
                DrawnCell(m_level, cell).PutCalmPiece();
            }
            return;
        }
    }

    void AddSpecialBlocks() {
        // Each number is asked for only if its box is ticked, because the editor's window throws
        // where the text isn't a number.
        if (m_settings.IsEditPaper()) Brushes::EditScrollPaper(m_level, m_cell, m_settings.GetPaperHp());
        if (m_settings.IsEditGrass()) Brushes::EditGrassland(m_level, m_cell);
        if (m_settings.IsEditExplosive())
            Brushes::EditExplosive(m_level, m_cell, m_settings.GetExplosiveHp(), m_settings.GetExplosiveColor());
        if (m_settings.IsEditPaintBucket()) Brushes::EditPaintBucket(m_level, m_cell);
    }

    StageData& m_level;
    const Position m_cell;
    const int m_key;
    DrawnCell m_drawn;
    const BrushSettings& m_settings;
};

}  // namespace

void Brushes::EditStageGrid(StageData& level, Position cell, const BrushSettings& settings) {
    CellBrush(level, cell, settings).Apply();
    // The counts come from the whole level, so they are taken once all cells are changed.
    level.CalcStoneCount();
    level.CalcChocolateMachineCount();
    level.CalcChocoCount();
    level.RefreshJellyCount();
}
