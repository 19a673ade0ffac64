#include "boardview/SpecialBlockView.h"

#include "board/BoardGeometry.h"
#include "board/GameBlock.h"
#include "engine/scene/Motion.h"
#include "engine/scene/ProgressBar.h"
#include "engine/scene/Sprite.h"
#include "engine/scene/Templates.h"
#include "engine/scene/Tween.h"
#include "leveldata/SpecialBlock.h"
#include "ui/NumberDrawer.h"

namespace {

constexpr const char* Templates[] = {"GameElements/ScrollPaper", "GameElements/Grassland", "GameElements/Explosive",
                                     "GameElements/PaintBucket"};  // by SpecialType

constexpr float FadeTime = 0.5f, PaperRollTime = 0.5f;

float LengthOf(const SpecialBlock& scroll) {
    return static_cast<float>(scroll.points.size()) / BoardRows;
}

// The paper hangs from its upper bar; the lower bar goes along with its end.
void RollScroll(engine::Object object, const SpecialBlock& block) {
    const engine::Ref<engine::TweenBar> roll = object.GetBelow<engine::TweenBar>();
    roll->From = object.GetBelow<engine::ProgressBar>()->Value();
    roll->To = LengthOf(block);
    roll->Duration = PaperRollTime;
    roll->Restart();
}

void CountExplosive(engine::Object object, int left) {
    constexpr float RollTime = 0.2f, NarrowDigits = 0.8f;
    const engine::Ref<NumberDrawer> number = object.Get<NumberDrawer>("HP");
    if (number->GetNumber() < 0)
        number->SetNumberRapid(left);
    else
        number->SetNumber(left, RollTime);
    number->Owner().SetLocalScaleX(left < 10 ? 1 : NarrowDigits);
}

}  // namespace

engine::Object SpecialBlockView::ObjectOf(const SpecialBlock& block) const {
    for (const Shown& shown : m_shown)
        if (shown.block == &block) return shown.object;
    return {};
}

engine::Object SpecialBlockView::StandingOn(Position cell) const {
    const auto stands = [cell](const Shown& shown) {
        const SpecialType type = shown.block->GetSpecialType();
        return shown.block->position == cell && (type == SpecialType::Explosive || type == SpecialType::PaintBucket);
    };
    const auto shown = std::ranges::find_if(m_shown, stands);
    return shown == m_shown.end() ? engine::Object() : shown->object;
}

void SpecialBlockView::AddPartsOf(Position cell, std::vector<engine::Object>& parts) const {
    for (const Shown& shown : m_shown)
        if (shown.block->position == cell) parts.push_back(shown.object);
}

void SpecialBlockView::Show(const SpecialBlock& block) {
    const char* name = Templates[ToNumber(block.GetSpecialType())];
    const engine::Object object = engine::Templates::Instantiate(name, m_stage.GridPanel);
    if (!object) return;
    object.SetLocalPosition(BoardStage::PlaceOf(block.position));
    m_shown.push_back({&block, object});
    if (block.GetSpecialType() == SpecialType::ScrollPaper)
        object.GetBelow<engine::ProgressBar>()->SetValue(LengthOf(block));
    else
        Refresh(block);
}

void SpecialBlockView::Refresh(const SpecialBlock& block) {
    const engine::Object object = ObjectOf(block);
    if (!object) return;
    const engine::Ref<engine::Sprite> icon = object.Get<engine::Sprite>("Icon");
    switch (block.GetSpecialType()) {
        case SpecialType::ScrollPaper:
            return RollScroll(object, block);
        case SpecialType::Explosive: {
            PieceName name("Newbomb_0");
            icon->SetSprite(name += ToNumber(block.color));
            CountExplosive(object, block.hp);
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

void SpecialBlockView::ShowWhole() const {
    for (const Shown& shown : m_shown)
        if (const engine::Ref<engine::TweenScale> pop = shown.object.GetBelow<engine::TweenScale>()) {
            pop->SetFactor(1);
            pop->Stop();
        }
}

void SpecialBlockView::PlayHit(const SpecialBlock& block) const {
    const engine::Object object = ObjectOf(block);
    if (!object) return;
    if (const auto swing = object.GetBelow<engine::TweenRotation>()) swing->Restart();
}

void SpecialBlockView::Remove(const SpecialBlock& block) {
    const auto shown = std::ranges::find(m_shown, &block, &Shown::block);
    if (shown == m_shown.end()) return;
    const engine::Object object = shown->object;
    m_shown.erase(shown);
    // Papers and buckets fade away, papers once one has seen them roll up; what explodes is gone at once.
    const engine::Ref<engine::Widget> whole = object.Get<engine::Widget>();
    if (!whole) return object.Destroy();
    engine::Motion::Value([whole] { return whole->Alpha(); }, [whole](float alpha) { whole->SetAlpha(alpha); }, 0,
                          FadeTime)
        .SetDelay(block.GetSpecialType() == SpecialType::ScrollPaper ? PaperRollTime / 2 : 0)
        .OwnedBy(object)
        .OnComplete([object] { object.Destroy(); })
        .Play();
}

void SpecialBlockView::Clear() {
    for (const Shown& shown : m_shown) shown.object.Destroy();
    m_shown.clear();
}
