// What a swap does: two specials combine, a colour bomb wipes a colour, a plain swap must make a line.
#include "board/BoardGravity.h"
#include "board/GameArea.h"
#include "board/GameUitil.h"
#include "board/LineEater.h"
#include "board/MatchSearch.h"
#include "core/GameEnviroment.h"
#include "leveldata/CapsConfig.h"

namespace {

// The board effect of a colour bomb with a special; ENone for a partner that only gives its colour.
TSpecialEffect RainbowEffectWith(TSpecialBlock partner) {
    // Both line directions share one effect. The default also covers plain pieces, which the
    // caller then treats as nothing more than a colour.
    switch (partner) {
        case TSpecialBlock::EatLineDir0:
        case TSpecialBlock::EatLineDir1:
            return TSpecialEffect::EEatAColorNDDir;
        case TSpecialBlock::XBomb:
            return TSpecialEffect::EEatAColorNDXBomb;
        case TSpecialBlock::Bomb:
            return TSpecialEffect::EEatAColorNDBomb;
        case TSpecialBlock::FlyBomb:
            return TSpecialEffect::EEatAColorNDFlyBomb;
        default:
            return TSpecialEffect::ENone;
    }
}

// What a flying bomb carries from a swap with the other kind.
TSpecialBlock CarriedBy(TSpecialBlock s0, TSpecialBlock s1) {
    // The order of this list decides, not the order of the swap. A flying bomb with an XBomb
    // carries the XBomb; two flying bombs match no entry and give FlyBomb.
    for (const TSpecialBlock carried :
         {TSpecialBlock::Bomb, TSpecialBlock::EatLineDir0, TSpecialBlock::EatLineDir1, TSpecialBlock::XBomb})
        if (s0 == carried || s1 == carried) return carried;
    return TSpecialBlock::FlyBomb;
}

}  // namespace

// Expects the two pieces to stand in their swapped cells already, both cells filled. A refused
// swap is undone here by exchanging them again, and the result tells the caller whether the move
// counted.
bool GameArea::ProcessExchange(Position p0, Position p1) {
    // A swap may come while the cascade of the last one still runs; refused, it must not cancel what that one owes.
    const bool owedStep = m_stepChange;
    const bool owedGrowth = m_needGrowChocolate;
    m_stepChange = true;
    m_isExchangeMatch = true;
    // Growth is owed only while the level has chocolate or a machine that makes it.
    m_needGrowChocolate = PlayingStageData->CalcChocolateMachineCount() > 0 || PlayingStageData->CalcChocoCount() > 0;

    const TSpecialBlock s0 = GetBlock(p0)->special;
    const TSpecialBlock s1 = GetBlock(p1)->special;
    // Kept for the whole move: EatALLDirLine tints its column effect with exchangeColor and its
    // row effect with currentColor.
    exchangeColor = GetBlock(p0)->m_color;
    currentColor = GetBlock(p1)->m_color;

    // One piece that may not be exchanged refuses the swap before anything is eaten.
    bool valid = SepcialDropConfig::Of(s0).exchange && SepcialDropConfig::Of(s1).exchange;
    if (valid && MatchSearch::IsSpecialPair(s0, s1))
        ResolveSpecialPair(p0, p1, s0, s1);
    else if (valid)
        valid = ResolvePlainSwap(p0, p1);

    if (valid) {
        CommitExchange();
        return true;
    }
    // Undoes everything a refused swap touched that the running cascade relies on: the places of
    // the pieces and the two flags saved above.
    ExchangeBlock(p0, p1);
    m_needGrowChocolate = owedGrowth;
    m_stepChange = owedStep;
    if (IsGameType()) m_host.ChangeBackSelected(p0, p1);
    return false;
}

// A move may begin while the cascade of the last one still runs. What that has hit can be hit again.
void GameArea::ForgetHits() {
    for (const Position cell : UsedCells()) {
        Grid(cell).ForgetHits();
        LogicBlock* block = GetBlock(cell);
        // A piece that is already being eaten keeps its hits, so this move does not hit it afresh.
        if (block != nullptr && !block->IsEating()) block->ForgetHits();
    }
    if (SpecialBlockData* blocks = SpecialBlocks()) blocks->ResetSpecialHitFlag();
}

