// Super viruses jump to any piece of the board, and recover when they are hit only once.
#include "core/GameEnviroment.h"
#include "obstacles/VirusPiece.h"
#include "play/GameLogic.h"

namespace {

int FullHits() {
    return SepcialDropConfig::Of(TSpecialBlock::SuperVirus).hitCount;
}

}  // namespace

// It destroys the piece it lands on, and leaves its own cell empty.
void GameLogic::JumpSuperVirus(Position cell, Spreading& turn) {
    // Bombs are drawn from only when no ordinary piece is left.
    PositionList& cells = !turn.normal.Empty() ? turn.normal : turn.bombs;
    if (cells.Empty()) return;
    const int place = m_blockArea.m_gameSeed.Next(0, cells.Count());
    const Position target = cells[place];
    // Taken off the list so that no later super virus of this turn draws the same cell.
    cells.RemoveAt(place);
    turn.infected.Add(target);
    m_blockArea.MakeBlockFree(cell);

    LogicBlock& taken = *m_blockArea.GetBlock(target);
    // Has to come before Become, which overwrites the piece's kind and colour.
    m_blockArea.CountOff(taken);
    taken.saveSpecial = TSpecialBlock::Normal;
    VirusPiece::Become(taken, TSpecialBlock::SuperVirus);
    EffectVirusInfect(cell, target);
}

void GameLogic::EffectSuperVirusRecovery() {
    m_effectStateDuration = 0;
    for (const Position cell : UsedCells()) {
        GameBlock* block = m_blockArea.GetGameBlock(cell);
        if (block == nullptr || block->special != TSpecialBlock::SuperVirus) continue;
        // A count above the configured full one is cut down to it before the test for 1.
        block->specialHitCount = std::min(block->specialHitCount, FullHits());
        if (block->specialHitCount != 1) continue;
        // The first call that finds the count at 1 only marks the virus, and the next one heals
        // it: WaitingStep goes from 0 to 1, then the recovery sets it back to 0.
        if (block->WaitingStep != 1) {
            ++block->WaitingStep;
        } else if (!GameEnviroment::Instance().AgileTestMode) {
            RecoverSuperVirus(cell);
        } else {
            const float time = m_view.GetDuration("VirusL3Recover");
            m_view.PlayAnimation({.name = "VirusL3Recover", .cell = cell});
            WhenEnded(time, [this, cell] { RecoverSuperVirus(cell); });
            RaiseEffectDuration(time);
        }
    }
    m_effectStep = TSpecialEffectStep::WaittingToEnd;
}

void GameLogic::RecoverSuperVirus(Position cell) {
    GameBlock* block = m_blockArea.GetGameBlock(cell);
    // After an animation this runs later, when the cell may be empty or hold something else.
    if (block == nullptr || block->special != TSpecialBlock::SuperVirus) return;
    block->specialHitCount = FullHits();
    block->WaitingStep = 0;
    block->RefreshBlockSprite();
    block->Wink();
}
