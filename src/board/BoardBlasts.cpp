/*
 * Works out which cells the special pieces hit, and when. Detonate picks the blast by the kind of
 * piece: rays along lines or diagonals, an area around a bomb, or all pieces of one colour; the
 * larger combined blasts have entries of their own. Hits go to the board's EatBlock with a delay
 * that mostly grows with distance, so a blast seems to travel although its cells are worked out in
 * one call. Flashes, pushes and particles go to the view or the pieces beside that and do not
 * decide what is hit. Blasts end by letting grass grow, after their hits have been handed out.
 */
#include "board/BoardBlasts.h"

#include "board/CellObstacles.h"
#include "board/FlyingBombs.h"
#include "board/GameArea.h"
#include "core/TitleTraits.h"
#include "leveldata/CapsConfig.h"

using enum TDirection;

namespace {

// How hard a blast pushes the pieces of its outer rings, from the outermost inwards.
constexpr float ImpactSpeeds[] = {25, 50, 100};

// The arrays are static because the span only refers to them and is used after the return.
// Whatever is not a line bomb gets the diagonals.
std::span<const TDirection> RaysOf(TSpecialBlock special) {
    static constexpr TDirection Column[] = {EDir_Up, EDir_Down};
    static constexpr TDirection Row[] = {EDir_Left, EDir_Right};
    static constexpr TDirection Diagonals[] = {EDir_UpRight, EDir_DownRight, EDir_LeftDown, EDir_LeftUp};
    if (special == TSpecialBlock::EatLineDir0) return Column;
    if (special == TSpecialBlock::EatLineDir1) return Row;
    return Diagonals;
}

}  // namespace

// Rays and bombs go off on each call, while the colour bomb and the flying bomb act only on the
// first eat. Delay is the start of the blast, to which the rays and the bomb add their own lead
// time.
void BoardBlasts::Detonate(LogicBlock& block, Position position, float delay, bool onlyChangeGridOnce, bool firstEat) {
    // A detonation that the player's own match sets off is no missed chance.
    const auto clearNoBombCount = [this] {
        if (m_board.IsGameType() && m_board.m_isExchangeMatch) m_host.ClearNoBombCount();
    };
    const auto sendRays = [&] {
        clearNoBombCount();
        EatRays(block.special, block.m_color, position, delay, onlyChangeGridOnce);
    };

    switch (block.special) {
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
            BombExplode(position, 2, 2, delay + CapsConfig::EatBombEffectStartDelay, false);
            return block.SetEatEffect(CapsConfig::BombEffect, "BlockBomb", "");
        case TSpecialBlock::Rainbow:
            if (!firstEat) return;
            // The colour is chosen before anything is eaten. The piece gets no effect here,
            // because WipeColor eats its cell itself at the end.
            WipeColor(MostFrequentColor(), position, delay);
            return clearNoBombCount();
        case TSpecialBlock::FlyBomb:
            if (firstEat) m_board.FlyBombs->StartFlyBomb(position, delay, TSpecialBlock::Normal);
            return;
        default:
            return;
    }
}

void BoardBlasts::EatRays(TSpecialBlock special, TBlockColor color, Position from, float delay,
                          bool onlyChangeGridOnce) {
    for (const TDirection dir : RaysOf(special))
        EatDirLine(color, from, delay + CapsConfig::EatLineEffectStartDelay, CapsConfig::EatLineEffectInterval, dir,
                   onlyChangeGridOnce);
    m_board.GenerateGrass();
}

void BoardBlasts::BigXBomb(TBlockColor color, Position pos, bool onlyChangeGridOnce) {
    // Rays leave out the cell they start from, so the piece in the middle is not eaten here; it
    // only gets its effect below.
    for (const TDirection dir :
         {EDir_UpRight, EDir_DownRight, EDir_LeftDown, EDir_LeftUp, EDir_Up, EDir_Down, EDir_Left, EDir_Right})
        EatDirLine(color, pos, CapsConfig::EatLineEffectStartDelay, CapsConfig::EatLineEffectInterval, dir,
                   onlyChangeGridOnce);
    m_board.GenerateGrass();

    LogicBlock* block = m_board.GetBlock(pos);
    if (!m_board.IsGameType() || block == nullptr) return;
    block->SetEatEffect("XBombEffect", "BombX", CapsConfig::BombEatAnim);
    m_view.AddGridParticleEffect(CapsConfig::LineDir0BombEffect, "", pos, 0, block->m_color);
    m_view.AddGridParticleEffect(CapsConfig::LineDir1BombEffect, "", pos, 0, block->m_color);
}

