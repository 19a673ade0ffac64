/*
 * Turns two pieces that already stand exchanged into their effect, or puts them back.
 * ProcessExchange raises the board's flags for the turn, sends two specials to ResolveSpecialPair
 * and other pairs to ResolvePlainSwap, and then either charges the move in CommitExchange or
 * restores what was owed before. The combined effects start from p1, or from the colour bomb's
 * cell when it meets another kind. Some steps need IsGameType, and other boards go without them.
 */
#include "board/SwapRules.h"

#include "board/BoardBlasts.h"
#include "board/BoardGravity.h"
#include "board/FlyingBombs.h"
#include "board/GameArea.h"
#include "board/LineEater.h"
#include "board/MatchSearch.h"
#include "core/GlobalVars.h"
#include "leveldata/CapsConfig.h"

namespace {

// The board effect of a colour bomb with a special; ENone for a partner that only gives its colour.
TSpecialEffect RainbowEffectWith(TSpecialBlock partner) {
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
    // One of the two is a FlyBomb here, so at most one entry fits; a pair of FlyBombs fits none
    // and carries FlyBomb.
    for (const TSpecialBlock carried :
         {TSpecialBlock::Bomb, TSpecialBlock::EatLineDir0, TSpecialBlock::EatLineDir1, TSpecialBlock::XBomb})
        if (s0 == carried || s1 == carried) return carried;
    return TSpecialBlock::FlyBomb;
}

}  // namespace

bool SwapRules::ProcessExchange(Position p0, Position p1) {
    // A swap may come while the cascade of the last one still runs; refused, it must not cancel what that one owes.
    const bool owedStep = m_board.m_stepChange;
    const bool owedGrowth = m_board.m_needGrowChocolate;
    m_board.m_stepChange = true;
    m_board.m_isExchangeMatch = true;
    m_board.m_needGrowChocolate = m_level.CalcChocolateMachineCount() > 0 || m_level.CalcChocoCount() > 0;

    const TSpecialBlock s0 = m_board.GetBlock(p0)->special;
    const TSpecialBlock s1 = m_board.GetBlock(p1)->special;
    m_board.exchangeColor = m_board.GetBlock(p0)->m_color;
    m_board.currentColor = m_board.GetBlock(p1)->m_color;

    // Either piece can refuse the swap: a Virus has exchange off, so nothing is resolved and the
    // pieces go back.
    bool valid = SepcialDropConfig::Of(s0).exchange && SepcialDropConfig::Of(s1).exchange;
    if (valid && MatchSearch::IsSpecialPair(s0, s1))
        ResolveSpecialPair(p0, p1, s0, s1);
    else if (valid)
        valid = ResolvePlainSwap(p0, p1);

    if (valid) {
        CommitExchange();
        return true;
    }
    // The pieces came here exchanged, so exchanging the same two cells again puts them back.
    m_board.ExchangeBlock(p0, p1);
    m_board.m_needGrowChocolate = owedGrowth;
    m_board.m_stepChange = owedStep;
    if (m_board.IsGameType()) m_host.ChangeBackSelected(p0, p1);
    return false;
}

// A move may begin while the cascade of the last one still runs. What that has hit can be hit again.
void SwapRules::ForgetHits() {
    for (const Position cell : UsedCells()) {
        m_board.Grid(cell).ForgetHits();
        LogicBlock* block = m_board.GetBlock(cell);
        if (block != nullptr && !block->IsEating()) block->ForgetHits();
    }
    if (SpecialBlockData* blocks = m_board.SpecialBlocks()) blocks->ResetSpecialHitFlag();
}

