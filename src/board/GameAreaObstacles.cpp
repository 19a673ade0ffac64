// Hits on what lies in a cell, under or around its piece.
#include "board/GameArea.h"
#include "board/GameUitil.h"
#include "core/TitleTraits.h"
#include "leveldata/CapsConfig.h"

namespace {

// Each hit takes one layer.
struct StoneStep {
    GridFlag from;
    GridFlag to;
};
// HitStone takes the first entry whose flag the cell carries and swaps that flag for its neighbour
// in the pair, so Stone4 needs four hits: Stone3, Stone2, Stone, then open. The None of the last
// entry is not written as a flag; HitStone opens the cell there instead.
constexpr StoneStep StoneSteps[] = {
    {GridFlag::Stone4, GridFlag::Stone3}, {GridFlag::Stone5, GridFlag::Stone4}, {GridFlag::Stone6, GridFlag::Stone5},
    {GridFlag::Stone3, GridFlag::Stone2}, {GridFlag::Stone2, GridFlag::Stone},  {GridFlag::Stone, GridFlag::None},
};

}  // namespace

// Moves one unit from what is left to what is destroyed. The callers here do this once for each
// layer, not for each cell, and nothing stops the count left at zero.
void GameArea::CountDown(TBlockColor color) {
    GameCounter& counter = GetGameCounter(color);
    --counter.currentCount;
    counter.SetTotalDestoryCount(counter.totalDestoryCount() + 1);
}

// The flag makes ProcessDropDown run gravity again. While pieces still fall no request is needed,
// because each arrival in ProcessDropDownMove sets the same flag.
void GameArea::AskForDropWhenStill() {
    if (EatingBlockCount == 0 && m_dropingCount == 0) m_needProcessDropDownEnd = true;
}

// The cell becomes a playing cell again, where pieces can be.
void GameArea::OpenCell(Position p, GridFlag obstacle) {
    // The refill flag matters to gravity as well: IsOpenForRefill counts an empty birth cell as
    // awaiting a piece only when GenerateCap is set.
    PlayingStageData->ClearFlag(p.x, p.y, obstacle | GridFlag::NotGenerateCap);
    PlayingStageData->AddFlag(p.x, p.y, GridFlag::GenerateCap);
}

// Only the first obstacle found takes the hit, so the order of the tests is the order of
// precedence. An empty result means that there was no obstacle here, while false comes from an
// obstacle whose own handler reported it.
std::optional<bool> GameArea::HitObstacle(Position pos, TBlockColor color, bool isFromBeside) {
    const auto has = [&](GridFlag flags) { return PlayingStageData->CheckFlag(pos.x, pos.y, flags); };
    if (has(GridFlag::Flower)) return HitFlower(pos, color);
    if (has(GridFlag::JetBottle)) return HitJetBottle(pos.x, pos.y);
    if (has(GridFlag::Chocolate)) return HitChocolate(pos), true;
    if (has(AnyStone)) return HitStone(pos), true;
    if (has(GridFlag::CollectBox)) return HitCollectBox(pos), true;
    if (has(GridFlag::BigBlock)) return HitBigGrid(pos, isFromBeside);
    return {};
}

void GameArea::HitJelly(Position pos) {
    StageData& level = *PlayingStageData;
    if (IsCovered(pos) || !level.CheckFlag(pos.x, pos.y, GridFlag::Jelly | GridFlag::JellyDouble)) return;

    const bool wasDouble = level.CheckFlag(pos.x, pos.y, GridFlag::JellyDouble);
    // Both flags go first and the single one returns for a double cell, so two hits clear it:
    // JellyDouble, Jelly, nothing.
    level.ClearFlag(pos.x, pos.y, GridFlag::Jelly | GridFlag::JellyDouble);
    if (wasDouble) level.AddFlag(pos.x, pos.y, GridFlag::Jelly);
    if (IsGameType())
        m_host.HitJelly(pos);
    else
        m_host.TriggerCollect(TBlockColor::Jelly, "", pos);

    const auto collects = [&](TBlockColor kind) { return GameUitil::FindCollectSlot(level, kind) >= 0; };
    // The same layer counts for whichever goal the level collects, Syrup before Bee, and for Jelly
    // when it collects neither.
    CountDown(collects(TBlockColor::Syrup) ? TBlockColor::Syrup
              : collects(TBlockColor::Bee) ? TBlockColor::Bee
                                           : TBlockColor::Jelly);
    --level.JellyCount;
    RefreshGridData(pos.x, pos.y);
    // What is hidden beneath is reached only by the hit that takes the last layer.
    if (!wasDouble && level.HiddenBlocks != nullptr) m_host.HitHiddenBlock(pos);
}

