// What specials do when they go off, and the other ways to eat many cells at once.
#include "board/GameArea.h"
#include "board/GameUitil.h"
#include "core/TitleTraits.h"
#include "leveldata/CapsConfig.h"

using enum TDirection;

namespace {

// How hard a blast pushes the pieces of its outer rings, from the outermost inwards.
constexpr float ImpactSpeeds[] = {25, 50, 100};

// Any kind but the two line bombs gets the diagonals, so call it only for specials that send rays.
// The arrays are static because the returned span refers to them after the call.
std::span<const TDirection> RaysOf(TSpecialBlock special) {
    static constexpr TDirection Column[] = {EDir_Up, EDir_Down};
    static constexpr TDirection Row[] = {EDir_Left, EDir_Right};
    static constexpr TDirection Diagonals[] = {EDir_UpRight, EDir_DownRight, EDir_LeftDown, EDir_LeftUp};
    if (special == TSpecialBlock::EatLineDir0) return Column;
    if (special == TSpecialBlock::EatLineDir1) return Row;
    return Diagonals;
}

}  // namespace

// Schedules what the special does to other cells, then sets the effect its own piece leaves with.
// A rainbow or flying bomb acts only when firstEat is set, so eating the same piece again does not
// launch it twice.
void GameArea::Detonate(LogicBlock& block, Position position, float delay, bool onlyChangeGridOnce, bool firstEat) {
    // A detonation that the player's own match sets off is no missed chance.
    const auto clearNoBombCount = [this] {
        if (IsGameType() && m_isExchangeMatch) m_host.ClearNoBombCount();
    };
    const auto sendRays = [&] {
        clearNoBombCount();
        EatRays(block.special, block.m_color, position, delay, onlyChangeGridOnce);
    };

    switch (block.special) {
        // A bubble hits no other cell; its colour only selects the effect.
        case TSpecialBlock::ColorBubble: {
            PieceName effect(CapsConfig::BubbleEatEffect);
            effect += "-";
            effect += ToNumber(block.m_color);
            return block.SetEatEffect(effect, "", "");
        }
        case TSpecialBlock::EatLineDir0:
            sendRays();
            return block.SetEatEffect("Dir0Effect", "LineBomb", CapsConfig::LineEatDir0Anim);
        case TSpecialBlock::EatLineDir1:
            sendRays();
            return block.SetEatEffect("Dir1Effect", "LineBomb", CapsConfig::LineEatDir1Anim);
        case TSpecialBlock::XBomb:
            sendRays();
            return block.SetEatEffect("XBombEffect", "BombX", CapsConfig::BombEatAnim);
        case TSpecialBlock::Bomb:
            clearNoBombCount();
            // Eats up to distance 2. The start delay is added here for the bomb, while for rays
            // EatDirLine's caller adds one of its own.
            BombExplode(position, 2, 2, delay + CapsConfig::EatBombEffectStartDelay, false);
            return block.SetEatEffect(CapsConfig::BombEffect, "BlockBomb", "");
        case TSpecialBlock::Rainbow:
            if (!firstEat) return;
            // The colour is picked now, from the board as it stands, and not when the delay has
            // passed.
            WipeColor(MostFrequentColor(), position, delay);
            return clearNoBombCount();
        case TSpecialBlock::FlyBomb:
            if (firstEat) StartFlyBomb(position, delay, TSpecialBlock::Normal);
            return;
        default:
            return;
    }
}

// Among the pieces at rest; the lowest colour on a tie, and the first where there are none.
TBlockColor GameArea::MostFrequentColor() const {
    std::array<int, ToNumber(TBlockColor::MaxCount)> counts{};
    for (const Position cell : UsedCells()) {
        const LogicBlock* block = GetBlock(cell);
        // Pieces that are falling, locked or otherwise not at rest are left out.
        if (block != nullptr && block->CurState() == BlockState::Normal) ++counts[ToNumber(block->m_color)];
    }
    // Number 0 is skipped, and the search covers 1 to ColorCount. Subtracting begin() rather than
    // first gives the colour's own number: with counts 3, 7, 7, 2 for colours 1 to 4, the result
    // is 2.
    const auto first = counts.begin() + 1;
    return static_cast<TBlockColor>(std::max_element(first, first + PlayingStageData->ColorCount) - counts.begin());
}

