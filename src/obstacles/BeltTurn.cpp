#include "obstacles/BeltTurn.h"

#include "engine/base/Log.h"

namespace {

using Links = StageData::CellMap<std::shared_ptr<Portal>>;
using Ring = InlineList<Portal*, BoardCellCount>;

// The links from a cell on until they come back to it. False where they never do: a link is missing, or one is met
// twice. Such a belt is logged and holds still.
bool FollowRing(const Links& links, Position start, Ring& ring) {
    for (Position cell = start;;) {
        const auto* link = links.TryGet(cell.ToInt());
        if (link == nullptr || ring.Contains(link->get())) {
            engine::Log::Error("The PortalAuto breaks at " + std::to_string(cell.x) + "," + std::to_string(cell.y));
            return false;
        }
        ring.Add(link->get());
        cell = (*link)->to;
        if (cell == start) return true;
    }
}

}  // namespace

// Whether nothing on the cell keeps its ring from turning.
bool BeltTurn::CanBeltMove(Position cell) const {
    const LogicBlock* block = m_blockArea.GetBlock(cell);
    return PlayingStageData.CheckDropAble(cell.x, cell.y) && !m_blockArea.IsBehindClosedDoor(cell) &&
           (block == nullptr || block->special != TSpecialBlock::Flame);
}

float BeltTurn::ProcessPortalMoveStart() {
    float time = 0;
    m_blockArea.m_autoMoveList.Clear();
    const Links& links = PlayingStageData.TransporterFromMap;
    for (const auto& [from, link] : links) link->bStoped = link->bProcessed = false;
    for (const auto& [from, link] : links) {
        if (link->flag < Portal::ConveyorBelt || link->bProcessed) continue;
        Ring ring;
        const bool closed = FollowRing(links, Position::CreatePosition(from), ring);
        const bool moves = closed && std::all_of(ring.begin(), ring.end(),
                                                 [this](const Portal* part) { return CanBeltMove(part->from); });
        // A broken belt may lead into a sound ring, which then gets its own turn.
        for (Portal* part : ring)
            if (closed || part == link.get()) {
                part->bProcessed = true;
                part->bStoped = !moves;
            }
        if (moves)
            for (const Portal* part : ring) time = std::max(time, CarryBlock(part->from, part->to));
    }
    return time;
}

float BeltTurn::CarryBlock(Position from, Position to) {
    GameBlock* block = m_blockArea.GetGameBlock(from);
    m_blockArea.m_autoMoveList.Add({from, to, block});
    m_blockArea.SetIdleStateEatPos(to);
    return block == nullptr ? 0 : EffectBlockOnPortalMoveAgile(to, *block, Distance(from, to) > 1);
}

float BeltTurn::EffectBlockOnPortalMoveAgile(Position to, GameBlock& block, bool bGap) {
    m_view.PlayBeltMove(block, to, bGap);
    return m_view.GetDuration(bGap ? "SuperVirus" : "OnPortalMoveX");
}

// Every cell of a ring gets what stands on the cell before it by now, be it nothing: a booster may have taken pieces
// away while the belt ran.
void BeltTurn::ProcessPortalMoveEnd() {
    for (AutoMoveBlock& move : m_blockArea.m_autoMoveList) move.block = m_blockArea.GetBlock(move.from);
    for (const AutoMoveBlock& move : m_blockArea.m_autoMoveList) {
        m_blockArea.SetBlock(move.to, move.block);
        if (move.block != nullptr) move.block->ResetMove();
    }
    m_blockArea.m_autoMoveList.Clear();
}
