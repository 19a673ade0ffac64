// A piece that a virus has taken: the virus keeps inside what the piece was before.
#pragma once

#include "board/LogicBlock.h"
#include "board/SpecialCounter.h"

namespace VirusPiece {

inline void Become(LogicBlock& block, TSpecialBlock virus) {
    block.IndirectionEat = true;
    block.m_color = TBlockColor::None;
    block.special = virus;
    block.specialHitCount = SepcialDropConfig::Of(virus).hitCount;
}

// Saves the piece inside the virus.
inline void Cover(LogicBlock& block, TSpecialBlock virus) {
    block.saveSpecial = block.special;
    block.saveColor = block.m_color;
    block.saveSpecialHitCount = block.specialHitCount;
    Become(block, virus);
}

inline void GiveBack(LogicBlock& block) {
    block.SetCurState(BlockState::Normal);
    block.IndirectionEat = false;
    block.special = block.saveSpecial;
    block.m_color = block.saveColor;
    block.specialHitCount = block.saveSpecialHitCount;
}

}  // namespace VirusPiece
