#include "engine/scene/Anchor.h"

#include "engine/render/Screen.h"
#include "engine/scene/Scene.h"

namespace engine {

Ref<Camera> Anchor::GetCamera() const {
    if (m_camera) return m_camera;
    for (Object above = Owner(); above; above = above.Parent())
        if (const Ref<ScreenRoot> root = above.Get<ScreenRoot>()) return root->ViewCamera;
    return {};
}

void Anchor::Place() {
    const Ref<Camera> camera = GetCamera();
    const Vector2 middle = camera ? Vector2(camera->Owner().Position()) : Vector2();
    const Vector2 side = PivotPoint(Side);
    const Object owner = Owner();
    owner.SetPosition({middle.x + (side.x - 0.5f) * Screen::Width() + Offset.x,
                       middle.y + (side.y - 0.5f) * Screen::Height() + Offset.y, owner.Position().z});
}

void Anchor::Describe(Fields& fields) {
    fields.Add("side", &Anchor::Side, PivotNames).Add("offset", &Anchor::Offset).Add("camera", &Anchor::m_camera);
}

}  // namespace engine
