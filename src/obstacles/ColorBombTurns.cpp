#include "obstacles/ColorBombTurns.h"

#include "board/GameUitil.h"
#include "core/GlobalVars.h"
#include "leveldata/CapsConfig.h"
#include "play/GameLogic.h"

namespace {

// Seconds.
constexpr float BeamTail = 0.8f;  // the beam lets go of the piece so long before its own end
constexpr float DistanceDelay = 0.06f;
constexpr float FocusDelay = 0.95f;
constexpr float ColorBeamSpeed = 2;
constexpr float SlowOpening = 0.65f;  // speed

// Obstacles whose picture a beam takes away where no piece stands. The others are more than a picture.
constexpr GridFlag ObstacleLayer = AnyObstacle & ~(GridFlag::Flower | GridFlag::JetBottle | GridFlag::BigBlock);

struct CameraShake {
    TSpecialEffect effect;
    float strength;
    float speed;
    float time;
};
constexpr CameraShake Shakes[] = {{TSpecialEffect::EEatAColorNDXBomb, 0.15f, 15, 0.8f},
                                  {TSpecialEffect::EEatAColorNDBomb, 0.2f, 20, 1.0f},
                                  {TSpecialEffect::EEatAColorNDDir, 0.1f, 15, 0.5f}};

}  // namespace

float ColorBombTurns::EffectStateRainbow() {
    const Position origin = m_host.m_curSpecialEffectPos;
    const bool takesAll = m_host.m_colorToBomb == TBlockColor::None;
    m_blockArea.EatBlock(origin, {.effect = CapsConfig::EatEffect, .eatSpecial = false});
    // Two of them stay open until the beams have done their work.
    if (takesAll)
        m_view.PlayRainbowEffect(origin, "AllColors", SlowOpening, 0);
    else
        m_view.PlayRainbowEffect(origin, "Bomb", 0, 0);
    if (GlobalVars::UseShaderEffects) {
        const float fade = takesAll ? 0.4f : 0.3f;
        m_view.AddForcusEffect(origin, fade, fade, takesAll ? 0.15f : 0.12f, FocusDelay);
    }

    const float openTime = m_view.GetDuration("RainbowNewEffect");
    float time = 0;
    for (const Position cell : UsedCells())
        if (PlayingStageData.GridData[cell.x][cell.y] != 0) time = std::max(time, WipeCell(cell, origin, openTime));
    if (SpecialBlockData* blocks = m_blockArea.SpecialBlocks()) blocks->GenerateGrass();
    return time;
}

// The farther the cell, the later its turn. Every cell flashes, whether it is hit or not. Answers when the beam has
// done its work, where one goes there.
float ColorBombTurns::WipeCell(Position cell, Position origin, float openTime) {
    const TBlockColor color = m_host.m_colorToBomb;
    const int distance = Distance(cell, origin);
    const float delay = openTime - BeamTail + DistanceDelay * distance;
    m_view.AddRainbowGridFlash(cell, color, delay);

    const bool everything = color == TBlockColor::None;
    GameBlock* block = m_blockArea.GetGameBlock(cell);
    GridData& grid = m_blockArea.Grid(cell);
    if (everything) {
        if (block != nullptr && block->special == TSpecialBlock::Nut) return 0;
        grid.hasProcessThingsAround = true;
    } else {
        const bool within = block != nullptr && block->m_color == color && block->special != TSpecialBlock::Rainbow &&
                            (block->IsDropDownAble() || PlayingStageData.CheckFlag(cell.x, cell.y, GridFlag::Cage));
        if (!within) return 0;
    }
    if (block != nullptr) block->hitBy = HitType::Rainbow;
    grid.hitBy = HitType::Rainbow;

    // A flying bomb shows no picture to take away, nor does an empty cell without an obstacle.
    const bool flyBomb = block != nullptr && block->special == TSpecialBlock::FlyBomb;
    const bool hasPicture = block != nullptr ? !flyBomb : PlayingStageData.CheckFlag(cell.x, cell.y, ObstacleLayer);
    if (!hasPicture) {
        m_blockArea.EatBlock(
            cell, {.effect = flyBomb ? "" : CapsConfig::RainbowEatEffect, .delay = delay, .onlyChangeGridOnce = true});
        return 0;
    }
    const float speed = everything ? 0 : ColorBeamSpeed;
    const float beamTime = m_view.GetDuration("RainbowNewEffect_Target") / (speed > 0 ? speed : 1);
    const float grip = std::max(beamTime - BeamTail, 0.0f);
    m_blockArea.EatBlock(cell,
                         {.effect = CapsConfig::RainbowEatEffect, .delay = delay + grip, .onlyChangeGridOnce = true});
    m_view.PlayRainbowTarget(cell, block != nullptr ? block->m_color : TBlockColor::None, speed, delay);
    return delay + grip;
}

