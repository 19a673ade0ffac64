// The search for a possible move: it gives the player a hint, and when it finds nothing the board is shuffled.
#include "board/ColorCells.h"
#include "board/GameUitil.h"
#include "core/GlobalVars.h"
#include "play/GameLogic.h"

namespace {

// How good a hint is. The first of the best rank ends the search.
enum HintRank { NoHint = 0, AnyPair = 1, TargetLine = 2, TargetPair = 3 };

constexpr double ShowHelpTimeInterval = 3;  // idle seconds before a hint
constexpr double ShowHelpAnimDuration = 2;
constexpr float NoMoveNoticeTime = 1;

}  // namespace

bool GameLogic::IsTargetColor(Position cell) const {
    return FindUnFinishedColorCollectIndex(m_blockArea.GetBlockColor(cell)) >= 0;
}

bool GameLogic::CanHelpWith(Position cell) const {
    return IsPickable(cell) && !m_blockArea.IsShielded(cell) && !m_blockArea.IsBehindClosedDoor(cell);
}

bool GameLogic::Help() {
    m_saveHelpBlocksCount = 0;
    m_lastHelpTime = Now();
    int best = NoHint;
    const SwapMatches swaps(m_blockArea);
    CellSet movable, coloured, bombs;
    for (const Position cell : UsedCells()) {
        if (!CanHelpWith(cell)) continue;
        const LogicBlock& block = *m_blockArea.GetBlock(cell);
        const bool isMovable = SepcialDropConfig::Of(block.special).exchange;
        movable.Put(cell, isMovable);
        coloured.Put(cell, isMovable && block.m_color <= TBlockColor::NotInUse);
        bombs.Put(cell, block.special == TSpecialBlock::Rainbow || GameUitil::IsBomb(block.special));
    }
    for (const Position cell : coloured) {
        for (const TDirection direction : StraightDirections) {
            const Position next = GoTo(cell, direction);
            if (!next.IsOnBoard() || !movable.Has(next) || m_blockArea.HasRopes(cell.x, cell.y, direction)) continue;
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
bool GameLogic::HelpWithPair(Position cell, Position next, int& best) {
    const TSpecialBlock kind = m_blockArea.GetBlock(cell)->special;
    const TSpecialBlock nextKind = m_blockArea.GetBlock(next)->special;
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
void GameLogic::HelpWithLine(Position from, Position to, int& best) {
    const int rank = IsTargetColor(from) ? TargetLine : NoHint;
    if (rank == NoHint && best != NoHint) return;
    GameArea::MatchCells cells;
    MatchResult match;
    if (!m_blockArea.CheckSwappedLine(from, to, cells, match)) return;
    // The hint shows the piece to move where it stands now.
    cells[0] = from;
    if (best < rank || m_saveHelpBlocksCount < match.sameColorCount) {
        m_saveHelpBlocks = cells;
        m_saveHelpBlocksCount = match.sameColorCount;
        m_helpMove = {from, to};
    }
    best = std::max(best, rank);
}

void GameLogic::ProcessHelp() {
    if (m_lastHelpTime <= 0 || !IsBoardStill() || !IsMoveAble() || IsStageFinish()) return;
    const double now = Now();
    if (m_saveHelpBlocksCount > 0) {
        if (now > m_lastHelpTime + ShowHelpTimeInterval + ShowHelpAnimDuration &&
            GlobalVars::UsingItem == PurchasedItem::None) {
            m_lastHelpTime = now;
            ShowHelpAnim();
        }
    } else if (m_idleBoardChecked && m_lastHelpTime < now && !Help()) {
        m_windows->ShowTargetBanner(TargetMode::AutoResort);
        AddDelayFunc(NoMoveNoticeTime, [this] { m_windows->HideTargetBanner(); });
        ChangeFlow(TGameFlow::EGameState_ResortAnim);
    }
    VirusRandomWink();
}

void GameLogic::ShowHelpAnim() {
    if (m_saveHelpBlocksCount < 1 || m_blockArea.GetBlock(m_saveHelpBlocks[1]) == nullptr) return;
    m_view.ShowHelp(HelpCells());
}

void GameLogic::ClearHelpPoint() {
    if (m_saveHelpBlocksCount > 0) {
        m_view.ClearHelp(HelpCells());
        for (Position& cell : m_saveHelpBlocks) cell.MakeItUnAvailable();
        m_lastHelpTime = Now();
    }
    m_saveHelpBlocksCount = 0;
    m_lastFlashBlockTime = Now();
}
