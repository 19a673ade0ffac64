/*
 * Plans new obstacles or special pieces around a cell, carries the plan out and reports it to the
 * view. Planning spreads a configured element along a row, a column, both or a spiral, and each
 * cell that can take it becomes an entry with its own start time. Jelly changes the level while it
 * is planned and is queued just to be shown. The other entries wait in a second queue until the
 * drop ends, are checked against the board as it is then, and leave the queue once nothing moves.
 * Both queues live in the board, not here.
 */
#include "board/AreaElements.h"

#include "board/GameArea.h"

namespace {

constexpr float LineInterval = 0.1f;  // seconds between cells, from the centre outward
constexpr float CircleInterval = 0.05f;

enum ActionType { RowAction = 1, ColumnAction, CrossAction, CircleAction };

// The defaults mean that there is nothing to generate: NotGenerateCap stands for no flag, and
// Normal for no special piece.
struct Element {
    GridFlag flag = GridFlag::NotGenerateCap;
    TSpecialBlock special = TSpecialBlock::Normal;
};

// By the level's code of the element.
constexpr Element Elements[] = {
    {},
    {GridFlag::Jelly},
    {GridFlag::JellyDouble},
    {GridFlag::Stone},
    {GridFlag::Stone2},
    {GridFlag::Chocolate},
    {GridFlag::NotGenerateCap, TSpecialBlock::Bomb},
    {GridFlag::NotGenerateCap, TSpecialBlock::EatLineDir0},
    {GridFlag::NotGenerateCap, TSpecialBlock::EatLineDir1},
    {GridFlag::NotGenerateCap, TSpecialBlock::WenXiang},
    {GridFlag::NotGenerateCap, TSpecialBlock::Bee},
    {GridFlag::NotGenerateCap, TSpecialBlock::Virus},
    {GridFlag::NotGenerateCap, TSpecialBlock::FissionVirus},
    {GridFlag::Jelly},
    {GridFlag::Jelly},
    {GridFlag::NotGenerateCap, TSpecialBlock::PaintBucket},
};

// The table has 16 entries, so codes such as -1 or 16 give the empty element, which
// CreateReachElements drops.
Element GetGenData(int data) {
    return data >= 0 && data < static_cast<int>(std::size(Elements)) ? Elements[data] : Element();
}

// The place of an offset in a spiral from the centre to the right and on clockwise, from 1.
int Spiral(int x, int y) {
    const int ring = std::max(std::abs(x), std::abs(y));
    const int last = (2 * ring + 1) * (2 * ring + 1);
    // This side must be tested first, because it holds the corner that ends the ring. For offset
    // (1, -1) it gives 9 + 1 - 1 = 9, while the last formula would give 9 - 7 - 1 = 1, the place
    // of the centre. At the other corners the formulas agree.
    if (y == -ring) return last + x + y;
    if (x == -ring) return last + 3 * x - y;
    if (y == ring) return last - 5 * y - x;
    return last - 7 * x + y;
}

// The offset at a place of the spiral.
Position SpiralOffset(int place, int radius) {
    for (const Position offset : CellRange{{-radius, -radius}, {radius, radius}})
        if (Spiral(offset.x, offset.y) == place) return offset;
    return {};
}

}  // namespace

void AreaElements::GenAreaElements(Position pos) {
    // A finished stage drops whatever is still planned, so nothing more is carried out or shown.
    if (m_host.IsStageFinish()) {
        m_board.m_genAreaGrid.clear();
        m_board.m_genAreaBlocks.clear();
        return;
    }
    const int source = pos.ToInt();
    const LogicBlock* block = m_board.GetBlock(pos);
    if (block == nullptr) return;
    const auto* found = m_level.SpecialAreaGenTypes.TryGet(block->special);
    const auto isOurs = [source](const DelyGen& it) { return it.source == source; };
    // A cell whose earlier plan is still queued does not plan again, even if that plan has been
    // applied but not yet shown.
    if (found == nullptr || std::any_of(m_board.m_genAreaBlocks.begin(), m_board.m_genAreaBlocks.end(), isOurs)) return;

    const AreaGenConfig& config = **found;
    // Range 0 means the whole board for lines; with another range a line reaches one cell to each
    // side. A circle uses the number itself, and takes 1 for range 0.
    const bool whole = config.range == 0;
    const Position first = whole ? Position(BlockXStart, BlockYStart) : Position(pos.x - 1, pos.y - 1);
    const Position last = whole ? Position(BlockXEnd, BlockYEnd) : Position(pos.x + 1, pos.y + 1);
    if (config.actionType == RowAction || config.actionType == CrossAction)
        CreateLine(false, pos, first.x, last.x, config.elementType);
    if (config.actionType == ColumnAction || config.actionType == CrossAction)
        CreateLine(true, pos, first.y, last.y, config.elementType);
    if (config.actionType == CircleAction) CreateCircle(pos, whole ? 1 : config.range, config.elementType);
}

