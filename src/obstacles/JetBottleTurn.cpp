/*
 * Fires the bottles whose hit count has reached 0 at coloured pieces and gives these the bottle's
 * colour. JetBlock scans the board once for both bottles and candidates, ChooseTargets deals the
 * candidates out with the board's own random numbers, and EffectJetBottleCreatBlock recolours the
 * chosen pieces and restarts the bottle's count. LandJet runs later by timer, once for each piece,
 * and refreshes its picture.
 */
#include "obstacles/JetBottleTurn.h"

#include "play/GameLogic.h"
#include "play/MoveHints.h"

namespace {

constexpr int TargetsPerBottle = 3;
constexpr double HintPause = 30;  // seconds without a hint from here on

using Targets = InlineList<Position, TargetsPerBottle>;
using Bottles = InlineMap<Position, Targets, BoardCellCount>;

bool CanJetHit(const LogicBlock& block) {
    return block.m_color != TBlockColor::None && block.m_color != TBlockColor::Cyan &&
           block.special != TSpecialBlock::ColorBubble && block.special != TSpecialBlock::Rainbow && block.SelectAble();
}

// Deals the candidates out to the bottles, each to one at the most.
void ChooseTargets(Bottles& bottles, PositionList& candidates, MyRandom& random) {
    // With so few candidates, one bottle drawn at random takes them all and the others get
    // nothing. There must be at least one bottle to draw from, which the caller checks.
    if (candidates.Count() <= TargetsPerBottle) {
        Targets& targets = (bottles.begin() + random.Next(0, bottles.Count()))->value;
        for (const Position cell : candidates) targets.Add(cell);
        return;
    }
    for (auto& [bottle, targets] : bottles) {
        while (!targets.Full() && !candidates.Empty()) {
            if (targets.Count() + candidates.Count() < TargetsPerBottle) {
                for (const Position cell : candidates) targets.Add(cell);
            } else {
                // Draws may repeat a cell, so a pass can end with fewer than three. With
                // candidates A, B, C, D and draws A, A, B, A the bottle holds A and B; these are
                // removed and the next pass draws from C and D. A second bottle then gets the one
                // piece left.
                for (int draws = candidates.Count(); draws > 0 && !targets.Full(); --draws) {
                    const Position cell = candidates[random.Next(0, candidates.Count())];
                    if (!targets.Contains(cell)) targets.Add(cell);
                }
            }
            // What was drawn twice left room for another piece.
            for (const Position cell : targets) candidates.Remove(cell);
        }
    }
}

}  // namespace

float JetBottleTurn::JetBlock() {
    m_blockArea.m_needJetingBlock = false;
    m_logic.ClearHelpPoint();
    Bottles bottles;
    PositionList candidates;
    for (const Position cell : UsedCells()) {
        if (PlayingStageData.CheckFlag(cell.x, cell.y, GridFlag::JetBottle) && m_blockArea.Grid(cell).hp == 0)
            bottles[cell] = {};
        const LogicBlock* block = m_blockArea.GetBlock(cell);
        if (block != nullptr && CanJetHit(*block)) candidates.Add(cell);
    }
    if (!bottles.Empty()) ChooseTargets(bottles, candidates, m_blockArea.m_gameSeed);
    for (const auto& [bottle, targets] : bottles)
        if (!targets.Empty()) EffectJetBottleCreatBlock(bottle, {targets.begin(), targets.end()});
    m_logic.Hints->Pause(HintPause);
    return m_view.GetDuration("JetBottle");
}

// The pieces have their new colour at once and count as falling until their jets land.
void JetBottleTurn::EffectJetBottleCreatBlock(Position bottle, std::span<const Position> targets) {
    const float landing = m_view.GetDuration("JetBottle") + m_view.GetDuration("BottleCreateBlockMerge");
    GridData& grid = m_blockArea.Grid(bottle);
    for (const Position cell : targets) {
        LogicBlock& block = *m_blockArea.GetBlock(cell);
        block.m_color = grid.gridColor;
        block.IsJetBlock = true;
        m_blockArea.LandAfter(block, landing);
        // Takes the piece and not its cell, since the piece may move before the jet lands; LandJet
        // asks it where it is then.
        m_logic.WhenEnded(landing, [this, &block] { LandJet(block); });
    }
    // Restarts the count that JetBlock compares with 0. A bottle that got no targets does not come
    // here and stays ready to fire.
    grid.hp = GridData::EmptyBottleHits;
    m_view.PlayJets(bottle, grid.gridColor, targets);
}

// The piece may have been shuffled elsewhere, or be gone.
void JetBottleTurn::LandJet(LogicBlock& block) {
    m_view.PlaySound("CreateBombLineX");
    const Position cell = block.Cell();
    if (m_blockArea.GetBlock(cell) != &block || !block.IsJetBlock) return;
    m_blockArea.BombExplodeEffect(cell, 1, 1, false);
    block.RefreshBlockSprite();
}
