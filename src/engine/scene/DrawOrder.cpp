/*
 * Keeps a list of drawables for each layer, in the order of the tree, and writes those that a
 * camera wants into a draw list. Started, Stopped and Changed only mark the order as old; the next
 * Fill makes it anew by walking the tree. Depths aren't sorted here but handed to the draw list
 * before each drawable writes itself.
 */
#include "engine/scene/DrawOrder.h"

#include "engine/scene/Camera.h"
#include "engine/scene/Panel.h"
#include "engine/scene/SceneTree.h"

namespace engine {

namespace {

constexpr float Invisible = 1.0f / 512;  // less than half a step of a colour channel

Panel* RunningPanel(const Node& node) {
    for (const ComponentPtr& component : node.components)
        if (component->Type().toPanel != nullptr && component->IsRunning())
            return component->Type().toPanel(component.get());
    return nullptr;
}

int DepthInTree(const Node* node) {
    int depth = 0;
    for (; node->parent != nullptr; node = node->parent) ++depth;
    return depth;
}

}  // namespace

DrawOrder& DrawOrder::Get() {
    static DrawOrder order;
    return order;
}

void DrawOrder::Started(Component& component) {
    const ComponentType& type = component.Type();
    // A drawable that carries the number of the current build still has its entry, which Fill
    // merely skipped while it was hidden. A panel changes what the entries below it refer to, so
    // it needs a new order in any case.
    if (type.toPanel != nullptr || type.toDrawable(&component)->m_listed != m_build) m_old = true;
}

void DrawOrder::Stopped(Component& component) {
    if (component.Type().toPanel != nullptr) m_old = true;
}

Panel* DrawOrder::PanelOf(const Node* node) {
    for (; node != nullptr; node = node->parent)
        if (Panel* panel = RunningPanel(*node)) return panel;
    return nullptr;
}

// Lifts the deeper node to the depth of the other, then both together until they are siblings,
// whose index decides. If they meet at once, one is above the other, and the upper one comes
// first; a node doesn't come before itself.
bool DrawOrder::ComesBefore(const Node& first, const Node& second) {
    const Node *a = &first, *b = &second;
    const int depthA = DepthInTree(a), depthB = DepthInTree(b);
    for (int i = depthB; i < depthA; ++i) a = a->parent;
    for (int i = depthA; i < depthB; ++i) b = b->parent;
    if (a == b) return depthA < depthB;  // one is above the other
    while (a->parent != b->parent) {
        a = a->parent;
        b = b->parent;
    }
    return a->index < b->index;
}

void DrawOrder::Rebuild() {
    m_old = false;
    ++m_build;
    for (std::vector<Entry>& entries : m_byLayer) entries.clear();
    for (Node* root : SceneTree::Get().Roots()) Collect(*root, Layer::Game, nullptr);
}

void DrawOrder::Collect(Node& node, Layer layer, Panel* panel) {
    if (!node.activeInHierarchy) return;
    if (node.layer != Layer::Inherit) layer = node.layer;
    if (Panel* own = RunningPanel(node)) {
        // Remembers the panel around this one, so that ClipOf can nest their clips.
        own->m_above = panel;
        panel = own;
    }
    for (const ComponentPtr& component : node.components) {
        if (component->Type().toDrawable == nullptr || !component->IsRunning()) continue;
        Drawable* drawable = component->Type().toDrawable(component.get());
        drawable->m_listed = m_build;
        // A panel that was set by hand wins over the nearest one in the tree.
        Panel* const chosen = drawable->m_ownPanel.TryGet();
        m_byLayer[static_cast<int>(layer)].push_back({drawable, chosen != nullptr ? chosen : panel});
    }
    for (Node* child : node.children) Collect(*child, layer, panel);
}

int DrawOrder::ClipOf(Panel* panel, DrawList& list) {
    if (panel == nullptr) return DrawList::NoClip;
    // A clip is an index into one draw list, so it holds for a single pass. The first drawable of
    // a panel adds it, and later ones in the same pass reuse it.
    if (panel->m_clipPass != m_pass) {
        panel->m_clipPass = m_pass;
        // The outer clip comes first, as the panel's own is added inside it. A panel that doesn't
        // clip passes the outer one on.
        panel->m_clip = ClipOf(panel->m_above, list);
        if (panel->Clips) {
            Transform3 place = panel->Owner().ToWorld();
            place.origin = place.Apply(panel->ClipCenter + panel->ClipOffset);
            panel->m_clip = list.AddClip(place, panel->ClipSize, panel->ClipSoftness, panel->m_clip);
        }
    }
    return panel->m_clip;
}

void DrawOrder::Fill(Camera& camera, DrawList& list) {
    if (m_old) Rebuild();
    ++m_pass;
    const Transform3& view = camera.Owner().ToWorld();
    const std::vector<Entry>& entries = m_byLayer[static_cast<int>(camera.Draws)];
    Panel* panel = nullptr;
    int panelDepth = 0;
    for (const Entry& entry : entries) {
        if (!entry.drawable->IsRunning()) continue;
        Node& node = *entry.drawable->OwnerNode();
        const float alpha = node.Alpha();
        if (alpha < Invisible) continue;
        // Depth and clip are looked up only when the panel changes from one entry to the next.
        if (entry.panel != panel) {
            panel = entry.panel;
            panelDepth = panel == nullptr ? 0 : panel->Depth();
            list.SetClip(ClipOf(panel, list));
        }
        if (camera.Perspective)
            list.SetDistance(entry.drawable->Depth(), Dot(node.World().origin - view.origin, view.z));
        else
            list.SetDepth(panelDepth, entry.drawable->Depth());
        entry.drawable->Draw(list, alpha);
    }
}

}  // namespace engine