void BoardBlasts::EatALLDirLine(TBlockColor color, Position startPos, bool extraEat, float startDelay,
                                float intervalTime, LineSweep lines) {
    const auto sweep = [&](TDirection ahead, TDirection back, TDirection side, std::string_view effect,
                           TBlockColor tint) {
        // For a row sweep these are the cells below and above the start, for a column sweep those
        // to the right and left. With extraEat they turn one line into three.
        const Position sides[] = {GoTo(startPos, side), GoTo(startPos, GetOtherDirection(side))};
        const auto rays = [&](Position from) {
            EatDirLine(color, from, startDelay, intervalTime, ahead, false);
            EatDirLine(color, from, startDelay, intervalTime, back, false);
        };
        rays(startPos);
        if (extraEat) {
            for (const Position from : sides) {
                // The rays from a side cell leave that cell out, so it is eaten on its own.
                m_board.EatBlock(from, {.effect = CapsConfig::BombEatEffect});
                if (from == sides[0]) m_view.AddGridFlash(from, color, startDelay);
                rays(from);
            }
            for (const Position cell : {sides[1], startPos, sides[0]})
                m_view.AddGridParticleEffect(effect, "LineBomb", cell, startDelay, tint);
        } else if (lines == LineSweep::Both) {
            m_view.AddGridParticleEffect(effect, "LineBomb", startPos, startDelay, tint);
        }
    };
    // Each test excludes just the opposite choice, so Both passes the two of them. With extraEat
    // that makes three rows and three columns.
    if (lines != LineSweep::Columns)
        sweep(EDir_Right, EDir_Left, EDir_Down, CapsConfig::LineDir1BombEffect, m_board.currentColor);
    if (lines != LineSweep::Rows)
        sweep(EDir_Up, EDir_Down, EDir_Right, CapsConfig::LineDir0BombEffect, m_board.exchangeColor);
    m_board.GenerateGrass();
}

void BoardBlasts::BombExplode(Position position, int eatRange, int impactRange, float delay, bool onlyChangeGridOnce) {
    const int reach = eatRange + impactRange;
    for (const Position cell :
         CellRange{{position.x - reach, position.y - reach}, {position.x + reach, position.y + reach}}) {
        const int distance = Distance(cell, position);
        // Only the inner range is eaten. With ranges 2 and 2 the scan goes 4 cells out, but cells
        // at distance 3 and 4 are passed over here; BombExplodeEffect is what pushes them.
        if (distance > eatRange || !cell.IsOnBoard()) continue;
        m_board.MarkHit(cell, HitType::Bomb);
        // The blast runs outward: a cell at distance 2 is eaten two intervals after the centre.
        m_board.EatBlock(cell, {.effect = CapsConfig::EatEffect,
                                .delay = CapsConfig::BombEffectInterval * static_cast<float>(distance) + delay,
                                .onlyChangeGridOnce = onlyChangeGridOnce});
    }
    m_board.GenerateGrass();
}

void BoardBlasts::BombExplodeEffect(Position position, int eatRange, int impactRange, bool needFlash) {
    const int reach = eatRange + impactRange;
    const GameBlock* centre = m_board.GetGameBlock(position);
    const TBlockColor color = centre != nullptr ? centre->m_color : TBlockColor::None;
    for (const Position cell :
         CellRange({position.x - reach, position.y - reach}, {position.x + reach, position.y + reach})) {
        const int distance = Distance(cell, position);
        if (!cell.IsOnBoard() || distance > reach) continue;
        // Flash and push exclude each other: without needFlash the pieces of the inner range are
        // pushed as well.
        if (distance <= eatRange && needFlash) {
            m_view.AddGridFlash(cell, color, CapsConfig::BombEffectInterval * distance);
        } else if (GameBlock* block = m_board.GetGameBlock(cell)) {
            // With a reach of 4, distance 4 gives index 0 and speed 25, distance 3 gives 50, and
            // anything nearer 100. Cells beyond the reach were skipped, so the index does not go
            // below 0.
            const float speed = ImpactSpeeds[std::min(reach - distance, 2)];
            block->AddImpact((cell.x - position.x) * speed, (cell.y - position.y) * speed,
                             CapsConfig::BombEffectInterval * (distance - 1));
        }
    }
}