// The rays of a line bomb or an X bomb.
void GameArea::EatRays(TSpecialBlock special, TBlockColor color, Position from, float delay, bool onlyChangeGridOnce) {
    // The rays all start at the same time and leave out the starting cell, so the piece that went
    // off is not hit by its own rays.
    for (const TDirection dir : RaysOf(special))
        EatDirLine(color, from, delay + CapsConfig::EatLineEffectStartDelay, CapsConfig::EatLineEffectInterval, dir,
                   onlyChangeGridOnce);
    // Called once for the whole blast, after its last ray.
    GenerateGrass();
}

// A ray from the cell, which it leaves out.
void GameArea::EatDirLine(TBlockColor color, Position startPos, float startDelay, float intervalTime, TDirection dir,
                          bool onlyChangeGridOnce) {
    m_view.AddGridFlash(startPos, color, startDelay);
    // The longer side of the board is enough for a ray in any direction; most often the check
    // below ends it sooner.
    const int length = std::max(BlockAreaWidth, BlockAreaHeight);
    for (int i = 1; i < length; ++i) {
        const Position cell = GoTo(startPos, dir, i);
        // The ray ends at the first unavailable cell, even if there are available ones behind it.
        if (!CheckPosAvailable(cell)) return;
        // The hit travels outwards: the third cell is reached three intervals after startDelay.
        const float time = static_cast<float>(i) * intervalTime + startDelay;
        LogicBlock* block = GetBlock(cell);
        // The ray passes over a spared piece and goes on behind it. A cell without a piece is
        // still hit, since an obstacle may lie there.
        if (block != nullptr && IsSparedByEffect(*block)) continue;
        if (block != nullptr && block->special == TSpecialBlock::WenXiang) {
            // In such a cell the piece neither takes the ray nor is hit, and the ray goes on.
            if (PlayingStageData->CheckFlag(cell.x, cell.y, GridFlag::TreasureBox) || IsBehindClosedDoor(cell))
                continue;
            // Only an uncovered piece stops the ray. A covered one is treated like any other cell:
            // it is hit below and the ray continues.
            if (!IsCovered(cell)) return AbsorbRay(*block, cell, time);
        }

        // Piece and cell are marked at once, while the eating itself waits until the ray arrives.
        if (block != nullptr) block->hitBy = HitType::LineBomb;
        Grid(cell).hitBy = HitType::LineBomb;
        const bool isVirus = block != nullptr && block->IsVirus();
        EatBlock(cell, {.effect = isVirus ? "" : CapsConfig::EatEffect,
                        .anim = isVirus ? "" : CapsConfig::EatAnim,
                        .delay = time,
                        .onlyChangeGridOnce = onlyChangeGridOnce});
        // The flash runs behind the hit by a factor of 1.6. With an interval of 0.1, the third
        // cell is eaten and its neighbours are pushed 0.3 after startDelay, but it flashes at
        // 0.48.
        if (IsGameType()) ShowRayHit(cell, color, static_cast<float>(i) * intervalTime * 1.6f + startDelay, time);
    }
}

// The effect of a colour bomb with a special sets off the specials it has made by itself.
bool GameArea::IsSparedByEffect(const LogicBlock& block) const {
    // Sparing applies only on the live board, while the effect is running, and to pieces of the
    // bombed colour.
    if (!IsGameType() || m_host.m_gameFlow != TGameFlow::EGameState_EffectTime || block.m_color != m_host.m_colorToBomb)
        return false;
    const TSpecialEffect effect = m_host.GetCurSpecialEffect();
    const bool isLineBomb = block.special == TSpecialBlock::EatLineDir0 || block.special == TSpecialBlock::EatLineDir1;
    // Each effect spares only its own kind: a line bomb is still hit during the X bomb effect, and
    // the other way round.
    return (effect == TSpecialEffect::EEatAColorNDDir && isLineBomb) ||
           (effect == TSpecialEffect::EEatAColorNDXBomb && block.special == TSpecialBlock::XBomb);
}

