/*
 * Takes hits for obstacles that span several cells and clears them away when their life runs out.
 * Each covered cell leads to the origin cell, which holds the shared life. A hit lowers that life;
 * at zero the grid is removed at once on a simulated board, or after its animation on the live
 * one. The removal counts the collect, frees the cells and lets pieces drop in.
 */
#include "board/BigGridHits.h"

#include "board/GameArea.h"

bool BigGridHits::HitBigGrid(Position pos, bool isFromBeside) {
    const BigGridData* data = m_board.Grid(pos).bigGridData;
    if (data == nullptr) return false;
    const Position origin = m_board.Grid(pos).bigGridAttachTo;
    const auto cellAt = [&](Position offset) { return Position(origin.x + offset.x, origin.y + offset.y); };

    if (isFromBeside) {
        // One match hits the whole grid once, however many of its cells it touches.
        for (const Position offset : data->PositionArray)
            if (m_board.Grid(cellAt(offset)).hasProcessThingsAround) return false;
        // All cells are marked, not just the one touched, so a later hit from beside on another
        // cell of this grid is turned away above.
        for (const Position offset : data->PositionArray) m_board.Grid(cellAt(offset)).hasProcessThingsAround = true;
    }

    int& life = m_board.Grid(origin).hp;
    if (life < 1) return false;  // it is leaving
    if (--life > 0) {
        m_view.HitBigGrid(origin, data->ID, life);
        return true;
    }
    if (!m_board.IsGameType()) {
        RemoveBigGrid(origin, true, 0);
        return true;
    }

    // Stays set while the animation runs; TearDownBigGrid works it out anew.
    m_board.m_isEatingBigBlock = true;
    m_host.AddProgress(2000, pos);
    for (const Position offset : data->PositionArray)
        m_view.AddGridParticleEffect("EatEffect", "", cellAt(offset), 0.1f);
    constexpr std::string_view Removal = "BigGridRemove";
    m_view.PlayAnimation({.name = Removal, .target = BoardAnimation::Target::BigGrid, .cell = origin});
    m_host.AddDelayFunc(m_view.GetDuration(Removal), [this, origin] { RemoveBigGrid(origin, true, 0); });
    return true;
}

void BigGridHits::RemoveBigGrid(Position pos, bool bDropDown, float delay) {
    const Position origin = m_board.Grid(pos).bigGridAttachTo;
    if (delay <= 0 || !m_board.IsGameType()) return TearDownBigGrid(pos, origin, bDropDown);
    m_host.AddDelayFunc(delay, [this, pos, origin, bDropDown] { TearDownBigGrid(pos, origin, bDropDown); });
}

void BigGridHits::TearDownBigGrid(Position pos, Position origin, bool bDropDown) {
    const BigGridData* data = m_board.Grid(pos).bigGridData;
    // A second removal finds the data already gone and stops, so the grid is collected once.
    if (data == nullptr) return;
    const auto target = static_cast<TBlockColor>(ToNumber(TBlockColor::BigGrid1) + data->ID);
    if (m_board.IsGameType()) m_host.AddEatBlock(target, 1);
    PieceName card("BigGridCard");
    card += data->ID;
    m_host.TriggerCollect(target, card, pos);
    m_board.CountDown(target);

    for (const Position offset : data->PositionArray) {
        const Position cell{origin.x + offset.x, origin.y + offset.y};
        // Only the cell's pointer is cleared. The loop goes on reading the offsets through data.
        m_board.Grid(cell).bigGridData = nullptr;
        m_level.ClearFlag(cell.x, cell.y, GridFlag::BigBlock);
        m_level.AddFlag(cell.x, cell.y, GridFlag::GenerateCap);
        m_board.RefreshGridData(cell.x, cell.y);
    }
    m_view.RemoveBigGrid(origin);
    // The entry must go before the check below, or this grid, whose life is 0, would itself keep
    // m_isEatingBigBlock set.
    m_level.BigGridsMap.Remove(origin.ToInt());
    if (bDropDown) m_board.DropDown();
    // One match may take several, and the board waits for the last of them.
    m_board.m_isEatingBigBlock = std::ranges::any_of(m_level.BigGridsMap, [this](const auto& other) {
        return m_board.Grid(Position::CreatePosition(other.first)).hp < 1;
    });
    m_board.Wake();
}