// Tests for a line first and eats afterwards. A swap without a line returns false with the hits of
// the running cascade untouched, and the caller puts the pieces back.
bool GameArea::ResolvePlainSwap(Position p0, Position p1) {
    MatchCells cells;
    MatchResult match;
    // The marks must go before the eating below, or cells hit by the earlier cascade would still
    // count as hit. One line is enough, so the second cell is tested only if the first has none.
    if (CheckEatLine(p0, cells, match) || CheckEatLine(p1, cells, match)) ForgetHits();

    PositionList made;
    // Both results are stored before they are tested, because a swap can make a line at each end
    // and a short-circuit would leave the second one uneaten.
    const bool eaten0 = Lines->EatLineOnce(p0, made);
    const bool eaten1 = Lines->EatLineOnce(p1, made);
    if (!eaten0 && !eaten1) return false;

    Gravity->LeaveByExit(p0);
    Gravity->LeaveByExit(p1);
    // With nothing being eaten, the cells waiting for an idle check are looked at right away. The
    // end of the drop is requested only when no piece is still falling.
    if (EatingBlockCount == 0 && !m_idleStateCheckList.Empty()) {
        if (m_dropingCount == 0) m_needProcessDropDownEnd = true;
        IdleStateCheckEat();
    }
    return true;
}

// Spends the step and notes what the turn still owes. It runs only for an accepted swap, after the
// eating has started, so the counters read here describe the board as that left it.
void GameArea::CommitExchange() {
    const auto onBoard = [this](TSpecialBlock special) { return GetSpecialCounter(special).currentCount() > 0; };

    --PlayingStageData->StepLimit;
    ++RuntimeStatistics.useStep;
    if (m_hasAutoPortal) m_needAutoPortalMove = true;
    // Any of the three virus kinds is enough to make the infection due.
    m_needVirusInfect =
        onBoard(TSpecialBlock::Virus) || onBoard(TSpecialBlock::FissionVirus) || onBoard(TSpecialBlock::SuperVirus);
    m_needBubbleChangeColor = onBoard(TSpecialBlock::ColorBubble);
    m_needDoorChange = !m_host.m_roundDoorPos.Empty();
    m_needSuperVirusRecovery = onBoard(TSpecialBlock::SuperVirus);
    if (IsGameType()) m_host.OnExchanged();
    // Also lifts the stop that ResolveSpecialPair set while it was working.
    StopDropping = false;
    Dropping = true;
}

// eatSpecial is off because the caller starts the combined effect of the pair itself.
void GameArea::EatPair(Position p, std::string_view effect, std::string_view audio) {
    EatBlock(p, {.effect = effect, .audio = audio, .eatSpecial = false});
}

// The first row that fits decides.
void GameArea::ResolveSpecialPair(Position p0, Position p1, TSpecialBlock s0, TSpecialBlock s1) {
    // Rows run from the strongest claim to the weakest, so moving one changes results. A Bomb
    // swapped with a FlyBomb is settled in the FlyBomb row, with the Bomb as its load, and never
    // reaches the Bomb rows.
    const auto either = [&](TSpecialBlock special) { return s0 == special || s1 == special; };
    ForgetHits();
    m_isExchangeMatch = false;
    StopDropping = true;
    if (IsGameType()) m_host.ClearNoBombCount();

    if (either(TSpecialBlock::Rainbow)) return ResolveRainbowPair(p0, p1, s0, s1);
    if (either(TSpecialBlock::FlyBomb)) {
        EatPair(p0, CapsConfig::EatEffect);
        EatPair(p1, CapsConfig::EatEffect);
        return StartFlyBomb(p1, 0, CarriedBy(s0, s1));
    }
    if (either(TSpecialBlock::XBomb)) {
        EatPair(p0, CapsConfig::EatEffect);
        EatPair(p1, CapsConfig::EatEffect);
        BigXBomb(GetBlock(p1)->m_color, p1, false);
        return FocusCamera(p1);
    }
    if (s0 == TSpecialBlock::Bomb && s1 == TSpecialBlock::Bomb) return ResolveBombPair(p0, p1);
    // Two Bombs were settled above, so just one of the pair is a Bomb here.
    if (either(TSpecialBlock::Bomb)) {
        EatPair(p0, CapsConfig::EatEffect);
        // The piece at p1 is eaten after the same time that the host's big cross effect is given
        // below, so the two end together.
        EatBlock(p1, {.effect = CapsConfig::EatEffect,
                      .audio = "LineBomb",
                      .delay = CapsConfig::EffectAllDirBigTime,
                      .eatSpecial = false});
        if (!IsGameType()) return;
        m_view.PlayBigCross(p1);
        m_host.SetSpecialEffectState(TSpecialEffect::EAllDirBig, CapsConfig::EffectAllDirBigTime);
        return m_host.SetSpecialEffectColorAndPos(TBlockColor::Cyan, p1);
    }
    // What is left sweeps one row and one column through p1.
    EatPair(p0, CapsConfig::EatEffect);
    EatPair(p1, CapsConfig::EatEffect);
    EatALLDirLine(GetBlock(p1)->m_color, p1, false, CapsConfig::EatLineEffectStartDelay,
                  CapsConfig::EatLineEffectInterval, LineSweep::Both);
    FocusCamera(p1);
}

