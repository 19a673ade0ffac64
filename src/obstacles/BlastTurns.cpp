/*
 * Plays two blasts that start from m_curSpecialEffectPos. The flame eats the used cells with a
 * delay for each and answers with the longest, so the caller knows how long to wait. The cross
 * goes in two calls, columns and then rows, each of which sweeps its lines and shakes the camera
 * where shader effects are on.
 */
#include "obstacles/BlastTurns.h"

#include "board/FlameRise.h"
#include "core/GlobalVars.h"
#include "leveldata/CapsConfig.h"
#include "play/GameLogic.h"

namespace {

constexpr float ShakeDelay = 0.15f;

}  // namespace

float BlastTurns::EffectStateFlame() {
    const Position origin = m_host.m_curSpecialEffectPos;
    const float start = m_blockArea.flameFlight;
    m_view.AddGridParticleEffect("EatColorImpactEffect", "Fire", origin, start);
    if (GlobalVars::UseShaderEffects) m_view.AddForcusEffect(origin, 0.4f, 0.4f, 0.15f, start);
    float time = 0;
    for (const Position cell : UsedCells()) {
        const LogicBlock* block = m_blockArea.GetBlock(cell);
        // Nuts and the cells in arriveFlames are spared; a cell without a piece isn't skipped.
        if ((block != nullptr && block->special == TSpecialBlock::Nut) || m_blockArea.arriveFlames.Contains(cell))
            continue;
        const float delay = start + CapsConfig::Flame_EffectFlyDuration + FlameRise::FlameDelay(origin, cell);
        m_blockArea.EatBlock(cell,
                             {.effect = CapsConfig::RainbowEatEffect, .delay = delay, .onlyChangeGridOnce = true});
        time = std::max(time, delay);
    }
    return time;
}

void BlastTurns::EffectStateDirBig(LineSweep lines) {
    constexpr float Strong = 0.3f;
    constexpr float Weak = 0.03f;
    const Position origin = m_host.m_curSpecialEffectPos;
    const LogicBlock* block = m_blockArea.GetBlock(origin);
    const TBlockColor color = block != nullptr ? block->m_color : TBlockColor::None;
    m_blockArea.EatALLDirLine(color, origin, true, CapsConfig::Line_Bomb_EffectStartDelay,
                              CapsConfig::Line_Bomb_EffectInterval, lines);
    if (!GlobalVars::UseShaderEffects) return;
    const bool isRows = lines == LineSweep::Rows;
    // Rows shake with 0.3 and 0.03, columns with the same two swapped.
    m_view.AddShakeCameraEffect(isRows ? Strong : Weak, isRows ? Weak : Strong, 15, 0.5f, ShakeDelay);
}