bool SwapRules::ResolvePlainSwap(Position p0, Position p1) {
    MatchCells cells;
    MatchResult match;
    // The search only asks whether there will be a line. Forgetting the hits without one would
    // change the running cascade for a swap that is then refused; forgetting them after
    // EatLineOnce would be too late for cells hit before.
    if (m_board.Search->CheckEatLine(p0, cells, match) || m_board.Search->CheckEatLine(p1, cells, match)) ForgetHits();

    PositionList made;
    // Both results are stored before the test, because a short-circuit would leave p1's line
    // uneaten whenever p0 had one.
    const bool eaten0 = m_board.Lines->EatLineOnce(p0, made);
    const bool eaten1 = m_board.Lines->EatLineOnce(p1, made);
    if (!eaten0 && !eaten1) return false;

    m_board.Gravity->LeaveByExit(p0);
    m_board.Gravity->LeaveByExit(p1);
    if (m_board.EatingBlockCount == 0 && !m_board.m_idleStateCheckList.Empty()) {
        if (m_board.m_dropingCount == 0) m_board.Wake();
        m_board.IdleStateCheckEat();
    }
    return true;
}

void SwapRules::CommitExchange() {
    const auto onBoard = [this](TSpecialBlock special) {
        return m_board.GetSpecialCounter(special).currentCount() > 0;
    };

    --m_level.StepLimit;
    ++m_board.RuntimeStatistics.useStep;
    if (m_board.m_hasAutoPortal) m_board.m_needAutoPortalMove = true;
    // The kinds are counted after the swap was resolved; a SuperVirus asks for both infection and
    // recovery.
    m_board.m_needVirusInfect =
        onBoard(TSpecialBlock::Virus) || onBoard(TSpecialBlock::FissionVirus) || onBoard(TSpecialBlock::SuperVirus);
    m_board.m_needBubbleChangeColor = onBoard(TSpecialBlock::ColorBubble);
    m_board.m_needDoorChange = !m_host.m_roundDoorPos.Empty();
    m_board.m_needSuperVirusRecovery = onBoard(TSpecialBlock::SuperVirus);
    if (m_board.IsGameType()) m_host.OnExchanged();
    // Undoes the StopDropping of ResolveSpecialPair. A special pair is never refused, so this
    // follows it each time.
    m_board.StopDropping = false;
    m_board.Dropping = true;
}

// The first row that fits decides.
void SwapRules::ResolveSpecialPair(Position p0, Position p1, TSpecialBlock s0, TSpecialBlock s1) {
    const auto either = [&](TSpecialBlock special) { return s0 == special || s1 == special; };
    ForgetHits();
    m_board.m_isExchangeMatch = false;
    m_board.StopDropping = true;
    if (m_board.IsGameType()) m_host.ClearNoBombCount();

    // The order settles mixed pairs: a FlyBomb with an XBomb becomes a flying bomb that carries
    // it, and an XBomb with a Bomb becomes a big XBomb. What passes all the tests has none of
    // these four kinds, as two line pieces do.
    if (either(TSpecialBlock::Rainbow)) return ResolveRainbowPair(p0, p1, s0, s1);
    if (either(TSpecialBlock::FlyBomb)) {
        EatPair(p0, CapsConfig::EatEffect);
        EatPair(p1, CapsConfig::EatEffect);
        return m_board.FlyBombs->StartFlyBomb(p1, 0, CarriedBy(s0, s1));
    }
    if (either(TSpecialBlock::XBomb)) {
        EatPair(p0, CapsConfig::EatEffect);
        EatPair(p1, CapsConfig::EatEffect);
        // The colour is read from the cell after EatPair, so this relies on the eaten piece still
        // standing there.
        m_board.Blasts->BigXBomb(m_board.GetBlock(p1)->m_color, p1, false);
        return FocusCamera(p1);
    }
    if (s0 == TSpecialBlock::Bomb && s1 == TSpecialBlock::Bomb) return ResolveBombPair(p0, p1);
    if (either(TSpecialBlock::Bomb)) {
        EatPair(p0, CapsConfig::EatEffect);
        // p1 waits EffectAllDirBigTime, the same time that the controller's effect is given below;
        // change both together.
        m_board.EatBlock(p1, {.effect = CapsConfig::EatEffect,
                              .audio = "LineBomb",
                              .delay = CapsConfig::EffectAllDirBigTime,
                              .eatSpecial = false});
        if (!m_board.IsGameType()) return;
        m_view.PlayBigCross(p1);
        m_host.SetSpecialEffectState(TSpecialEffect::EAllDirBig, CapsConfig::EffectAllDirBigTime);
        return m_host.SetSpecialEffectColorAndPos(TBlockColor::Cyan, p1);
    }
    EatPair(p0, CapsConfig::EatEffect);
    EatPair(p1, CapsConfig::EatEffect);
    m_board.EatALLDirLine(m_board.GetBlock(p1)->m_color, p1, false, CapsConfig::EatLineEffectStartDelay,
                          CapsConfig::EatLineEffectInterval, LineSweep::Both);
    FocusCamera(p1);
}

