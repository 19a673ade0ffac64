// The splash of an eaten cell onto its four neighbours.
#include "board/GameArea.h"
#include "board/GameUitil.h"

namespace {

// Blast and splash do not add up: a cell whose piece was hit in one of these ways makes no splash,
// and a neighbour hit that way takes none.
bool IsHitByBlast(const LogicBlock& block) {
    return block.hitBy == HitType::LineBomb || block.hitBy == HitType::Bomb || block.hitBy == HitType::FlyBomb;
}

}  // namespace

void GameArea::EatAround(int x, int y, const DelayProceedGrid& grid) {
    if (!PlayingStageData->CheckDropAble(x, y) || m_gridDatas[x][y].hasProcessThingsAround) return;
    const LogicBlock* eaten = m_blocks[x][y];
    if (eaten != nullptr && (IsHitByBlast(*eaten) || eaten->IndirectionEat)) return;
    // An empty cell can still splash, but without a colour.
    const TBlockColor color = eaten == nullptr ? TBlockColor::None : eaten->m_color;

    for (const TDirection dir : StraightDirections) {
        const Position neighbour = GoTo({x, y}, dir);
        if (!CheckPosAvailable(neighbour) || Grid(neighbour).hasProcessThingsAround) continue;
        // The piece is reached only when nothing on its cell took the splash.
        if (SplashObstacle(neighbour, color, grid.block) == Splash::Passed) SplashPiece(neighbour);
    }
}

GameArea::Splash GameArea::SplashObstacle(Position p, TBlockColor color, const LogicBlock* eaten) {
    SpecialBlockData* specialBlocks = SpecialBlocks();
    if (specialBlocks != nullptr && specialBlocks->HitPosition(p, color)) return Splash::Taken;
    if (!IsIndirectionEatGrid(p.x, p.y)) return Splash::Passed;

    const auto has = [&](GridFlag flags) { return PlayingStageData->CheckFlag(p.x, p.y, flags); };
    // Obstacles outside the HitFromBeside set and closed doors swallow the splash, which shields
    // the piece in the cell.
    if (has(AnyObstacle & ~HitFromBeside) || IsBehindClosedDoor(p)) return Splash::Taken;
    if (has(GridFlag::Flower) && eaten == nullptr) return Splash::Passed;
    // An obstacle that does not react to this hit lets it through to the piece.
    if (!HitObstacle(p, eaten != nullptr ? eaten->m_color : TBlockColor::None, true)) return Splash::Passed;
    RefreshGridData(p.x, p.y);
    return Splash::Taken;
}

void GameArea::SplashPiece(Position p) {
    LogicBlock* block = GetBlock(p);
    if (block == nullptr || IsCovered(p) || block->special == TSpecialBlock::Normal) return;
    const SepcialDropConfig& config = SepcialDropConfig::Of(block->special);
    if (!config.needIndirectionEat || config.onlyHitByBomb || block->IsEating() || block->IsDroping() ||
        IsHitByBlast(*block))
        return;

    // Marked before the hit, so that a later splash from another neighbour skips this cell. Kinds
    // with successionHit stay open to more.
    if (!config.successionHit) Grid(p).hasProcessThingsAround = true;
    if (HitToEatBlock(*block)) {
        block->SetEatEffect(GameUitil::GetEatEffectStr(block->special), GameUitil::GetEatAudioStr(block->special),
                            GameUitil::GetEatAnimStr(block->special));
        block->Eat(0);
        ProcessSpecialWhenHit(p);
    }
    // Runs whether or not the hit was enough to eat the piece.
    HitObstaclePiece(*block, p);
}