bool AreaElements::IsGenerationDue() const {
    // Applied entries can stay in the queue until they are shown, so a filled queue alone does not
    // mean that work is due.
    return std::any_of(m_board.m_genAreaBlocks.begin(), m_board.m_genAreaBlocks.end(),
                       [](const DelyGen& it) { return !it.applied; });
}

float AreaElements::GenAreaBlockWhenDropEnd() {
    constexpr float SecondsPerCell = 0.05f;
    for (DelyGen& generation : m_board.m_genAreaBlocks) {
        // Marking the entry while testing it keeps a second call from generating the same cell
        // twice.
        if (std::exchange(generation.applied, true)) continue;
        const Position cell{generation.x, generation.y};
        // Pieces have moved since the planning, so the cell is judged now. A refused entry stays
        // queued as dropped, and ShowGenerated removes it without showing it.
        generation.dropped = !CanGenerateAt(generation);
        if (generation.dropped) continue;
        if (generation.genSpecial != TSpecialBlock::Normal) {
            LogicBlock& block = *m_board.GetBlock(cell);
            // What a virus gives back. The piece may have been under another one before.
            block.saveSpecial = TSpecialBlock::Normal;
            block.saveColor = block.m_color;
            m_board.TurnInto(block, generation.genSpecial);
            if (block.IsVirus()) block.m_color = TBlockColor::None;  // or another could take it as a plain piece
            // The piece counts toward its target from now on; its new picture comes later.
            block.LogicBlock::RefreshBlockSprite();
        } else {
            m_level.AddFlag(cell.x, cell.y, generation.genFlag | GridFlag::NotGenerateCap);
            m_level.ClearFlag(cell.x, cell.y, GridFlag::GenerateCap);
            // CanGenerateAt has made sure that there is a piece here. The view gets it before the
            // cell is displaced.
            if (m_board.IsGameType()) m_view.CoverPiece(*m_board.GetGameBlock(cell));
            m_board.DisplaceBlock(cell);
            m_board.RefreshGridData(cell.x, cell.y);
        }
    }

    // The last piece decides how long the board waits.
    const int lastSource = m_board.m_genAreaBlocks.empty() ? 0 : m_board.m_genAreaBlocks.back().source;
    // With six entries from the last source, one of them dropped, the wait is 5 * 0.05 = 0.25 s.
    // Entries of other sources add nothing.
    const auto count = std::count_if(m_board.m_genAreaBlocks.begin(), m_board.m_genAreaBlocks.end(),
                                     [&](const DelyGen& it) { return it.source == lastSource && !it.dropped; });
    m_level.CalcStoneCount();
    m_level.CalcChocoCount();
    return SecondsPerCell * static_cast<float>(count);
}

// What still waits for the board to settle stays in its queue.
void AreaElements::ShowGenerated(bool nothingMoving) {
    // The answer tells erase_if whether to remove the entry: one not yet applied stays, a dropped
    // one goes silently, and the rest go after they are shown.
    const auto show = [this](const DelyGen& generation) {
        if (!generation.applied || generation.dropped) return generation.applied;
        m_view.ShowGenerated(generation);
        if (generation.genSpecial != TSpecialBlock::Normal)
            m_host.AddDelayFunc(generation.genTime, [this, cell = Position(generation.x, generation.y)] {
                // The piece is looked up when the time comes, since the cell may be empty or hold
                // another one by then.
                if (LogicBlock* block = m_board.GetBlock(cell)) block->RefreshBlockSprite();
            });
        return true;
    };
    std::erase_if(m_board.m_genAreaGrid, show);
    if (nothingMoving) std::erase_if(m_board.m_genAreaBlocks, show);
}

