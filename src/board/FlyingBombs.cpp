/*
 * Sends flying bombs off and times what they do on landing. StartFlyBomb settles the delay, asks
 * FlyBombAim for a cell, marks it and starts the picture. The hits are ordered at once by
 * LandFlyBomb but carry the landing time as their delay, so nothing here is called again when the
 * bomb comes down. Only a board of the game type shows the flight and touches the host's special
 * effect.
 */
#include "board/FlyingBombs.h"

#include "board/BoardBlasts.h"
#include "board/FlyBombAim.h"
#include "board/GameArea.h"
#include "board/GameUitil.h"
#include "leveldata/CapsConfig.h"

namespace {

// While one of these runs, a flying bomb starts at once.
bool HurriesBombs(TSpecialEffect effect) {
    switch (effect) {
        case TSpecialEffect::EEatAColorNDFlyBomb:
        case TSpecialEffect::EEatAColor:
        case TSpecialEffect::EEatAColorNDBomb:
        case TSpecialEffect::EEatAColorNDDir:
        case TSpecialEffect::EEatAColorNDXBomb:
        case TSpecialEffect::EEatAllByFlame:
        case TSpecialEffect::EAllDirBig:
            return true;
        default:
            return false;
    }
}

}  // namespace

FlyingBombs::FlyingBombs(GameArea& board) : BoardWorker(board), m_flyBombDuration(m_view.GetDuration("FlyBombMain")) {}

void FlyingBombs::StartFlyBomb(Position starPos, float dely, TSpecialBlock flySpecial) {
    if (m_board.IsGameType()) {
        // A running effect keeps its state; EFlyBomb is set only where there is none, and
        // HoldEffect below then covers the flight.
        if (HurriesBombs(m_host.GetCurSpecialEffect()))
            dely = 0;
        else if (m_host.GetCurSpecialEffect() == TSpecialEffect::ENone)
            m_host.SetSpecialEffectState(TSpecialEffect::EFlyBomb, 0);
    }
    if (flySpecial == TSpecialBlock::FlyBomb) {
        // Each call marks its target before the next one chooses, so the bombs spread over the
        // cells that are left. They carry Normal, which also ends the recursion.
        for (int i = 0; i < 3; ++i) StartFlyBomb(starPos, 0, TSpecialBlock::Normal);
        return;
    }

    const Position target = m_board.Aim->GetFlyBombTarget(starPos);
    if (!target.IsAvailable()) return;
    m_board.MarkHit(target, HitType::FlyBomb);

    // The start cell may be empty; the bomb then has no colour.
    const LogicBlock* start = m_board.GetBlock(starPos);
    const TBlockColor color = start == nullptr ? TBlockColor::None : start->m_color;
    if (m_board.IsGameType()) {
        m_view.PlayFlyBomb(starPos, target, color, flySpecial, dely);
        m_host.HoldEffect(m_flyBombDuration);
    }
    // With a delay of 0.5 seconds and a flight of 1, the hits and the collect come at 1.5.
    const float landing = dely + m_flyBombDuration;
    AddFlyBombCollect(landing, "FlyBomb", target);
    LandFlyBomb(target, landing, flySpecial, color);
}

void FlyingBombs::LandFlyBomb(Position target, float landing, TSpecialBlock carried, TBlockColor color) {
    const auto effect = [&](std::string_view name, std::string_view sound) {
        m_view.AddGridParticleEffect(name, sound, target, landing, color);
    };
    const auto sendRays = [&] {
        // The landing cell is eaten by itself and the lines from it by EatRays, both at the moment
        // of landing.
        m_board.EatBlock(target, {.delay = landing, .onlyChangeGridOnce = true, .eatSpecial = false});
        m_board.Blasts->EatRays(carried, color, target, landing, false);
    };
    switch (carried) {
        case TSpecialBlock::Normal:
            effect(CapsConfig::PlaneBomb, "BlockBomb");
            return FlyBombExplode(target, landing, false);
        case TSpecialBlock::EatLineDir0:
            effect(CapsConfig::LineDir0BombEffect, "LineBomb");
            return sendRays();
        case TSpecialBlock::EatLineDir1:
            effect(CapsConfig::LineDir1BombEffect, "LineBomb");
            return sendRays();
        case TSpecialBlock::XBomb:
            effect(CapsConfig::LineXBombEffect, "BombX");
            return sendRays();
        case TSpecialBlock::Bomb:
            effect(CapsConfig::BombEffect, "BlockBomb");
            return m_board.BombExplode(target, 2, 2, landing, false);
        // A carried flying bomb doesn't get here, as StartFlyBomb has split it into three.
        default:
            return;
    }
}

void FlyingBombs::FlyBombExplode(Position position, float delay, bool onlyChangeGridOnce) {
    if (!position.IsOnBoard()) return;
    m_board.MarkHit(position, HitType::FlyBomb);
    m_board.EatBlock(position,
                     {.effect = CapsConfig::EatEffect, .delay = delay, .onlyChangeGridOnce = onlyChangeGridOnce});
}

void FlyingBombs::AddFlyBombCollect(float dely, std::string_view effectName, Position pos) {
    const int slot = GameUitil::FindCollectSlot(m_level, TBlockColor::FlyBomb);
    if (slot < 0) return;
    // Without a flight to wait for, the collect is counted at once.
    if (!m_board.IsGameType()) return m_host.AddCollect(pos, slot, effectName);
    // The delayed call keeps only a view of effectName, so the text must outlive the delay. The
    // caller passes a literal, which does.
    m_host.AddDelayFunc(dely, [host = &m_host, pos, slot, effectName] { host->AddCollect(pos, slot, effectName); });
}