// Wears down what is on the cell until one more hit should finish it, then deals that hit with the
// given delay. Only the first obstacle that matches is prepared.
void BoardBlasts::ProcessExplosive(Position position, float dealy) {
    const auto has = [&](GridFlag flag) { return m_level.CheckFlag(position.x, position.y, flag); };
    const auto eat = [&](float delay) {
        m_board.EatBlock(position, {.effect = CapsConfig::EatEffect, .delay = delay, .onlyChangeGridOnce = true});
    };

    if (has(GridFlag::Flower)) {
        m_board.Grid(position).flowerColor.Clear();
        m_board.Grid(position).flowerColor.Add(TBlockColor::Flower1);
    } else if (const int layers = m_level.LayersAt(position.x, position.y, AnyStone); layers > 1) {
        // Three layers take two eats here and the last one below. The mark is cleared after each,
        // since every eat asks to change the grid only once.
        for (int i = 1; i < layers; ++i) {
            eat(0);
            m_board.Grid(position).hasChangedByEat = false;
        }
    } else if (has(GridFlag::CollectBox)) {
        m_level.CollectBoxes[position.ToInt()] = 1;
    } else if (has(GridFlag::BigBlock)) {
        int& life = m_board.Grid(m_board.Grid(position).bigGridAttachTo).hp;
        // A life of 3 becomes 1, so the final hit brings it to 0 and starts the removal.
        life = std::min(life, 1);  // one that is leaving already stays at 0
    } else if (has(GridFlag::JellyDouble)) {
        m_board.Obstacles->HitJelly(position);
    }
    eat(dealy);
}

// A ray from the cell, which it leaves out.
void BoardBlasts::EatDirLine(TBlockColor color, Position startPos, float startDelay, float intervalTime, TDirection dir,
                             bool onlyChangeGridOnce) {
    m_view.AddGridFlash(startPos, color, startDelay);
    // The longer side of the board is enough for any direction; most rays end sooner, at the edge.
    const int length = std::max(BlockAreaWidth, BlockAreaHeight);
    for (int i = 1; i < length; ++i) {
        const Position cell = GoTo(startPos, dir, i);
        if (!cell.IsOnBoard()) return;
        const float time = static_cast<float>(i) * intervalTime + startDelay;
        LogicBlock* block = m_board.GetBlock(cell);
        // A spared piece is passed over and does not stop the ray.
        if (block != nullptr && IsSparedByEffect(*block)) continue;
        // This piece has three outcomes. Under a treasure box or behind a closed door it is passed
        // over; uncovered it swallows the ray; under another cover the cell is hit like an
        // ordinary one.
        if (block != nullptr && block->special == TSpecialBlock::WenXiang) {
            if (m_level.CheckFlag(cell.x, cell.y, GridFlag::TreasureBox) || m_board.IsBehindClosedDoor(cell)) continue;
            if (!m_board.IsCovered(cell)) return AbsorbRay(*block, cell, time);
        }

        // Piece and cell both keep the kind of hit, so a cell without a piece is marked too.
        if (block != nullptr) block->hitBy = HitType::LineBomb;
        m_board.Grid(cell).hitBy = HitType::LineBomb;
        const bool isVirus = block != nullptr && block->IsVirus();
        m_board.EatBlock(cell, {.effect = isVirus ? "" : CapsConfig::EatEffect,
                                .anim = isVirus ? "" : CapsConfig::EatAnim,
                                .delay = time,
                                .onlyChangeGridOnce = onlyChangeGridOnce});
        // The flash travels 1.6 times slower than the hits. With an interval of 0.1 s, the fifth
        // cell is hit and its neighbours pushed 0.5 s after the start, but it flashes after 0.8 s.
        if (m_board.IsGameType())
            ShowRayHit(cell, color, static_cast<float>(i) * intervalTime * 1.6f + startDelay, time);
    }
}

// The effect of a colour bomb with a special sets off the specials it has made by itself.
bool BoardBlasts::IsSparedByEffect(const LogicBlock& block) const {
    if (!m_board.IsGameType() || m_host.m_gameFlow != TGameFlow::EGameState_EffectTime ||
        block.m_color != m_host.m_colorToBomb)
        return false;
    const TSpecialEffect effect = m_host.GetCurSpecialEffect();
    const bool isLineBomb = block.special == TSpecialBlock::EatLineDir0 || block.special == TSpecialBlock::EatLineDir1;
    // Only the matching kind is spared: line bombs under the line effect, X bombs under the X
    // effect. Other specials of the same colour are hit as usual.
    return (effect == TSpecialEffect::EEatAColorNDDir && isLineBomb) ||
           (effect == TSpecialEffect::EEatAColorNDXBomb && block.special == TSpecialBlock::XBomb);
}

// The piece takes the whole ray; nothing behind it is hit.
void BoardBlasts::AbsorbRay(LogicBlock& block, Position cell, float time) {
    // The effect is set before the piece is eaten, and the caller returns right after this, which
    // ends the ray.
    block.SetEatEffect(CapsConfig::WenXingEatEffect, "EatHex", "");
    block.Eat(time);
    m_board.ProcessSpecialWhenHit(cell);
    if (TitleTraits::Current().SparksWhereRaysEnd)
        return m_view.AddGridParticleEffect("LineEatStopEffect", "", cell, time);
    m_view.PlayAnimation({.name = "WenXiang",
                          .target = BoardAnimation::Target::Cell,
                          .cell = cell,
                          .picture = "WenXiangHit",
                          .delay = time});
}

