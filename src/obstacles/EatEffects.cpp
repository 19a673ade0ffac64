// What the level counts, scores and shows when the eat of a piece begins, and when a special piece is made.
#include "board/GameUitil.h"
#include "core/GameEnviroment.h"
#include "leveldata/CapsConfig.h"
#include "play/GameLogic.h"

namespace {

constexpr int BombPoints = 1200;
constexpr int TargetPoints = 300;
constexpr int PlainPoints = 50;

std::string_view CreationSound(TSpecialBlock special) {
    switch (special) {
        case TSpecialBlock::EatLineDir0:
        case TSpecialBlock::EatLineDir1:
        case TSpecialBlock::XBomb:
            return "CreateBombLineX";
        case TSpecialBlock::Bomb:
        case TSpecialBlock::FlyBomb:
            return "CreateBomb";
        case TSpecialBlock::Rainbow:
            return "CreateRainbow";
        default:
            return {};
    }
}

}  // namespace

void GameLogic::PlayEatEffect(GameBlock& block, int x, int y) {
    const Position cell(x, y);
    Tell(&LevelListener::OnPieceEaten,
         block.special == TSpecialBlock::Normal ? block.m_color : GameUitil::GetBlockColor(block.special));
    if (m_gameFlow == TGameFlow::EGameState_Playing || m_curSpecialEffect != TSpecialEffect::ENone)
        CollectEaten(block, cell);

    if (block.EatDuration == 0) block.EatDuration = CapsConfig::Instance->EatTime;
    block.EnableAndPlayAnim(block.EatAnimationName);
    ShowEat(block, cell);

    if (GameUitil::IsBomb(block.special))
        AddProgress(BombPoints, cell);
    else if (block.special == TSpecialBlock::Normal)
        AddProgress(block.CollectIndex >= 0 ? TargetPoints : PlainPoints, cell);
}

void GameLogic::CollectEaten(GameBlock& block, Position cell) {
    const int slot = block.CollectIndex;
    if (slot < 0 || block.special == TSpecialBlock::RandomBox ||
        PlayingStageData.CollectCount[slot] >= CurStageData().CollectCount[slot])
        return;
    const TBlockColor target = PlayingStageData.CollectColors[slot];
    PieceName picture(block.SpriteName);
    if (block.special == TSpecialBlock::ColorBubble) {
        picture = "ColorBubble";
    } else if (target < TBlockColor::NotInUse) {
        picture = "Item";
        picture += ToNumber(target);
    } else if (block.special == TSpecialBlock::FlyBomb) {
        return;  // it is counted where it lands
    }
    m_view.LiftOff(block);
    AddCollect(cell, slot, picture);
}

void GameLogic::ShowEat(GameBlock& block, Position cell) {
    const std::string_view effect = block.EatEffectName;
    const auto names = [effect](std::string_view part) { return effect.find(part) != std::string_view::npos; };
    if (effect.empty()) return;
    m_view.AddGridParticleEffect(effect, block.EatAudio, cell);
    if (names(CapsConfig::BombEffect) && !names("XBombEffect")) {
        if (GameEnviroment::Instance().UseShaderEffects) {
            m_view.AddShockWavesEffect(cell);
            m_view.AddShakeCameraEffect(0.06f, 0.06f, 15, 0.4f);
        }
        m_blockArea.BombExplodeEffect(cell, 2, 2, true);
    } else if (names(CapsConfig::PlaneBomb)) {
        m_blockArea.BombExplodeEffect(cell, 1, 1, true);
    } else if (names("BubbleEatEffect")) {
        m_view.PlayAnimation({.name = "BubbleEat", .cell = cell});
    }
}

void GameLogic::PlayGenSpecialEffect(TSpecialBlock generated, Position pos, TBlockColor color) {
    m_view.PlayAnimation({.name = "GenSpecial",
                          .target = BoardAnimation::Target::PieceCopy,
                          .cell = pos,
                          .sound = CreationSound(generated)});
    m_view.AddGridParticleEffect(CapsConfig::AddSpecialEffect, "", pos, 0, color);
}
