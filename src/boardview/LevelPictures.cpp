#include "boardview/LevelPictures.h"

#include "board/GameArea.h"
#include "board/GameUitil.h"
#include "board/LogicBlock.h"
#include "engine/render/Atlas.h"
#include "engine/scene/Sprite.h"

namespace {

constexpr const char* Family = "GameElement";
// In the family's list. Bombs and what bursts come in every level.
constexpr const char* LastOfEveryLevel = "Halo6";

bool MayCome(const StageData& level, TSpecialBlock kind) {
    const auto isBornThere = [kind](const std::optional<std::vector<TSpecialBlock>>& births) {
        return births && std::ranges::find(*births, kind) != births->end();
    };
    return level.GetSpecialDrop(kind) != nullptr || std::ranges::any_of(level.ExtendBirths, isBornThere);
}

}  // namespace

void LevelPictures::Choose(GameArea& board, engine::Object cells) {
    m_pages.clear();
    const engine::Atlas& atlas = *engine::Atlas::Get(Family);
    for (const auto& sprite : atlas.Sprites()) {
        AddPageOf(atlas, sprite->Name);
        if (sprite->Name == LastOfEveryLevel) break;
    }
    for (const engine::Ref<engine::Sprite>& sprite : cells.GetAll<engine::Sprite>())
        if (sprite->IsRunning() && sprite->GetAtlas() != nullptr) AddPageOf(*sprite->GetAtlas(), sprite->SpriteName());
    for (const Position cell : BoardGeometry::UsedCells())
        if (const LogicBlock* piece = board.GetBlock(cell)) AddPageOf(atlas, GameUitil::GetSpriteName(*piece));
    for (int kind = 0; kind < ToNumber(TSpecialBlock::Max); ++kind) {
        LogicBlock piece;
        piece.special = static_cast<TSpecialBlock>(kind);
        if (!MayCome(*board.PlayingStageData, piece.special)) continue;
        for (int color = 1; color <= BoardGeometry::TotalColorCount; ++color) {
            piece.m_color = static_cast<TBlockColor>(color);
            AddPageOf(atlas, GameUitil::GetSpriteName(piece));
        }
    }
}

void LevelPictures::AddPageOf(const engine::Atlas& atlas, std::string_view sprite) {
    const engine::AtlasSprite* found = atlas.Find(sprite);
    if (found != nullptr && std::ranges::find(m_pages, found->Page) == m_pages.end()) m_pages.push_back(found->Page);
}

bool LevelPictures::AreThere() const {
    bool areThere = true;
    for (const engine::TexturePtr& page : m_pages) areThere &= page->ReadAhead();
    return areThere;
}
