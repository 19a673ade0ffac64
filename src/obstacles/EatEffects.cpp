#include "obstacles/EatEffects.h"

#include "board/GameUitil.h"
#include "core/GlobalVars.h"
#include "leveldata/CapsConfig.h"
#include "play/GameLogic.h"
#include "play/LevelScore.h"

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

// The picture of a cleared jelly, and what the achievements count it as.
struct JellyIcon {
    std::string_view picture;
    TBlockColor kind;
};

}  // namespace

void EatEffects::PlayEatEffect(GameBlock& block, Position cell) {
    m_logic.Tell(&LevelListener::OnPieceEaten,
                 block.special == TSpecialBlock::Normal ? block.m_color : GameUitil::GetBlockColor(block.special));
    if (m_logic.GetGameFlow() == TGameFlow::EGameState_Playing || m_host.GetCurSpecialEffect() != TSpecialEffect::ENone)
        CollectEaten(block, cell);

    if (block.EatDuration == 0) block.EatDuration = CapsConfig::Instance->EatTime;
    block.EnableAndPlayAnim(block.EatAnimationName);
    ShowEat(block, cell);

    if (GameUitil::IsBomb(block.special))
        m_host.AddProgress(BombPoints, cell);
    else if (block.special == TSpecialBlock::Normal)
        m_logic.Score->AddPoints(block.m_color, block.CollectIndex >= 0 ? TargetPoints : PlainPoints, cell);
}

void EatEffects::CollectEaten(GameBlock& block, Position cell) {
    const int slot = block.CollectIndex;
    if (slot < 0 || block.special == TSpecialBlock::RandomBox ||
        PlayingStageData.CollectCount[slot] >= m_logic.LoadedLevel()->CollectCount[slot])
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
    m_host.AddCollect(cell, slot, picture);
}

void EatEffects::ShowEat(GameBlock& block, Position cell) {
    const std::string_view effect = block.EatEffectName;
    const auto names = [effect](std::string_view part) { return effect.find(part) != std::string_view::npos; };
    if (effect.empty()) return;
    m_view.AddGridParticleEffect(effect, block.EatAudio, cell);
    if (names(CapsConfig::BombEffect) && !names("XBombEffect")) {
        if (GlobalVars::UseShaderEffects) {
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

// The cell's flags have changed already.
void EatEffects::HitJelly(Position pos) {
    ++m_host.m_eatIceCount;
    const bool isHoney = PlayingStageData.MinBeeCount > 0;
    const bool isSyrup = m_logic.FindColorCollectIndex(TBlockColor::Syrup) >= 0;
    if (isHoney || isSyrup)
        m_view.AddGridParticleEffect("MilkEatEffect", "EatHex", pos);
    else
        m_view.AddGridParticleEffect("JellyEffect", "Jelly", pos);
    m_host.AddProgress(CapsConfig::EatJelly, pos);

    int slot = -1;
    for (const TBlockColor kind : {TBlockColor::Jelly, TBlockColor::Syrup, TBlockColor::Bee})
        if (slot < 0) slot = m_logic.FindColorCollectIndex(kind);
    if (slot >= 0) {
        const JellyIcon icon = isHoney   ? JellyIcon{"milkBlock_Icon", TBlockColor::Bee}
                               : isSyrup ? JellyIcon{"Syrup1", TBlockColor::Syrup}
                               : m_logic.FindColorCollectIndex(TBlockColor::Bee) >= 0
                                   ? JellyIcon{"milkBlock_Icon", TBlockColor::Syrup}
                                   : JellyIcon{"IceBlock_Icon", TBlockColor::Jelly};
        m_host.AddCollect(pos, slot, icon.picture);
        m_logic.Tell(&LevelListener::OnCleared, icon.kind, 1);
    }
    m_view.ProcessGridSprites(pos.x, pos.y, true);
}

void EatEffects::HitHiddenBlock(Position pos) {
    if (PlayingStageData.HiddenBlocks == nullptr) return;
    std::vector<HiddenBlock>& blocks = PlayingStageData.HiddenBlocks->hiddenBlocks;
    const auto block =
        std::find_if(blocks.begin(), blocks.end(), [pos](const HiddenBlock& b) { return b.InSize(pos.x, pos.y); });
    if (block == blocks.end() || --block->coverCount > 0) return;
    m_host.TriggerCollect(TBlockColor::HiddenBlock, "HiddenBlockCollect", block->blockPosition);
    m_view.TakeHiddenBlock(*block, m_logic.FindColorCollectIndex(TBlockColor::HiddenBlock));
    blocks.erase(block);
}

void EatEffects::PlayGenSpecialEffect(TSpecialBlock generated, Position pos, TBlockColor color) {
    m_view.PlayAnimation({.name = "GenSpecial",
                          .target = BoardAnimation::Target::PieceCopy,
                          .cell = pos,
                          .sound = CreationSound(generated)});
    m_view.AddGridParticleEffect(CapsConfig::AddSpecialEffect, "", pos, 0, color);
}
