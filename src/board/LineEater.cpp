/*
 * Turns a match that the search found into eaten pieces. If the match earns a special, that is
 * made first; then the other pieces are eaten and marked with what hit them. The scans over many
 * cells go through EatLineOnce and share a list of the specials they have made, so that a new
 * special doesn't start another match in the same pass.
 */
#include "board/LineEater.h"

#include "board/BoardHits.h"
#include "board/CellObstacles.h"
#include "board/ColorCells.h"
#include "board/GameArea.h"
#include "board/GameUitil.h"
#include "board/MatchSearch.h"
#include "leveldata/CapsConfig.h"

bool LineEater::EatLine(Position position) {
    MatchResult match;
    return EatLine(position, match);
}

bool LineEater::EatLine(Position position, MatchResult& match) {
    MatchCells cells;
    if (!m_board.Search->CheckEatLine(position, cells, match)) return false;

    const bool makesSpecial = match.genSpecial != TSpecialBlock::Normal;
    if (makesSpecial)
        MakeMatchSpecial(position, cells, match);
    else if (m_board.m_isExchangeMatch && m_board.IsGameType())
        m_host.TriggerMatchWithoutBomb();

    for (int i = 0; i < match.sameColorCount; ++i) {
        // The piece in this cell has become the special and must stay: a match of four that makes
        // one eats three.
        if (cells[i] == match.posToGenSpecial) continue;
        if (makesSpecial)
            m_board.EatBlock(cells[i]);
        else
            m_board.EatBlock(cells[i], {.effect = CapsConfig::EatEffect, .audio = "Eat", .anim = CapsConfig::EatAnim});
        m_board.Grid(cells[i]).hitBy = HitType::Match;
        if (LogicBlock* block = m_board.GetBlock(cells[i])) {
            block->hitBy = HitType::Match;
            block->eatLinePos = position;
            block->m_bEatByGenSpecial = makesSpecial;
        }
    }

    // Cleared only after its readers above and in MakeMatchSpecial; from here on a match no longer
    // counts as made by the exchange.
    m_board.m_isExchangeMatch = false;
    for (const Position cell : UsedCells()) m_board.Grid(cell).hasProcessThingsAround = false;
    if (m_board.IsGameType()) m_host.AddCombo(match.sameColorCount, position, match.scoreKItem);
    m_board.GenerateGrass();
    return true;
}

bool LineEater::EatLineOnce(Position position, PositionList& made) {
    const LogicBlock* block = m_board.GetBlock(position);
    MatchResult match;
    // EatLine must come last, since it eats as soon as it finds. The tests before it keep out
    // empty cells, pieces already being eaten and specials just made.
    if (block == nullptr || block->IsEating() || made.Contains(position) || !EatLine(position, match)) return false;
    if (match.posToGenSpecial.IsAvailable()) made.Add(match.posToGenSpecial);
    return true;
}

bool LineEater::Match3GameZone() {
    if (!ColorCells(m_board).MayHaveMatch()) return false;
    bool eaten = false;
    PositionList made;
    // The right side of |= runs for each cell, so the scan goes on after the first match.
    for (const Position cell : UsedCells()) eaten |= EatLineOnce(cell, made);
    return eaten;
}

bool LineEater::IdleStateCheckEat() {
    bool eaten = false;
    PositionList made;
    while (!m_board.m_idleStateCheckList.Empty()) {
        const Position cell = m_board.m_idleStateCheckList.Last();
        eaten |= EatLineOnce(cell, made);
        // Removed by value and after the eat, so that the right cell goes even if the list has
        // grown meanwhile.
        m_board.m_idleStateCheckList.Remove(cell);
    }
    return eaten;
}

// The piece in the special's cell stays and changes its kind. If it was a special itself, it vanishes without going
// off.
void LineEater::MakeMatchSpecial(Position position, const MatchCells& cells, const MatchResult& match) {
    if (m_board.IsGameType()) {
        m_host.OnSpecialMade();
        if (m_board.m_isExchangeMatch) m_host.TriggerGetBomb();
        for (int i = 0; i < match.sameColorCount; ++i)
            m_view.AddGridFlash(cells[i], m_board.GetBlock(position)->m_color, 0);
    }

    const Position cell = match.posToGenSpecial;
    LogicBlock& block = *m_board.GetBlock(cell);
    // The piece stays, so a bubble's offset and turn would otherwise pass to its new kind.
    if (block.special == TSpecialBlock::ColorBubble) {
        block.SetTransPos(0, 0, 0);
        block.SetTransRotations(0, 0, 0);
    }
    // EatLine skips this cell, so its jelly and its neighbours are hit from here.
    m_board.Obstacles->HitJelly(cell);
    m_board.Hits->EatAround(cell.x, cell.y, {cell.x, cell.y, m_board.CurTime, nullptr});

    // Must come before the piece changes its kind, as the test reads the old one. A special that
    // is replaced still counts toward its target; a normal piece has None and is left out.
    if (block.CollectIndex >= 0 && GameUitil::GetBlockColor(block.special) != TBlockColor::None)
        m_host.AddCollect(cell, block.CollectIndex, "ColorBubble");

    m_board.TurnInto(block, match.genSpecial);
    block.RefreshBlockSprite();
    // A cage shows what it holds.
    if (m_level.CheckFlag(cell.x, cell.y, GridFlag::Cage)) m_view.ProcessGridSprites(cell.x, cell.y, true);
    m_board.ProcessSpecialWhenHit(cell);
    if (m_board.IsGameType()) m_host.PlayGenSpecialEffect(match.genSpecial, cell, block.m_color);
}