// Both halves of the line start at the centre at the same time.
void AreaElements::CreateLine(bool isColumn, Position center, int posStart, int posEnd, int data) {
    const int from = isColumn ? center.y : center.x;
    const auto cellAt = [&](int i) { return isColumn ? Position(center.x, i) : Position(i, center.y); };
    int dealIndex = 0;
    for (int i = from; i <= posEnd; ++i) CreateReachElements(data, dealIndex, cellAt(i), center, LineInterval);
    dealIndex = 0;
    // The centre belongs to the first half. If all cells take the element, the centre and this
    // half's first cell start at 0 s, and the first cell on the other side at 0.1 s.
    for (int i = from - 1; i >= posStart; --i) CreateReachElements(data, dealIndex, cellAt(i), center, LineInterval);
}

void AreaElements::CreateCircle(Position posStart, int circleNum, int data) {
    circleNum = std::clamp(circleNum, 0, BlockCountX);  // beyond that there is no board
    // The walk ends at this cell if it is in use, which makes a square of 2 * circleNum cells a
    // side. For 1 the stop is at offset (0, 1), place 4, giving 2 by 2 cells; for 2 it is at (-1,
    // 2), place 16, giving 4 by 4.
    const Position stop{posStart.x + 1 - circleNum, posStart.y + circleNum};
    const int places = (2 * circleNum + 1) * (2 * circleNum + 1);
    int dealIndex = 0;
    for (int place = 1; place <= places; ++place) {
        const Position offset = SpiralOffset(place, circleNum);
        const Position cell{posStart.x + offset.x, posStart.y + offset.y};
        if (!IsUsed(cell)) continue;
        CreateReachElements(data, dealIndex, cell, posStart, CircleInterval);
        if (cell == stop) return;
    }
}

// Plans one cell. Jelly comes at once, everything else when the board has settled.
void AreaElements::CreateReachElements(int data, int& dealIndex, Position cell, Position centerPos, float animSpace) {
    if (!IsUsed(cell)) return;
    const Element element = GetGenData(data);
    const bool isFlag = element.flag != GridFlag::NotGenerateCap;
    const bool isJelly = element.flag == GridFlag::Jelly || element.flag == GridFlag::JellyDouble;
    // A flag needs a cell that has some grid data already, and a special piece must be other than
    // Normal. Cells turned away here or below do not advance dealIndex, so they leave no gap in
    // the timing.
    if (isFlag ? m_level.GridData[cell.x][cell.y] == 0 : element.special == TSpecialBlock::Normal) return;
    if (isJelly && !AddJelly(cell, element.flag)) return;
    if (isFlag) m_board.CalcPowerDownAndGridElements();

    std::vector<DelyGen>& queue = isJelly ? m_board.m_genAreaGrid : m_board.m_genAreaBlocks;
    queue.push_back({.genSpecial = element.special,
                     .genFlag = element.flag,
                     .genInStopDroping = !isJelly,
                     .genTime = static_cast<float>(dealIndex++) * animSpace,
                     .x = cell.x,
                     .y = cell.y,
                     .source = centerPos.ToInt(),
                     .applied = isJelly});
}

bool AreaElements::AddJelly(Position cell, GridFlag jelly) {
    // Jelly builds up to double: a bare cell gets the planned kind, single jelly becomes double,
    // and double takes no more, so no entry is queued.
    if (m_level.CheckFlag(cell.x, cell.y, GridFlag::JellyDouble)) return false;
    const bool hadJelly = m_level.CheckFlag(cell.x, cell.y, GridFlag::Jelly);
    m_level.ClearFlag(cell.x, cell.y, GridFlag::Jelly);
    m_level.AddFlag(cell.x, cell.y, hadJelly ? GridFlag::JellyDouble : jelly);
    m_view.ProcessGridSprites(cell.x, cell.y, false);
    m_level.RefreshJellyCount();
    return true;
}

bool AreaElements::CanGenerateAt(const DelyGen& generation) const {
    const Position cell{generation.x, generation.y};
    const LogicBlock* block = m_board.GetBlock(cell);
    // Only a plain, uncovered piece at rest from eating gives way; a special one, a caged one or
    // an empty cell does not.
    if (block == nullptr || block->IsEating() || block->special != TSpecialBlock::Normal || m_board.IsCovered(cell) ||
        m_level.CheckFlag(cell.x, cell.y, GridFlag::Cage))
        return false;
    return generation.genFlag == GridFlag::NotGenerateCap || !m_level.CheckFlag(cell.x, cell.y, generation.genFlag);
}
