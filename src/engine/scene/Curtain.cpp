/*
 * Lowers a curtain over newly active objects that still lack a picture, and lifts it once what
 * they draw is there. NoteNew gathers the objects, LowerOnNew goes through them before a frame is
 * drawn, and OnUpdate asks again while the curtain is down. The check draws the subtree into a
 * throw-away list, and so learns which textures and letters its running drawables use. Lifting
 * takes two updates: SetDown(false) leaves the alpha at 0, and the next OnUpdate brings it back.
 */
#include "engine/scene/Curtain.h"

#include "engine/base/Time.h"
#include "engine/render/Fonts.h"
#include "engine/render/Renderer.h"
#include "engine/scene/Drawable.h"
#include "engine/scene/Node.h"

namespace engine {

namespace {

// Draws with full alpha, as the real one is 0 while the curtain is down.
void WriteAll(const Node& node, DrawList& list) {
    for (const ComponentPtr& component : node.components)
        if (component->Type().toDrawable != nullptr && component->IsRunning())
            component->Type().toDrawable(component.get())->Draw(list, 1);
    for (const Node* child : node.children) WriteAll(*child, list);
}

// Has the missing ones read.
bool HasItsPictures(const Node& node) {
    static DrawList list;  // nobody draws it
    list.Clear();
    WriteAll(node, list);
    bool hasAll = true;
    // `&=` calls ReadAhead even after a missing texture, so that the others don't have to wait for
    // their turn.
    for (const Texture* texture : list.Textures()) hasAll &= texture->ReadAhead();
    return hasAll;
}

// Has missing letters drawn, too.
bool HasAll(const Node& node) {
    bool hasPictures = false;
    const bool hasLetters = Fonts::DrawAhead([&] { hasPictures = HasItsPictures(node); });
    return hasPictures && hasLetters;
}

void KeepAllAtHand(const Node& node) {
    for (const ComponentPtr& component : node.components) component->KeepTexturesAtHand();
    for (const Node* child : node.children) KeepAllAtHand(*child);
}

std::vector<Object> s_new;  // since the last frame

}  // namespace

void Curtain::NoteNew(Object object) {
    if (Texture::ReadsAhead()) s_new.push_back(object);
}

void Curtain::LowerOnNew() {
    for (const Object object : s_new) {
        if (!object || !object.IsActiveInHierarchy() || !object.Parent()) continue;
        // One that has a curtain already goes to Lower in any case, which checks letters as well
        // as pictures.
        if (object.Get<Curtain>() || !HasItsPictures(object.ToNode())) object.GetOrAdd<Curtain>()->Lower();
    }
    s_new.clear();
}

void Curtain::Lower() {
    const Renderer* renderer = Renderer::Current();
    if (renderer == nullptr) return;
    const bool hasAll = HasAll(*OwnerNode());
    SetDown(!hasAll && !renderer->IsCovered());
}

void Curtain::OnUpdate() {
    if (std::exchange(m_isRising, false)) OwnerNode()->TouchAlpha();
    // Behind a cover, pictures go that aren't seen yet, though they are when it leaves.
    const Renderer* renderer = Renderer::Current();
    const bool isCovered = renderer != nullptr && renderer->IsCovered();
    if ((m_isDown || isCovered) && HasAll(*OwnerNode())) SetDown(false);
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
    m_isRising = !down;
    OwnerNode()->TouchAlpha();
}

}  // namespace engine
