// The flame that burns the board, the big cross of a line bomb with a bomb, and the blast that explosions show around
// their cell.
#include "core/GameEnviroment.h"
#include "leveldata/CapsConfig.h"
#include "play/GameLogic.h"

namespace {

constexpr float ShakeDelay = 0.15f;

// How hard a blast pushes the pieces of its outer rings, from the outermost inwards.
constexpr float ImpactSpeeds[] = {25, 50, 100};

}  // namespace

void GameLogic::EffectStateFlame() {
    const Position origin = m_curSpecialEffectPos;
    m_effectStateDuration = 0;
    const float start = m_blockArea.flameFlight;
    m_view.AddGridParticleEffect("EatColorImpactEffect", "Fire", origin, start);
    if (GameEnviroment::Instance().UseShaderEffects) FocusOn(origin, m_colorToBomb != TBlockColor::None, start);
    for (const Position cell : UsedCells()) {
        const LogicBlock* block = m_blockArea.GetBlock(cell);
        if ((block != nullptr && block->special == TSpecialBlock::Nut) || m_blockArea.arriveFlames.Contains(cell))
            continue;
        const float delay = start + CapsConfig::Flame_EffectFlyDuration + GameArea::FlameDelay(origin, cell);
        m_blockArea.EatBlock(cell,
                             {.effect = CapsConfig::RainbowEatEffect, .delay = delay, .onlyChangeGridOnce = true});
        RaiseEffectDuration(delay);
    }
    m_effectStep = TSpecialEffectStep::WaittingToEnd;
}

// Three columns after a third of the time, three rows after the second.
void GameLogic::EffectStateDirBig(double timePast) {
    constexpr float Third = CapsConfig::EffectAllDirBigTime / 3;
    const Position origin = m_curSpecialEffectPos;
    const auto eatLines = [&](LineSweep lines, float xShake, float yShake) {
        const LogicBlock* block = m_blockArea.GetBlock(origin);
        const TBlockColor color = block != nullptr ? block->m_color : TBlockColor::None;
        m_blockArea.EatALLDirLine(color, origin, true, CapsConfig::Line_Bomb_EffectStartDelay,
                                  CapsConfig::Line_Bomb_EffectInterval, lines);
        if (GameEnviroment::Instance().UseShaderEffects)
            m_view.AddShakeCameraEffect(xShake, yShake, 15, 0.5f, ShakeDelay);
    };
    if (m_effectStep == TSpecialEffectStep::UnStart && timePast > Third) {
        eatLines(LineSweep::Columns, 0.03f, 0.3f);
        m_effectStep = TSpecialEffectStep::Step1;
    }
    if (m_effectStep == TSpecialEffectStep::Step1 && timePast > 2 * Third) {
        eatLines(LineSweep::Rows, 0.3f, 0.03f);
        m_effectStep = TSpecialEffectStep::WaittingToEnd;
    }
}

void GameLogic::BombExplodeEffect(Position position, int eatRange, int impactRange, bool needFlash) {
    const int reach = eatRange + impactRange;
    const GameBlock* centre = m_blockArea.GetGameBlock(position);
    const TBlockColor color = centre != nullptr ? centre->m_color : TBlockColor::None;
    for (const Position cell :
         CellRange({position.x - reach, position.y - reach}, {position.x + reach, position.y + reach})) {
        const int distance = Distance(cell, position);
        if (!cell.IsOnBoard() || distance > reach) continue;
        if (distance <= eatRange && needFlash) {
            m_view.AddGridFlash(cell, color, CapsConfig::BombEffectInterval * distance);
        } else if (GameBlock* block = m_blockArea.GetGameBlock(cell)) {
            const float speed = ImpactSpeeds[std::min(reach - distance, 2)];
            block->AddImpact((cell.x - position.x) * speed, (cell.y - position.y) * speed,
                             CapsConfig::BombEffectInterval * (distance - 1));
        }
    }
}