void BoardBlasts::ShowRayHit(Position cell, TBlockColor color, float flashDelay, float pushDelay) {
    constexpr float Push = 35;
    m_view.AddGridFlash(cell, color, flashDelay);
    for (const Position around : CellRange{{cell.x - 1, cell.y - 1}, {cell.x + 1, cell.y + 1}}) {
        if (around == cell || !around.IsOnBoard()) continue;
        GameBlock* block = m_board.GetGameBlock(around);
        if (block == nullptr) continue;
        // Dividing by the length gives each neighbour the same push of 35; a diagonal one gets
        // about 24.7 along each axis. The cell itself is skipped above, so the length is not zero.
        const float length = std::sqrt(static_cast<float>(Position::GetSqrtDistance(cell, around)));
        block->AddImpact(static_cast<float>(around.x - cell.x) / length * Push,
                         static_cast<float>(around.y - cell.y) / length * Push, pushDelay);
    }
}

// For one that was set off: all pieces of the colour go at the same moment, the colour bomb itself last.
void BoardBlasts::WipeColor(TBlockColor color, Position startPos, float delay) {
    constexpr float Speed = 2;
    constexpr float HitBeforeEnd = 0.4f;  // seconds before a beam's end at which it hits
    constexpr float FlashDelay = 0.4f;
    constexpr float FlashInterval = 0.06f;
    // The effect plays at double speed, so its duration is halved. A length of 2 s gives 2 / 2 -
    // 0.4 = 0.6 s; a very short or missing one is held at 0 so that no hit comes before the delay.
    const float beam = std::max(0.0f, m_view.GetDuration("RainbowNewEffect_Target") / Speed - HitBeforeEnd);

    m_view.PlayRainbowEffect(startPos, "Bomb", Speed, delay);
    bool anyHit = false;
    float farthest = 0;
    for (const Position cell : UsedCells()) {
        LogicBlock* block = m_board.GetBlock(cell);
        if (block == nullptr) continue;
        const float flash = FlashInterval * static_cast<float>(Distance(cell, startPos));
        // The flash comes before the colour test, so it runs over every used cell with a piece and
        // not just those that will be hit.
        m_view.AddRainbowGridFlash(cell, color, flash + delay + FlashDelay);
        // A caged piece can be hit whatever its state; others have to be at rest.
        const bool inReach =
            block->CurState() == BlockState::Normal || m_level.CheckFlag(cell.x, cell.y, GridFlag::Cage);
        // Other colour bombs are left alone even when their colour matches, so one does not set
        // off the next.
        if (block->m_color != color || block->special == TSpecialBlock::Rainbow) continue;
        const bool flies = block->special == TSpecialBlock::FlyBomb;
        if (!inReach) continue;

        block->hitBy = m_board.Grid(cell).hitBy = HitType::Rainbow;
        m_board.EatBlock(
            cell, {.effect = flies ? "" : "RainbowEatEffect", .delay = beam + delay, .onlyChangeGridOnce = true});
        m_view.PlayRainbowTarget(cell, block->m_color, Speed, delay);
        // Hits do not wait for the flash; the longest flash time among them only decides when the
        // colour bomb goes.
        farthest = std::max(farthest, flash);
        anyHit = true;
    }
    // If the farthest hit is 5 away, the flash takes 5 * 0.06 = 0.3 s; with a beam of 0.6 s and no
    // delay the bomb goes at 0.9 s. With no hits it goes at the delay alone. Its special has just
    // been carried out, so eatSpecial is off.
    m_board.EatBlock(
        startPos,
        {.effect = CapsConfig::EatEffect, .delay = (anyHit ? beam : 0) + delay + farthest, .eatSpecial = false});
    m_board.GenerateGrass();
}

// Among the pieces at rest; the lowest colour on a tie, and the first where there are none.
TBlockColor BoardBlasts::MostFrequentColor() const {
    std::array<int, ToNumber(TBlockColor::MaxCount)> counts{};
    for (const Position cell : UsedCells()) {
        const LogicBlock* block = m_board.GetBlock(cell);
        if (block != nullptr && block->CurState() == BlockState::Normal) ++counts[ToNumber(block->m_color)];
    }
    // Index 0 is left out, and so are numbers above ColorCount, even though their pieces were
    // counted. With five colours and counts 4, 7, 7, 2, 0 the answer is colour 2, since
    // max_element keeps the first of equals.
    const auto first = counts.begin() + 1;
    return static_cast<TBlockColor>(std::max_element(first, first + m_level.ColorCount) - counts.begin());
}
