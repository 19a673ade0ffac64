// Hits on the pieces that are obstacles themselves.
#include "board/GameArea.h"
#include "leveldata/CapsConfig.h"

// The virus is gone, and the piece under it comes back.
void GameArea::HitVirus(Position pos) {
    LogicBlock& block = *GetBlock(pos);
    if (block.saveSpecial == TSpecialBlock::Virus) {
        block.special = TSpecialBlock::Normal;
    } else {
        block.special = block.saveSpecial;
        block.m_color = block.saveColor;
        block.specialHitCount = block.saveSpecialHitCount;
    }
    block.SetCurState(BlockState::Normal);
    block.IndirectionEat = false;
    block.hitBy = HitType::None;
    m_needProcessDropDownEnd = true;
    block.RefreshBlockSprite();
    SetIdleStateEatPos(pos);
    if (!IsGameType()) return m_host.TriggerCollect(TBlockColor::Virus, "", pos);

    m_view.ShowBlockSprite(static_cast<GameBlock&>(block), false);
    m_view.PlayAnimation({.name = "VirusL1Eat",
                          .target = BoardAnimation::Target::Cell,
                          .cell = pos,
                          .picture = "Virus",
                          .sound = "EatHex"});
    m_view.PlayAnimation({.name = "VirusGo", .cell = pos, .delay = 0.2f});
    m_host.AddProgress(CapsConfig::EatWenXiang, pos);
}

// It stays, dazed, and splits at the next turn.
void GameArea::HitFissionVirus(Position pos) {
    LogicBlock* block = GetBlock(pos);
    if (block == nullptr) return;
    block->hitBy = HitType::None;
    m_needProcessDropDownEnd = true;
    m_view.PlayAnimation({.name = "VirusL2Dizzy", .cell = pos});
    block->SetCurState(BlockState::Normal);
    block->RefreshBlockSprite();
    m_needVirusFission = true;
    block->hittingCount = 0;
}

void GameArea::HitSuperVirus(Position pos) {
    LogicBlock* block = GetBlock(pos);
    if (m_host.IsStageFinish() || block == nullptr) return;
    block->SetEatEffect("", "", "");
    if (!IsGameType()) return;
    if (block->specialHitCount == 1) {
        m_view.PlayAnimation({.name = "VirusL3Dizzy", .cell = pos});
        static_cast<GameBlock*>(block)->Wink();
    } else if (block->specialHitCount == 0) {
        m_view.PlayAnimation(
            {.name = "VirusL3Eat", .target = BoardAnimation::Target::Cell, .cell = pos, .picture = "SuperVirus"});
        m_view.AddGridParticleEffect("VirusL3EatEffect", "", pos);
        if (GetSpecialCounter(TSpecialBlock::SuperVirus).currentCount() < 1) StopDropping = false;
        block->IndirectionEat = false;
    }
}

void GameArea::HitRandomItemBox(Position pos) {
    const LogicBlock* block = GetBlock(pos);
    if (block != nullptr && block->special == TSpecialBlock::RandomItemBox)
        m_genItems[pos.ToInt()] = static_cast<PurchasedItem>(PlayingStageData->RandItemID);
}

void GameArea::HitWenXiang(Position pos) {
    LogicBlock* block = GetBlock(pos);
    if (block == nullptr || IsCovered(pos)) return;
    if (IsGameType()) m_host.AddProgress(CapsConfig::EatWenXiang, pos);
    block->IndirectionEat = false;
}

// A bee leaves honey in its cell.
void GameArea::HitBee(int x, int y) {
    LogicBlock* block = m_blocks[x][y];
    if (block == nullptr) return;
    if (IsGameType()) m_host.AddProgress(CapsConfig::EatWenXiang, {x, y});
    if (!PlayingStageData->CheckFlag(x, y, GridFlag::Jelly | GridFlag::JellyDouble)) {
        PlayingStageData->AddFlag(x, y, GridFlag::Jelly);
        PlayingStageData->RefreshJellyCount();
        RefreshGridData(x, y);
        m_view.ProcessGridSprites(x, y, true);
        CountDown(TBlockColor::Bee);
    }
    block->IndirectionEat = false;
}

// A flame is never eaten by hits: each lets it rise one cell more when the board is at rest.
void GameArea::HitFlame(Position pos) {
    LogicBlock* block = GetBlock(pos);
    // One that burns at its torch is on its way out.
    if (block == nullptr || block->IsEating()) return;
    // One that falls is held where it lands.
    if (!block->IsDroping()) block->SetCurState(BlockState::Locked);
    if (IsCovered(pos)) return;
    block->flameRiseCount = PlayingStageData->CheckFlag(pos.x, pos.y, GridFlag::Torch) ? 1 : block->flameRiseCount + 1;
}