void GameArea::HitStone(Position pos) {
    StageData& level = *PlayingStageData;
    const auto* step = std::find_if(std::begin(StoneSteps), std::end(StoneSteps),
                                    [&](const StoneStep& it) { return level.CheckFlag(pos.x, pos.y, it.from); });
    if (step == std::end(StoneSteps)) return;
    if (step->from == GridFlag::Stone) {
        OpenCell(pos, GridFlag::Stone);
    } else {
        level.ClearFlag(pos.x, pos.y, step->from);
        level.AddFlag(pos.x, pos.y, step->to);
    }

    // This counts layers too: a cell that starts as Stone3 takes three off before it is open.
    --level.StoneCount;
    CountDown(TBlockColor::Stone);
    if (IsGameType()) {
        m_host.AddProgress(CapsConfig::EatStonePoint, pos);
        m_view.AddGridParticleEffect("StoneEffect", "Stone", pos);
    }
    m_host.TriggerCollect(TBlockColor::Stone, "StoneInbottle", pos);
    RefreshGridData(pos.x, pos.y);
    m_view.ProcessGridSprites(pos.x, pos.y, true);
    if (IsGameType()) m_host.AddEatBlock(TBlockColor::Stone, 1);
}

// The piece survives the hit that opens its cage, as if it had taken none. A cage without a piece stays.
void GameArea::HitCage(Position pos) {
    if (IsGameType()) {
        m_view.AddGridParticleEffect("CageEffect", "Stone", pos);
        ++m_host.m_eatCageCount;
    }
    LogicBlock* block = GetBlock(pos);
    if (block == nullptr) return;

    // This must come before the state is reset, since IsEating would no longer tell. A count left
    // too high would keep ProcessDropDown from ever reaching OnDropEnd.
    if (block->IsEating()) --EatingBlockCount;
    block->SetCurState(BlockState::Normal);
    block->hitBy = HitType::Bomb;
    block->m_eatStartTime = 0;
    // A special gets its full number of hits back, so the hit on the cage costs it none.
    if (block->special != TSpecialBlock::Normal)
        block->specialHitCount = SepcialDropConfig::Of(block->special).hitCount;
    block->hittingCount = 0;
    // The freed piece may now complete a line without having moved; ProcessDropDown looks at this
    // list once nothing falls or is being eaten.
    SetIdleStateEatPos(pos);
    PlayingStageData->ClearFlag(pos.x, pos.y, GridFlag::Cage);
    m_view.ProcessGridSprites(pos.x, pos.y, true);
    if (IsGameType()) m_view.ShowBlockSprite(static_cast<GameBlock&>(*block), true);
    AskForDropWhenStill();
}

void GameArea::HitChocolate(Position pos) {
    StageData& level = *PlayingStageData;
    m_view.PlayAnimation(
        {.name = "SelfGrownEat", .target = BoardAnimation::Target::Layer2, .cell = pos, .picture = "SelfGrowBlock"});
    OpenCell(pos, GridFlag::Chocolate);
    --level.SelfGrowBlockCount;
    CountDown(TBlockColor::SelfGrowBlock);
    if (IsGameType()) {
        m_view.AddGridParticleEffect(TitleTraits::Current().ChocolateEffect, "EatCream", pos);
        m_host.TriggerCollect(TBlockColor::SelfGrowBlock, "SelfGrowInBottle", pos);
        m_host.AddEatBlock(TBlockColor::SelfGrowBlock, 1);
    }
    m_needGrowChocolate = false;
    // With the last chocolate gone but a machine still on the board, the machine's countdown is
    // set to one step.
    if (level.CalcChocoCount() == 0 && level.CalcChocolateMachineCount() > 0) m_chocolateMachineGrownLeftStep = 1;
}

// While hits remain the syrup only changes its picture, after the delay in the running game and at
// once otherwise. The hit that finds none left makes it spread its elements from this cell.
void GameArea::HitSyrup(Position pos, float dely) {
    LogicBlock* block = GetBlock(pos);
    if (block == nullptr || block->special != TSpecialBlock::Syrup) return;
    if (block->specialHitCount > 0) {
        if (IsGameType())
            m_host.AddDelayFunc(dely, [block] { block->RefreshBlockSprite(); });
        else
            block->RefreshBlockSprite();
        return;
    }
    block->IndirectionEat = false;
    GenAreaElements(pos);
}