// The piece takes the whole ray; nothing behind it is hit.
void GameArea::AbsorbRay(LogicBlock& block, Position cell, float time) {
    // The piece is eaten directly instead of through EatBlock, so its effect is set first and
    // ProcessSpecialWhenHit is called here, as EatNut and EatAllByFlame also do.
    block.SetEatEffect(CapsConfig::WenXingEatEffect, "EatHex", "");
    block.Eat(time);
    ProcessSpecialWhenHit(cell);
    // The title decides between sparks and the animation; either one starts when the ray arrives.
    if (TitleTraits::Current().SparksWhereRaysEnd)
        return m_view.AddGridParticleEffect("LineEatStopEffect", "", cell, time);
    m_view.PlayAnimation({.name = "WenXiang",
                          .target = BoardAnimation::Target::Cell,
                          .cell = cell,
                          .picture = "WenXiangHit",
                          .delay = time});
}

void GameArea::ShowRayHit(Position cell, TBlockColor color, float flashDelay, float pushDelay) {
    constexpr float Push = 35;
    m_view.AddGridFlash(cell, color, flashDelay);
    for (const Position around : CellRange{{cell.x - 1, cell.y - 1}, {cell.x + 1, cell.y + 1}}) {
        // Leaving out the cell itself also keeps the length below from being 0, by which the
        // offset is divided.
        if (around == cell || !CheckPosAvailable(around)) continue;
        GameBlock* block = GetGameBlock(around);
        if (block == nullptr) continue;
        const float length = std::sqrt(static_cast<float>(Position::GetSqrtDistance(cell, around)));
        // Dividing by the length makes the push equally strong in every direction; the neighbour
        // on the right gets 35 across and 0 upwards.
        block->AddImpact(static_cast<float>(around.x - cell.x) / length * Push,
                         static_cast<float>(around.y - cell.y) / length * Push, pushDelay);
    }
}

// Hits all cells within eatRange, the centre included, ring by ring. Those between eatRange and
// the full reach are passed over here; BombExplodeEffect is what pushes their pieces.
void GameArea::BombExplode(Position position, int eatRange, int impactRange, float delay, bool onlyChangeGridOnce) {
    const int reach = eatRange + impactRange;
    for (const Position cell :
         CellRange{{position.x - reach, position.y - reach}, {position.x + reach, position.y + reach}}) {
        const int distance = Distance(cell, position);
        if (distance > eatRange || !CheckPosAvailable(cell)) continue;
        MarkHit(cell, HitType::Bomb);
        // Each ring follows one interval after the one inside it: the centre is due after delay,
        // distance 2 two intervals later.
        EatBlock(cell, {.effect = CapsConfig::EatEffect,
                        .delay = CapsConfig::BombEffectInterval * static_cast<float>(distance) + delay,
                        .onlyChangeGridOnce = onlyChangeGridOnce});
    }
    GenerateGrass();
}

void GameArea::BombExplodeEffect(Position position, int eatRange, int impactRange, bool needFlash) {
    const int reach = eatRange + impactRange;
    const GameBlock* centre = GetGameBlock(position);
    // Without a live piece at the centre, the flashes get no colour.
    const TBlockColor color = centre != nullptr ? centre->m_color : TBlockColor::None;
    for (const Position cell :
         CellRange({position.x - reach, position.y - reach}, {position.x + reach, position.y + reach})) {
        const int distance = Distance(cell, position);
        if (!cell.IsOnBoard() || distance > reach) continue;
        // Inner cells flash and their pieces are not pushed. With needFlash off, they are pushed
        // like the outer ones.
        if (distance <= eatRange && needFlash) {
            m_view.AddGridFlash(cell, color, CapsConfig::BombEffectInterval * distance);
        } else if (GameBlock* block = GetGameBlock(cell)) {
            // With a reach of 4, distance 4 gives 25, distance 3 gives 50 and anything nearer 100;
            // the cap of 2 keeps the index inside the table. The speed is then multiplied by the
            // offset, so a piece 3 columns away gets 150 and one 4 columns away 100.
            const float speed = ImpactSpeeds[std::min(reach - distance, 2)];
            block->AddImpact((cell.x - position.x) * speed, (cell.y - position.y) * speed,
                             CapsConfig::BombEffectInterval * (distance - 1));
        }
    }
}

