// One booster on the bar of a level: its button, its count, and what marks it as lent, won or running out.
#pragma once

#include "core/PurchasedItem.h"
#include "engine/scene/Label.h"
#include "engine/scene/ParticleSystem.h"
#include "engine/scene/Sprite.h"
#include "engine/scene/Tween.h"

class BoosterSlot {
public:
    BoosterSlot() = default;
    BoosterSlot(PurchasedItem item, engine::Object button);

    // Shows what the player has of it; the button hides while the booster is locked. Answers whether it is seen.
    bool Refresh(bool isPointedAt) const;
    // Sparks run round the button.
    void Highlight(bool on) const;
    bool IsHighlighted() const;

    PurchasedItem Item = PurchasedItem::None;
    engine::Object Button;
    engine::Ref<engine::TweenPosition> Way;  // out of the bar, and back
    engine::Vector3 Place;                   // on the bar

private:
    engine::Ref<engine::ParticleSystem> m_frame;
    engine::Ref<engine::Sprite> m_typeIcon, m_countBoard;
    engine::Ref<engine::Label> m_count;
};
