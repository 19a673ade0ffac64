#include "boardview/SpecialBlockView.h"

#include "board/GameBlock.h"
#include "engine/scene/Label.h"
#include "engine/scene/Sprite.h"
#include "engine/scene/Templates.h"
#include "engine/scene/Tween.h"
#include "leveldata/SpecialBlock.h"

namespace {

constexpr const char* Templates[] = {"GameElements/ScrollPaper", "GameElements/Grassland", "GameElements/Explosive",
                                     "GameElements/PaintBucket"};  // by SpecialType

constexpr float CellSize = BoardStage::CellSize;

// The paper hangs from its upper bar; the lower bar goes up as it is rolled in.
void RefreshScroll(engine::Object object, const SpecialBlock& block) {
    constexpr float BarInset = 4;
    const float length = CellSize * static_cast<float>(block.points.size());
    object.Get<engine::Sprite>("Paper")->SetWidth(length);
    const engine::Object bar = object.Find("LowerBar");
    bar.SetLocalX(length - CellSize / 2 - BarInset);
    bar.Get<engine::TweenScale>()->Restart();
}

}  // namespace

engine::Object SpecialBlockView::ObjectOf(const SpecialBlock& block) const {
    for (const Shown& shown : m_shown)
        if (shown.block == &block) return shown.object;
    return {};
}

void SpecialBlockView::Show(const SpecialBlock& block) {
    const char* name = Templates[ToNumber(block.GetSpecialType())];
    const engine::Object object = engine::Templates::Instantiate(name, m_stage.GridPanel);
    if (!object) return;
    object.SetLocalPosition(BoardStage::PlaceOf(block.position));
    m_shown.push_back({&block, object});
    Refresh(block);
}

void SpecialBlockView::Refresh(const SpecialBlock& block) {
    const engine::Object object = ObjectOf(block);
    if (!object) return;
    const engine::Ref<engine::Sprite> icon = object.Get<engine::Sprite>("Icon");
    switch (block.GetSpecialType()) {
        case SpecialType::ScrollPaper:
            return RefreshScroll(object, block);
        case SpecialType::Explosive: {
            PieceName name("Newbomb_0");
            icon->SetSprite(name += ToNumber(block.color));
            object.Get<engine::Label>("HP")->SetText(block.hp);
            break;
        }
        case SpecialType::PaintBucket: {
            PieceName name("PaintBucket_0");
            icon->SetSprite(name += ToNumber(block.color));
            break;
        }
        default:
            break;
    }
    if (const auto pop = icon->Owner().Get<engine::TweenScale>()) pop->Restart();
}

void SpecialBlockView::Remove(const SpecialBlock& block) {
    for (size_t i = 0; i < m_shown.size(); ++i) {
        if (m_shown[i].block != &block) continue;
        m_shown[i].object.Destroy();
        m_shown.erase(m_shown.begin() + static_cast<std::ptrdiff_t>(i));
        return;
    }
}

void SpecialBlockView::Clear() {
    for (const Shown& shown : m_shown) shown.object.Destroy();
    m_shown.clear();
}
