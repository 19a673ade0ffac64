#include "play/MoveHints.h"

#include "board/ColorCells.h"
#include "board/GameUitil.h"
#include "board/MatchSearch.h"
#include "core/GlobalVars.h"
#include "play/LevelClock.h"
#include "play/LevelView.h"

namespace {

// How good a hint is. The first of the best rank ends the search.
enum HintRank { NoHint = 0, AnyPair = 1, TargetLine = 2, TargetPair = 3 };

constexpr double ShowHelpTimeInterval = 3;  // idle seconds before a hint
constexpr double ShowHelpAnimDuration = 2;

}  // namespace

MoveHints::MoveHints(GameArea& board, LevelView& view, const LevelClock& clock)
    : m_board(board), m_view(view), m_clock(clock) {}

bool MoveHints::IsTargetColor(Position cell) const {
    return m_board.FindUnFinishedColorCollectIndex(m_board.GetBlockColor(cell)) >= 0;
}

bool MoveHints::CanHelpWith(Position cell) const {
    return m_board.IsPickable(cell) && !m_board.IsShielded(cell) && !m_board.IsBehindClosedDoor(cell);
}

bool MoveHints::Help() {
    m_saveHelpBlocksCount = 0;
    m_lastHelpTime = m_clock.Now();
    int best = NoHint;
    const SwapMatches swaps(m_board);
    CellSet movable, coloured, bombs;
    for (const Position cell : UsedCells()) {
        if (!CanHelpWith(cell)) continue;
        const LogicBlock& block = *m_board.GetBlock(cell);
        const bool isMovable = SepcialDropConfig::Of(block.special).exchange;
        movable.Put(cell, isMovable);
        coloured.Put(cell, isMovable && block.m_color <= TBlockColor::NotInUse);
        bombs.Put(cell, block.special == TSpecialBlock::Rainbow || GameUitil::IsBomb(block.special));
    }
    for (const Position cell : coloured) {
        for (const TDirection direction : StraightDirections) {
            const Position next = GoTo(cell, direction);
            if (!next.IsOnBoard() || !movable.Has(next) || m_board.HasRopes(cell.x, cell.y, direction)) continue;
            if (bombs.Has(next) && HelpWithPair(cell, next, best)) return true;
            // A pair comes up from both of its cells, but its lines are the same.
            const bool wasSeen = direction == TDirection::EDir_Up || direction == TDirection::EDir_Left;
            if (wasSeen && coloured.Has(next)) continue;
            if (swaps.MayMatch(cell, direction)) HelpWithLine(cell, next, best);
            if (swaps.MayMatch(next, GetOtherDirection(direction))) HelpWithLine(next, cell, best);
        }
    }
    return best > NoHint || m_saveHelpBlocksCount > 2;
}

// A colour bomb and a coloured piece, or two bombs. True when it is as good as a hint can be.
bool MoveHints::HelpWithPair(Position cell, Position next, int& best) {
    const TSpecialBlock kind = m_board.GetBlock(cell)->special;
    const TSpecialBlock nextKind = m_board.GetBlock(next)->special;
    const bool colorBomb =
        nextKind == TSpecialBlock::Rainbow && SepcialDropConfig::Of(kind).hasColor && !GameUitil::IsBomb(kind);
    const bool bombPair = GameUitil::IsBomb(kind) && GameUitil::IsBomb(nextKind);
    if (!colorBomb && !bombPair) return false;

    const bool targeted = IsTargetColor(cell) || (bombPair && IsTargetColor(next));
    if (!targeted && best != NoHint) return false;
    m_saveHelpBlocks[0] = cell;
    m_saveHelpBlocks[1] = next;
    m_saveHelpBlocksCount = 2;
    m_helpMove = {cell, next};
    best = targeted ? TargetPair : AnyPair;
    return targeted;
}

// The line that the piece would make in the other's place.
void MoveHints::HelpWithLine(Position from, Position to, int& best) {
    const int rank = IsTargetColor(from) ? TargetLine : NoHint;
    if (rank == NoHint && best != NoHint) return;
    MatchCells cells;
    MatchResult match;
    if (!m_board.Search->CheckSwappedLine(from, to, cells, match)) return;
    // The hint shows the piece to move where it stands now.
    cells[0] = from;
    if (best < rank || m_saveHelpBlocksCount < match.sameColorCount) {
        m_saveHelpBlocks = cells;
        m_saveHelpBlocksCount = match.sameColorCount;
        m_helpMove = {from, to};
    }
    best = std::max(best, rank);
}

bool MoveHints::HasMove() {
    return m_saveHelpBlocksCount > 0 || m_lastHelpTime >= m_clock.Now() || Help();
}

void MoveHints::ShowIfDue() {
    const bool isDue = m_clock.Now() > m_lastHelpTime + ShowHelpTimeInterval + ShowHelpAnimDuration;
    if (m_saveHelpBlocksCount == 0 || !isDue || GlobalVars::UsingItem != PurchasedItem::None) return;
    Pause(0);
    ShowHelpAnim();
}

void MoveHints::ShowHelpAnim() {
    if (m_saveHelpBlocksCount > 0 && m_board.GetBlock(m_saveHelpBlocks[1]) != nullptr) m_view.ShowHelp(HelpCells());
}

void MoveHints::ClearHelpPoint() {
    if (m_saveHelpBlocksCount > 0) {
        m_view.ClearHelp(HelpCells());
        Forget();
    }
    m_board.Host().m_lastFlashBlockTime = m_clock.Now();
}

void MoveHints::Forget() {
    m_saveHelpBlocksCount = 0;
    Pause(0);
}

void MoveHints::Pause(double seconds) {
    m_lastHelpTime = m_clock.Now() + seconds;
}