void GameArea::MarkHit(Position cell, HitType hit) {
    Grid(cell).hitBy = hit;
    // The cell is marked even when it holds no piece.
    if (LogicBlock* block = GetBlock(cell)) block->hitBy = hit;
}

// Once it has arrived, it sends a flame to every cell, to the near ones first.
void GameArea::EatAllByFlame(LogicBlock& block) {
    const Position from = block.Cell();
    for (const Position cell : UsedCells()) {
        // With this mark on its cells, a big grid turns away hits that come from a match beside it
        // (HitBigGrid).
        Grid(cell).hasProcessThingsAround = true;
        if (PlayingStageData->GridData[cell.x][cell.y] != 0)
            m_view.AddFlyParticleEffect("FlameFlyEffect", from, cell, flameFlight + FlameDelay(from, cell));
        // Other pieces are only marked in this loop; the one piece eaten in this method is the
        // block itself.
        MarkHit(cell, HitType::Rainbow);
    }
    if (IsGameType()) {
        // The effect state lasts for two flights and the eating.
        m_host.SetSpecialEffectState(TSpecialEffect::EEatAllByFlame,
                                     2 * CapsConfig::Flame_EffectFlyDuration + CapsConfig::Flame_Eat_Duration);
        m_host.SetSpecialEffectColorAndPos(TBlockColor::None, from);
    }
    // A locked piece is released before it is eaten.
    if (block.CurState() == BlockState::Locked) block.SetCurState(BlockState::Normal);
    block.Eat(flameFlight);
    ProcessSpecialWhenHit(from);
    // Captures the view and the cell, not the block, because by then the piece may have gone back
    // to the pool.
    m_host.AddDelayFunc(flameFlight, [view = &m_view, from] { view->LightTorch(from); });
}

// The cell must hold a piece. The effect and the bottle count belong to the live board, while the
// piece is eaten on both.
void GameArea::EatNut(int x, int y) {
    if (IsGameType()) {
        m_view.AddGridParticleEffect("EatNutEffect", "GetDiamond", {x, y});
        ++m_host.m_eatBootleCount;
    }
    m_blocks[x][y]->Eat(0);
    ProcessSpecialWhenHit({x, y});
}

// Brings the cell's obstacle down to its last layer at once; the delayed hit then clears it with the piece.
void GameArea::ProcessExplosive(Position position, float dealy) {
    // Only the first case that applies is prepared, in the order of the tests. A single layer of
    // stone needs no preparation and falls through to the later tests.
    StageData& level = *PlayingStageData;
    const auto has = [&](GridFlag flag) { return level.CheckFlag(position.x, position.y, flag); };
    const auto eat = [&](float delay) {
        EatBlock(position, {.effect = CapsConfig::EatEffect, .delay = delay, .onlyChangeGridOnce = true});
    };

    if (has(GridFlag::Flower)) {
        Grid(position).flowerColor.Clear();
        Grid(position).flowerColor.Add(TBlockColor::Flower1);
    } else if (const int layers = PlayingStageData->LayersAt(position.x, position.y, AnyStone); layers > 1) {
        // Takes all layers but one: with 3, two hits land here and the last is left to the delayed
        // one.
        for (int i = 1; i < layers; ++i) {
            eat(0);
            // The hits ask to change the cell only once, so the mark has to be taken back after
            // each, or the next one, including the delayed hit, would not count.
            Grid(position).hasChangedByEat = false;
        }
    } else if (has(GridFlag::CollectBox)) {
        level.CollectBoxes[position.ToInt()] = 1;
    } else if (has(GridFlag::BigBlock)) {
        // The life is kept at the origin cell, whichever cell of the grid was hit.
        int& life = Grid(Grid(position).bigGridAttachTo).hp;
        life = std::min(life, 1);  // one that is leaving already stays at 0
    } else if (has(GridFlag::JellyDouble)) {
        HitJelly(position);
    }
    // Runs in every case, also when there was nothing to bring down.
    eat(dealy);
}
