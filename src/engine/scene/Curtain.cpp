#include "engine/scene/Curtain.h"

#include "engine/base/Time.h"
#include "engine/render/Fonts.h"
#include "engine/render/Renderer.h"
#include "engine/scene/Drawable.h"
#include "engine/scene/Node.h"

namespace engine {

namespace {

void WriteAll(const Node& node, DrawList& list) {
    for (const ComponentPtr& component : node.components)
        if (component->Type().toDrawable != nullptr && component->IsRunning())
            component->Type().toDrawable(component.get())->Draw(list, 1);
    for (const Node* child : node.children) WriteAll(*child, list);
}

// Has the missing ones read, and missing letters drawn.
bool HasItsPictures(const Node& node) {
    static DrawList list;  // nobody draws it
    list.Clear();
    bool hasAll = Fonts::DrawAhead([&] { WriteAll(node, list); });
    for (const Texture* texture : list.Textures()) hasAll &= texture->ReadAhead();
    return hasAll;
}

void KeepAllAtHand(const Node& node) {
    for (const ComponentPtr& component : node.components) component->KeepTexturesAtHand();
    for (const Node* child : node.children) KeepAllAtHand(*child);
}

}  // namespace

void Curtain::Lower() {
    const Renderer* renderer = Renderer::Current();
    if (renderer == nullptr) return;
    const bool hasAll = HasItsPictures(*OwnerNode());
    SetDown(!hasAll && !renderer->IsCovered());
}

void Curtain::OnUpdate() {
    // Behind a cover, pictures go that aren't seen yet, though they are when it leaves.
    const Renderer* renderer = Renderer::Current();
    const bool isCovered = renderer != nullptr && renderer->IsCovered();
    if ((m_isDown || isCovered) && HasItsPictures(*OwnerNode())) SetDown(false);
    if (!m_isDown) KeepAtHand();
}

void Curtain::KeepAtHand() {
    if (Time::FrameCount() - m_frameKept < Texture::AtHandInterval) return;
    m_frameKept = Time::FrameCount();
    KeepAllAtHand(*OwnerNode());
}

void Curtain::SetDown(bool down) {
    if (m_isDown == down) return;
    m_isDown = down;
    OwnerNode()->TouchAlpha();
}

}  // namespace engine
