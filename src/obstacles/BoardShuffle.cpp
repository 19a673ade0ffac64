/*
 * Takes the movable pieces off the board and deals them back at random, avoiding lines. AutoResort
 * makes one deal and tells whether the board can go on; EffectStateResort repeats it up to 50
 * times, each from the result of the last, and then starts the flights. Success is kept in
 * m_resortSuccess, which BoardEffects reads through HasSucceeded once the effect has acted.
 */
#include "obstacles/BoardShuffle.h"

#include "play/GameLogic.h"
#include "play/MoveHints.h"

namespace {

constexpr int MaxTries = 50;

bool MayResort(const LogicBlock* block) {
    return block != nullptr && block->SelectAble() &&
           (block->special == TSpecialBlock::Normal || SepcialDropConfig::Of(block->special).canRestore);
}

}  // namespace

void BoardShuffle::PlayAutoResortEffect() {
    m_blockArea.Host().SetSpecialEffectState(TSpecialEffect::EResortEffect, 0);
    m_logic.ClearHelpPoint();
}

bool BoardShuffle::AutoResort() {
    m_logic.ClearHelpPoint();
    bool forcedLine = false;
    PositionList cells;
    InlineList<LogicBlock*, BoardCellCount> pieces;
    for (const Position cell : UsedCells()) {
        LogicBlock* piece = m_blockArea.GetBlock(cell);
        if (!MayResort(piece)) continue;
        if (PlayingStageData.specialBlockData != nullptr && !PlayingStageData.specialBlockData->CanResort(cell))
            continue;
        cells.Add(cell);
        pieces.Add(piece);
        // The cells are emptied before anything is dealt, so IsHaveLine doesn't meet pieces that
        // are still to be moved.
        m_blockArea.SetBlock(cell, nullptr);
    }
    for (const Position cell : cells) {
        const int drawn = m_blockArea.m_gameSeed.Next() % pieces.Count();
        int chosen = drawn;
        m_blockArea.SetBlock(cell, pieces[chosen]);
        // With three pieces left and 2 drawn, it tries 2, 0 and 1; back at 2 it gives in and keeps
        // the line.
        while (m_blockArea.IsHaveLine(cell)) {
            chosen = (chosen + 1) % pieces.Count();
            m_blockArea.SetBlock(cell, pieces[chosen]);
            if (chosen == drawn) {
                // Every piece that is left makes a line here. It is matched before anybody looks for a move.
                forcedLine = true;
                m_blockArea.SetIdleStateEatPos(cell);
                break;
            }
        }
        pieces.RemoveAt(chosen);
    }
    if (forcedLine) return true;
    if (!m_logic.Hints->Help()) return false;
    m_logic.ClearHelpPoint();
    return true;
}

float BoardShuffle::EffectStateResort() {
    m_resortSuccess = false;
    for (int tries = 0; tries < MaxTries && !m_resortSuccess; ++tries) m_resortSuccess = AutoResort();

    // Gathered after the last deal, so each piece flies to the cell where it now stands, even if
    // no deal succeeded.
    InlineList<ShuffleFlight, BoardCellCount> flights;
    for (const Position cell : UsedCells()) {
        GameBlock* block = m_blockArea.GetGameBlock(cell);
        if (MayResort(block)) flights.Add({block, cell});
    }
    if (flights.Empty()) return 0;
    m_view.PlayShuffle({flights.begin(), flights.end()});
    return m_view.GetDuration("ReshuffleMerge");
}