void SwapRules::ResolveRainbowPair(Position p0, Position p1, TSpecialBlock s0, TSpecialBlock s1) {
    if (s0 == s1) {
        EatPair(p0, CapsConfig::RainbowEatEffect);
        // None names no single colour. p1 isn't eaten here; the piece is left to the effect that
        // starts from it.
        EatAColor(TBlockColor::None, p1);
        return m_host.TriggerCollect(TBlockColor::ColorBomb_ColorBomb, "Ex_ColorToColor", p1);
    }
    const Position rainbow = s0 == TSpecialBlock::Rainbow ? p0 : p1;
    const LogicBlock& partner = *m_board.GetBlock(s0 == TSpecialBlock::Rainbow ? p1 : p0);
    const TSpecialEffect effect = RainbowEffectWith(partner.special);
    // A partner without a row in RainbowEffectWith only gives its colour, and neither piece is
    // eaten here. A Bomb gives EEatAColorNDBomb and goes on, and there the colour bomb alone is
    // eaten.
    if (effect == TSpecialEffect::ENone) return EatAColor(partner.m_color, rainbow);

    if (m_board.IsGameType()) {
        m_host.SetSpecialEffectState(effect, 0);
        m_host.SetSpecialEffectColorAndPos(partner.m_color, rainbow);
    }
    m_board.EatBlock(rainbow,
                     {.effect = CapsConfig::EatEffect, .anim = CapsConfig::Rainbow_Bomb_EatAnim, .eatSpecial = false});
}

void SwapRules::ResolveBombPair(Position p0, Position p1) {
    constexpr int EatRange = 3;
    constexpr int ImpactRange = 4;
    EatPair(p0, CapsConfig::EatEffect);
    EatPair(p1, "BigBombEffect", "BigBomb");
    // BombExplode and BombExplodeEffect get the same ranges, 3 and 4, so that the picture matches
    // what the rules do.
    m_board.BombExplode(p1, EatRange, ImpactRange, CapsConfig::EatBigBombEffectStartDelay, false);
    if (m_board.IsGameType()) m_board.BombExplodeEffect(p1, EatRange, ImpactRange, true);
    m_host.TriggerCollect(TBlockColor::Bomb_Bomb, "Ex_BombToBomb", p1);

    if (!GlobalVars::UseShaderEffects) return;
    m_view.AddShockWavesEffect(p1);
    m_view.AddForcusEffect(p1, 0.2f, 0.7f, 0.13f, 0.2f);
    m_view.AddShakeCameraEffect(0.15f, 0.15f, 15, 1, 0.2f);
}

// Eats one piece of a pair, so a pair needs two calls. eatSpecial is off because the caller sees
// to the joint effect.
void SwapRules::EatPair(Position p, std::string_view effect, std::string_view audio) {
    m_board.EatBlock(p, {.effect = effect, .audio = audio, .eatSpecial = false});
}

// For the swap of a colour bomb: the level controller's effect takes the pieces.
void SwapRules::EatAColor(TBlockColor color, Position startPos) {
    if (!m_board.IsGameType()) return;
    m_host.SetSpecialEffectState(TSpecialEffect::EEatAColor, 0);
    m_host.SetSpecialEffectColorAndPos(color, startPos);
}

void SwapRules::FocusCamera(Position p) {
    if (GlobalVars::UseShaderEffects) m_view.AddForcusEffect(p, 0.25f, 0.5f, -0.05f, 0.15f);
}
