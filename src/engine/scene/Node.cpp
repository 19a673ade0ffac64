/*
 * Keeps a node's place in the world and its alpha, both worked out from the parents only when
 * asked for. Touching marks a node and its descendants as old; the next World or Alpha refreshes
 * the parents first, then the node.
 */
#include "engine/scene/Node.h"

#include "engine/base/Recycled.h"

namespace engine {

void ComponentDeleter::operator()(Component* component) const {
    // Type and address are taken while the component still lives. The cast finds the start of the
    // whole object, which may differ from the address of its Component part.
    const ComponentType& type = *component->m_type;
    void* memory = dynamic_cast<void*>(component);
    std::destroy_at(component);
    RecycledMemory()->deallocate(memory, type.size, type.alignment);
}

void Node::RefreshWorld() {
    static constexpr Transform3 Nowhere;
    const Transform3& above = parent == nullptr ? Nowhere : parent->World();
    // Without a turn, scaling the parent's axes is enough.
    if (angles == Vector3{})
        world = {above.x * scale.x, above.y * scale.y, above.z * scale.z, above.Apply(position)};
    else
        world = above * Transform3::From(position, angles, scale);
    worldIsOld = false;
}

void Node::RefreshAlpha() {
    alpha = parent == nullptr ? 1 : parent->Alpha();
    for (const ComponentPtr& component : components) alpha *= component->OwnAlpha();
    alphaIsOld = false;
}

void Node::TouchWorld() {
    // The nodes below are old already, so the walk can stop here.
    if (worldIsOld) return;
    worldIsOld = true;
    for (Node* child : children) child->TouchWorld();
}

void Node::TouchAlpha() {
    if (alphaIsOld) return;
    alphaIsOld = true;
    for (Node* child : children) child->TouchAlpha();
}

Layer Node::FinalLayer() const {
    const Node* node = this;
    while (node->layer == Layer::Inherit && node->parent != nullptr) node = node->parent;
    // Game is the layer when even the root inherits.
    return node->layer == Layer::Inherit ? Layer::Game : node->layer;
}

Node& Node::Root() {
    Node* node = this;
    while (node->parent != nullptr) node = node->parent;
    return *node;
}

int Node::FindChild(std::string_view childName) const {
    for (size_t i = 0; i < children.size(); ++i)
        if (children[i]->name == childName) return static_cast<int>(i);
    return -1;
}

void Node::Renew() {
    parent = nullptr;
    index = 0;
    active = true;
    activeInHierarchy = isTemplate = kept = dying = false;
    layer = Layer::Inherit;
    position = angles = {};
    scale = {1, 1, 1};
    // World and alpha themselves can keep old values, as both are worked out anew before use.
    worldIsOld = alphaIsOld = true;
}

}  // namespace engine
