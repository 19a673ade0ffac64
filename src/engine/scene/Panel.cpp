/*
 * Works out a panel's clip and tests world points against it and, panel by panel, against the
 * clips further up the tree.
 */
#include "engine/scene/Panel.h"

#include "engine/scene/DrawOrder.h"
#include "engine/scene/Node.h"

namespace engine {

void Panel::SetAlpha(float alpha) {
    if (m_alpha == alpha) return;
    m_alpha = alpha;
    // A panel that isn't on an object yet has no node to tell.
    if (OwnerNode() != nullptr) OwnerNode()->TouchAlpha();
}

Rect Panel::ClipRect() const {
    // With the centre at (0, 0), an offset of (10, 0) and the size 200 by 200, the corner is (-90,
    // -100).
    const Vector2 corner = ClipCenter + ClipOffset - ClipSize / 2;
    return {corner.x, corner.y, ClipSize.x, ClipSize.y};
}

bool Panel::Shows(const Vector3& world) const {
    if (Clips && !ClipRect().Contains(Vector2(Owner().ToLocal(world)))) return false;
    const Panel* above = DrawOrder::PanelOf(OwnerNode()->parent);
    return above == nullptr || above->Shows(world);
}

void Panel::Describe(Fields& fields) {
    fields.Add("depth", &Panel::m_depth)
        .Add("alpha", &Panel::m_alpha)
        .Add("clips", &Panel::Clips)
        .Add("clipCenter", &Panel::ClipCenter)
        .Add("clipOffset", &Panel::ClipOffset)
        .Add("clipSize", &Panel::ClipSize)
        .Add("clipSoftness", &Panel::ClipSoftness);
}

}  // namespace engine