void GameArea::ResolveRainbowPair(Position p0, Position p1, TSpecialBlock s0, TSpecialBlock s1) {
    // Two colour bombs: the first is eaten here, and the colour effect starts from the second with
    // no colour set.
    if (s0 == s1) {
        EatPair(p0, CapsConfig::RainbowEatEffect);
        EatAColor(TBlockColor::None, p1);
        return m_host.TriggerCollect(TBlockColor::ColorBomb_ColorBomb, "Ex_ColorToColor", p1);
    }
    // The colour bomb may be at either end of the swap. The effect starts from its cell, while the
    // colour comes from the other piece.
    const Position rainbow = s0 == TSpecialBlock::Rainbow ? p0 : p1;
    const LogicBlock& partner = *GetBlock(s0 == TSpecialBlock::Rainbow ? p1 : p0);
    const TSpecialEffect effect = RainbowEffectWith(partner.special);
    // A partner without an effect of its own is not eaten here; only its colour is passed on.
    if (effect == TSpecialEffect::ENone) return EatAColor(partner.m_color, rainbow);

    if (IsGameType()) {
        m_host.SetSpecialEffectState(effect, 0);
        m_host.SetSpecialEffectColorAndPos(partner.m_color, rainbow);
    }
    // Only the colour bomb is eaten here. The partner stays on the board for the effect that was
    // handed to the host.
    EatBlock(rainbow, {.effect = CapsConfig::EatEffect, .anim = CapsConfig::Rainbow_Bomb_EatAnim, .eatSpecial = false});
}

// The blast is centred on p1, where the big effect plays, while p0 goes with the ordinary one.
// Pieces are eaten within 3 and impact reaches 4, one further.
void GameArea::ResolveBombPair(Position p0, Position p1) {
    constexpr int EatRange = 3;
    constexpr int ImpactRange = 4;
    EatPair(p0, CapsConfig::EatEffect);
    EatPair(p1, "BigBombEffect", "BigBomb");
    BombExplode(p1, EatRange, ImpactRange, CapsConfig::EatBigBombEffectStartDelay, false);
    if (IsGameType()) BombExplodeEffect(p1, EatRange, ImpactRange, true);
    m_host.TriggerCollect(TBlockColor::Bomb_Bomb, "Ex_BombToBomb", p1);

    if (!GameEnviroment::Instance().UseShaderEffects) return;
    m_view.AddShockWavesEffect(p1);
    m_view.AddForcusEffect(p1, 0.2f, 0.7f, 0.13f, 0.2f);
    m_view.AddShakeCameraEffect(0.15f, 0.15f, 15, 1, 0.2f);
}

void GameArea::FocusCamera(Position p) {
    if (GameEnviroment::Instance().UseShaderEffects) m_view.AddForcusEffect(p, 0.25f, 0.5f, -0.05f, 0.15f);
}

// For the swap of a colour bomb: the level controller's effect takes the pieces.
void GameArea::EatAColor(TBlockColor color, Position startPos) {
    // Nothing is eaten here: the effect state and its colour and start are only handed to the
    // host, so outside the game type this does nothing.
    if (!IsGameType()) return;
    m_host.SetSpecialEffectState(TSpecialEffect::EEatAColor, 0);
    m_host.SetSpecialEffectColorAndPos(color, startPos);
}

