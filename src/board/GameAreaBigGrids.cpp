// Big grids: obstacles that cover several cells, take hits on any of them and leave the board as a whole.
#include "board/GameArea.h"

// Returns true when the grid has lost a life, and false when the cell has no big grid, when this
// match has hit it already or when its life is used up. The life is kept at the origin cell, so
// hits on different cells draw on the same number.
bool GameArea::HitBigGrid(Position pos, bool bChangeClearAroundFlag) {
    const BigGridData* data = Grid(pos).bigGridData;
    if (data == nullptr) return false;
    const Position origin = Grid(pos).bigGridAttachTo;
    const auto cellAt = [&](Position offset) { return Position(origin.x + offset.x, origin.y + offset.y); };

    if (bChangeClearAroundFlag) {
        // One match hits the whole grid once, however many of its cells it touches.
        for (const Position offset : data->PositionArray)
            if (Grid(cellAt(offset)).hasProcessThingsAround) return false;
        for (const Position offset : data->PositionArray) Grid(cellAt(offset)).hasProcessThingsAround = true;
    }

    int& life = Grid(origin).hp;
    if (life < 1) return false;  // it is leaving
    // With hp 2, the first hit leaves 1 and only tells the view; the second leaves 0 and goes on
    // to the removal.
    if (--life > 0) {
        m_view.HitBigGrid(origin, data->ID, life);
        return true;
    }
    // A simulated board waits for no animation: the grid is torn down within this call.
    if (!IsGameType()) {
        RemoveBigGrid(origin, true, 0);
        return true;
    }

    m_isEatingBigBlock = true;
    m_host.AddProgress(2000, pos);
    for (const Position offset : data->PositionArray)
        m_view.AddGridParticleEffect("EatEffect", "", cellAt(offset), 0.1f);
    constexpr std::string_view Removal = "BigGridRemove";
    m_view.PlayAnimation({.name = Removal, .target = BoardAnimation::Target::BigGrid, .cell = origin});
    // Until this runs, hp stays at 0 in the origin cell. That turns away further hits, and it is
    // how TearDownBigGrid recognises other grids that are still leaving.
    m_host.AddDelayFunc(m_view.GetDuration(Removal), [this, origin] { RemoveBigGrid(origin, true, 0); });
    return true;
}

void GameArea::RemoveBigGrid(Position pos, bool bDropDown, float delay) {
    const Position origin = Grid(pos).bigGridAttachTo;
    if (delay <= 0 || !IsGameType()) return TearDownBigGrid(pos, origin, bDropDown);
    // The origin is read before the wait. If the cell has lost its grid by the time this runs,
    // TearDownBigGrid returns without counting it again.
    m_host.AddDelayFunc(delay, [this, pos, origin, bDropDown] { TearDownBigGrid(pos, origin, bDropDown); });
}

void GameArea::TearDownBigGrid(Position pos, Position origin, bool bDropDown) {
    const BigGridData* data = Grid(pos).bigGridData;
    if (data == nullptr) return;
    const auto target = static_cast<TBlockColor>(ToNumber(TBlockColor::BigGrid1) + data->ID);
    if (IsGameType()) m_host.AddEatBlock(target, 1);
    PieceName card("BigGridCard");
    card += data->ID;
    m_host.TriggerCollect(target, card, pos);
    CountDown(target);

    for (const Position offset : data->PositionArray) {
        const Position cell{origin.x + offset.x, origin.y + offset.y};
        // Only the cell's pointer is cleared; data still points to the template, so the loop can
        // go on reading its offsets.
        Grid(cell).bigGridData = nullptr;
        PlayingStageData->ClearFlag(cell.x, cell.y, GridFlag::BigBlock);
        PlayingStageData->AddFlag(cell.x, cell.y, GridFlag::GenerateCap);
        // Has to follow the changes above, since it judges the cell by what lies there now.
        RefreshGridData(cell.x, cell.y);
    }
    m_view.RemoveBigGrid(origin);
    // The grid must leave the map before the search below: after its last hit its own hp is 0, and
    // it would be taken for another one on its way out.
    PlayingStageData->BigGridsMap.Remove(origin.ToInt());
    if (bDropDown) DropDown();
    // One match may take several, and the board waits for the last of them.
    m_isEatingBigBlock = std::ranges::any_of(PlayingStageData->BigGridsMap, [this](const auto& other) {
        return Grid(Position::CreatePosition(other.first)).hp < 1;
    });
    m_needProcessDropDownEnd = true;
}