TSpecialBlock ColorBombTurns::SpecialOfEffect() const {
    switch (m_host.GetCurSpecialEffect()) {
        case TSpecialEffect::EEatAColorNDXBomb:
            return TSpecialBlock::XBomb;
        case TSpecialEffect::EEatAColorNDBomb:
            return TSpecialBlock::Bomb;
        case TSpecialEffect::EEatAColorNDDir:
            return TSpecialBlock::EatLineDir0;
        case TSpecialEffect::EEatAColorNDFlyBomb:
            return TSpecialBlock::FlyBomb;
        default:
            return TSpecialBlock::Normal;
    }
}

float ColorBombTurns::EffectStateRainbowWithSpecial() {
    const TSpecialBlock made = SpecialOfEffect();
    PositionList changed;
    for (const Position cell : UsedCells()) {
        LogicBlock* block = m_blockArea.GetBlock(cell);
        if (block == nullptr || block->m_color != m_host.m_colorToBomb || block->IsEating() ||
            GameUitil::IsBomb(block->special) || block->special == TSpecialBlock::RandomBox ||
            (block->special != TSpecialBlock::Normal && block->m_color == TBlockColor::None))
            continue;
        if (PlayingStageData.CheckFlag(cell.x, cell.y, GridFlag::Cage)) BreakCage(cell);
        if (m_blockArea.IsCovered(cell)) continue;
        if (block->CurState() == BlockState::Locked) block->SetCurState(BlockState::Normal);

        const bool wasKey = block->special == TSpecialBlock::Key;
        const bool isRow = made == TSpecialBlock::EatLineDir0 && m_blockArea.m_gameSeed.Next() % 2 != 0;
        m_blockArea.TurnInto(*block, isRow ? TSpecialBlock::EatLineDir1 : made);
        if (wasKey) m_blockArea.HitTreasureBox();
        changed.Add(cell);
    }
    return ShowSpecialsMade(changed);
}

// The new specials appear one after another. The colour bomb stays open meanwhile, and a beam goes from it to each of
// them.
float ColorBombTurns::ShowSpecialsMade(const PositionList& cells) {
    constexpr float Interval = CapsConfig::Rainbow_Bomb_EffectAddItemInterval;
    constexpr float StaysOpen = 0.2f;
    const float openTime = Interval * static_cast<float>(cells.Count()) + StaysOpen;
    m_view.PlayRainbowEffect(m_host.m_curSpecialEffectPos, "", m_view.GetDuration("RainbowNewEffect") / openTime, 0);
    float delay = 0;
    for (int i = 0; i < cells.Count(); ++i) {
        const Position cell = cells[i];
        delay = Interval * static_cast<float>(i);
        m_view.PlayRainbowTarget(cell, m_host.m_colorToBomb, ColorBeamSpeed, delay);
        m_view.AddGridParticleEffect(CapsConfig::AddSpecialEffect, "CreateRainbow", cell, delay, m_host.m_colorToBomb);
        const auto show = [this, cell] {
            if (LogicBlock* shown = m_blockArea.GetBlock(cell)) shown->RefreshBlockSprite();
        };
        if (delay == 0)
            show();
        else
            m_logic.WhenEnded(delay, show);
    }
    return delay;
}

void ColorBombTurns::BreakCage(Position cell) {
    PlayingStageData.ClearFlag(cell.x, cell.y, GridFlag::Cage);
    m_host.AddProgress(CapsConfig::EatCagePoint, cell);
    m_view.AddGridParticleEffect("CageEffect", "Stone", cell);
    m_view.ProcessGridSprites(cell.x, cell.y, true);
    m_blockArea.SetIdleStateEatPos(cell);
}

void ColorBombTurns::EatRainbowSpecial() {
    const TSpecialBlock made = SpecialOfEffect();
    for (const Position cell : UsedCells()) {
        LogicBlock* block = m_blockArea.GetBlock(cell);
        if (block == nullptr) continue;
        block->hitBy = HitType::Rainbow;
        m_blockArea.Grid(cell).hitBy = HitType::Rainbow;
        const bool isMade = block->special == made ||
                            (made == TSpecialBlock::EatLineDir0 && block->special == TSpecialBlock::EatLineDir1);
        if (isMade && block->m_color == m_host.m_colorToBomb)
            m_blockArea.EatBlock(cell, {.effect = CapsConfig::BombEatEffect, .onlyChangeGridOnce = true});
    }
    for (const Position cell : UsedCells()) m_blockArea.OnDropEndResetLogicFlag(cell.x, cell.y);
    if (SpecialBlockData* blocks = m_blockArea.SpecialBlocks()) blocks->ResetSpecialHitFlag();
    if (!GlobalVars::UseShaderEffects) return;
    for (const CameraShake& shake : Shakes)
        if (shake.effect == m_host.GetCurSpecialEffect())
            m_view.AddShakeCameraEffect(shake.strength, shake.strength, shake.speed, shake.time);
}