// For one that was set off: all pieces of the colour go at the same moment, the colour bomb itself last.
void GameArea::WipeColor(TBlockColor color, Position startPos, float delay) {
    constexpr float Speed = 2;
    constexpr float HitBeforeEnd = 0.4f;  // seconds before a beam's end at which it hits
    constexpr float FlashDelay = 0.4f;
    constexpr float FlashInterval = 0.06f;
    // Playing at double speed halves the duration, and the hit comes 0.4 s before the end. A 2 s
    // animation gives 2 / 2 - 0.4 = 0.6 s; a very short one is held at 0.
    const float beam = std::max(0.0f, m_view.GetDuration("RainbowNewEffect_Target") / Speed - HitBeforeEnd);

    m_view.PlayRainbowEffect(startPos, "Bomb", Speed, delay);
    bool anyHit = false;
    float farthest = 0;
    for (const Position cell : UsedCells()) {
        LogicBlock* block = GetBlock(cell);
        if (block == nullptr) continue;
        // The flash spreads outwards: a cell at distance 5 lights up 0.3 s after one at distance
        // 0. It is shown on every cell with a piece, whatever its colour.
        const float flash = FlashInterval * static_cast<float>(Distance(cell, startPos));
        m_view.AddRainbowGridFlash(cell, color, flash + delay + FlashDelay);
        // A caged piece is locked rather than Normal, yet the wipe must still reach it.
        const bool inReach =
            block->CurState() == BlockState::Normal || PlayingStageData->CheckFlag(cell.x, cell.y, GridFlag::Cage);
        if (block->m_color != color || block->special == TSpecialBlock::Rainbow) continue;
        const bool flies = block->special == TSpecialBlock::FlyBomb;
        if (!inReach) continue;

        block->hitBy = Grid(cell).hitBy = HitType::Rainbow;
        // The flash time is left out of this delay, which is why near and far pieces go together.
        EatBlock(cell, {.effect = flies ? "" : "RainbowEatEffect", .delay = beam + delay, .onlyChangeGridOnce = true});
        m_view.PlayRainbowTarget(cell, block->m_color, Speed, delay);
        farthest = std::max(farthest, flash);
        anyHit = true;
    }
    // The colour bomb waits for the beam and the farthest flash that hit. With a beam of 0.6 s, no
    // delay and a farthest flash of 0.3 s it goes at 0.9 s; with no hit, after the delay alone.
    EatBlock(startPos,
             {.effect = CapsConfig::EatEffect, .delay = (anyHit ? beam : 0) + delay + farthest, .eatSpecial = false});
    GenerateGrass();
}

void GameArea::BigXBomb(TBlockColor color, Position pos, bool onlyChangeGridOnce) {
    using enum TDirection;
    // Four diagonals and four straight rays, all from the same cell with the same timing.
    for (const TDirection dir :
         {EDir_UpRight, EDir_DownRight, EDir_LeftDown, EDir_LeftUp, EDir_Up, EDir_Down, EDir_Left, EDir_Right})
        EatDirLine(color, pos, CapsConfig::EatLineEffectStartDelay, CapsConfig::EatLineEffectInterval, dir,
                   onlyChangeGridOnce);
    GenerateGrass();

    // The rays and the grass are done for every game type; only the look of the centre piece
    // depends on it and on the cell being filled.
    LogicBlock* block = GetBlock(pos);
    if (!IsGameType() || block == nullptr) return;
    block->SetEatEffect("XBombEffect", "BombX", CapsConfig::BombEatAnim);
    m_view.AddGridParticleEffect(CapsConfig::LineDir0BombEffect, "", pos, 0, block->m_color);
    m_view.AddGridParticleEffect(CapsConfig::LineDir1BombEffect, "", pos, 0, block->m_color);
}

// Sweeps the row, the column or both through startPos. With extraEat each sweep is three lines
// wide, so Both clears three rows and three columns.
void GameArea::EatALLDirLine(TBlockColor color, Position startPos, bool extraEat, float startDelay, float intervalTime,
                             LineSweep lines) {
    using enum TDirection;
    const auto sweep = [&](TDirection ahead, TDirection back, TDirection side, std::string_view effect,
                           TBlockColor tint) {
        // The cells on either side of the start, across the direction of the sweep: below and
        // above it for a row.
        const Position sides[] = {GoTo(startPos, side), GoTo(startPos, GetOtherDirection(side))};
        const auto rays = [&](Position from) {
            EatDirLine(color, from, startDelay, intervalTime, ahead, false);
            EatDirLine(color, from, startDelay, intervalTime, back, false);
        };
        rays(startPos);
        if (extraEat) {
            for (const Position from : sides) {
                // The side cells are eaten separately from the rays that start in them.
                EatBlock(from, {.effect = CapsConfig::BombEatEffect});
                if (from == sides[0]) m_view.AddGridFlash(from, color, startDelay);
                rays(from);
            }
            for (const Position cell : {sides[1], startPos, sides[0]})
                m_view.AddGridParticleEffect(effect, "LineBomb", cell, startDelay, tint);
        } else if (lines == LineSweep::Both) {
            // A narrow sweep in a single direction shows no line effect here; only Both does.
            m_view.AddGridParticleEffect(effect, "LineBomb", startPos, startDelay, tint);
        }
    };
    if (lines != LineSweep::Columns)
        sweep(EDir_Right, EDir_Left, EDir_Down, CapsConfig::LineDir1BombEffect, currentColor);
    if (lines != LineSweep::Rows) sweep(EDir_Up, EDir_Down, EDir_Right, CapsConfig::LineDir0BombEffect, exchangeColor);
    GenerateGrass();
}