void GameArea::HitCollectBox(Position pos) {
    m_view.AddGridParticleEffect("MilkSplashEffect", "CreateCream", pos);
    // The count is lowered before the test: a box with 2 hits left goes to 1 and is only redrawn,
    // and the next hit brings it to 0 and opens it.
    const int hitsLeft = --PlayingStageData->CollectBoxes[pos.ToInt()];
    if (hitsLeft >= 1) return m_view.ProcessGridSprites(pos.x, pos.y, true);

    PlayingStageData->ClearFlag(pos.x, pos.y, GridFlag::CollectBox);
    if (LogicBlock* block = GetBlock(pos)) {
        block->SetCurState(BlockState::Normal);
        // The kind is noted before MakeBlockFree gives the piece up, because the collect test
        // below still needs it.
        const TSpecialBlock content = block->special;
        if (content == TSpecialBlock::InBoxCollect || content == TSpecialBlock::InBoxEmpty) MakeBlockFree(pos);
        if (content == TSpecialBlock::InBoxCollect && IsGameType())
            m_host.TriggerCollect(TBlockColor::InBoxCollect, "CollectBoxTarget", pos);
    }
    m_view.ProcessGridSprites(pos.x, pos.y, true);
    SetIdleStateEatPos(pos);
    AskForDropWhenStill();
}

// A key was eaten: every treasure box needs one less.
void GameArea::HitTreasureBox() {
    PositionList& boxes = m_host.m_treasureBoxsPos;
    if (boxes.Empty()) return;
    // The index advances only past a box that stays. After RemoveAt(0) from three boxes another
    // one sits at 0, and stepping on would leave it without its hit.
    for (int i = 0; i < boxes.Count();) {
        const Position pos = boxes[i];
        m_view.AddGridParticleEffect("TreasureBoxEffect", "Stone", pos);
        if (--Grid(pos).hp >= 1) {
            ++i;
        } else {
            PlayingStageData->ClearFlag(pos.x, pos.y, GridFlag::TreasureBox);
            if (LogicBlock* block = GetBlock(pos)) block->SetCurState(BlockState::Normal);
            SetIdleStateEatPos(pos);
            AskForDropWhenStill();
            boxes.RemoveAt(i);
        }
        m_view.ProcessGridSprites(pos.x, pos.y, true);
    }
    // Keys lose their purpose only with the last box, so they stay on the board until then.
    if (boxes.Empty()) ClearKeys();
}

void GameArea::ClearKeys() {
    for (const Position cell : AllCells()) {
        LogicBlock* block = GetBlock(cell);
        if (block == nullptr || block->special != TSpecialBlock::Key) continue;
        // One that leaves the board already doesn't count any more; a hit on a cage leaves it there.
        if (block->IsEating() && !PlayingStageData->CheckFlag(cell.x, cell.y, GridFlag::Cage))
            block->special = TSpecialBlock::Normal;
        else
            TurnInto(*block, TSpecialBlock::Normal);
        if (!IsGameType()) continue;
        m_view.AddGridParticleEffect("StarSplashEffect", "", cell);
        block->RefreshBlockSprite();
    }
}

// Returns true only when the bottle took the hit. A full one, with hp at 0, and any bottle after
// the stage has finished return false.
bool GameArea::HitJetBottle(int x, int y) {
    if (m_host.IsStageFinish()) {
        m_needJetingBlock = false;
        return false;
    }
    GridData& grid = m_gridDatas[x][y];
    if (grid.hp < 1) return false;
    // Reached once for each filling, since hp below 1 returns early. The drop end is requested
    // along with the jet.
    if (--grid.hp == 0) {
        m_needProcessDropDownEnd = true;
        m_needJetingBlock = true;
    }
    // The level shown rises as hp falls: hp 2 shows 1, hp 0 shows 3.
    m_view.FillBottle({x, y}, 3 - grid.hp);
    return true;
}

// A plain piece was eaten on the cell; it turns into a flying bomb while the cell can make one.
void GameArea::HitFishBirth(Position pos) {
    GridData& grid = Grid(pos);
    if (m_host.IsStageFinish() || grid.hp < 1) {
        CloseFishBirth(pos);
        return MakeBlockFree(pos);
    }
    // The cell must still hold its eaten piece here, as the same object is used again for the
    // bomb. Its colour is saved before Reset, and SetBlock then ties it to the cell anew.
    LogicBlock& block = *GetBlock(pos);
    const TBlockColor color = block.m_color;
    block.Reset();
    SetBlock(pos, &block);
    block.special = TSpecialBlock::FlyBomb;
    block.m_color = color;
    if (IsGameType()) {
        block.RefreshBlockSprite();
        m_host.PlayGenSpecialEffect(TSpecialBlock::FlyBomb, pos, color);
    }
    // With hp 2 the first piece eaten leaves 1 and the second closes the birth, yet both become
    // bombs. Later pieces are simply freed.
    if (--grid.hp <= 0) CloseFishBirth(pos);
    CountAndArm(block);
    block.m_eatStartTime = 0;
    SetIdleStateEatPos(pos);
}

void GameArea::CloseFishBirth(Position pos) {
    PlayingStageData->ClearFlag(pos.x, pos.y, GridFlag::FishBirth);
    PlayingStageData->AddFlag(pos.x, pos.y, GridFlag::GenerateCap);
    m_view.ProcessGridSprites(pos.x, pos.y, true);
}
