// What a cleared layer of jelly is worth. In levels with bees or syrup the jelly is honey or syrup.
#include "leveldata/CapsConfig.h"
#include "play/GameLogic.h"

namespace {

// The picture of a cleared jelly, and what the achievements count it as.
struct JellyIcon {
    std::string_view picture;
    TBlockColor kind;
};

}  // namespace

// The cell's flags have changed already.
void GameLogic::HitJelly(Position pos) {
    ++m_eatIceCount;
    const bool isHoney = PlayingStageData.MinBeeCount > 0;
    const bool isSyrup = FindColorCollectIndex(TBlockColor::Syrup) >= 0;
    if (isHoney || isSyrup)
        m_view.AddGridParticleEffect("MilkEatEffect", "EatHex", pos);
    else
        m_view.AddGridParticleEffect("JellyEffect", "Jelly", pos);
    AddProgress(CapsConfig::EatJelly, pos);

    int slot = -1;
    for (const TBlockColor kind : {TBlockColor::Jelly, TBlockColor::Syrup, TBlockColor::Bee})
        if (slot < 0) slot = FindColorCollectIndex(kind);
    if (slot >= 0) {
        const JellyIcon icon = isHoney   ? JellyIcon{"milkBlock_Icon", TBlockColor::Bee}
                               : isSyrup ? JellyIcon{"Syrup1", TBlockColor::Syrup}
                               : FindColorCollectIndex(TBlockColor::Bee) >= 0
                                   ? JellyIcon{"milkBlock_Icon", TBlockColor::Syrup}
                                   : JellyIcon{"IceBlock_Icon", TBlockColor::Jelly};
        AddCollect(pos, slot, icon.picture);
        AddEatBlock(icon.kind, 1);
    }
    m_view.ProcessGridSprites(pos.x, pos.y, true);
}
