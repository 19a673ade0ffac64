/*
 * Owns the scene's nodes and components and leads them through their lives, from creation through
 * running and cloning to destruction. A change of parent or activity goes through RefreshActive,
 * which first marks the whole branch and then has Sync switch each affected component and call its
 * hooks. Hooks may change the tree, so components are gathered as handles in m_toSync and looked
 * up again just before use. What is destroyed is only buried at first; EndFrame deletes the
 * components and makes the nodes ready for reuse.
 */
#include "engine/scene/SceneTree.h"

#include <typeinfo>

#include "engine/base/Recycled.h"
#include "engine/scene/Curtain.h"
#include "engine/scene/DrawOrder.h"

namespace engine {

namespace {

// Logs what a hook throws and goes on, so that one failing component doesn't hold up the others.
// The owner may be gone by then, since the hook could have destroyed it.
template <typename Hook>
void CallHook(Component& component, const char* what, Hook&& hook) {
    try {
        hook();
    } catch (...) {
        const Object owner = component.Owner();
        LogCurrentException(std::string(what) + " of " + typeid(component).name() + " on " +
                            (owner ? owner.Name() : "a destroyed object"));
    }
}

// The clone that is being made: where each node and component went.
class CopyMap : public CloneMap {
public:
    explicit CopyMap(unsigned pass) : m_pass(pass) {}

    // A node marked with this pass belongs to the tree being cloned, so references to it move to
    // its copy. References that lead out of the tree stay as they are.
    Object Find(Object original) const override {
        const Node& node = original.ToNode();
        return node.copyPass == m_pass ? Object(node.copy) : original;
    }
    Component* Find(Component* original) const override {
        const Node& node = original->Owner().ToNode();
        if (node.copyPass != m_pass) return original;
        // A copy has its components in the order of the original, so the same index finds the
        // counterpart.
        for (size_t i = 0; i < node.components.size(); ++i)
            if (node.components[i].get() == original) return node.copy->components[i].get();
        return nullptr;
    }

private:
    unsigned m_pass;
};

}  // namespace

SceneTree& SceneTree::Get() {
    static SceneTree tree;
    return tree;
}

Node* SceneTree::Create(std::string_view name) {
    Node* node;
    if (m_freeNodes.empty()) {
        node = &m_nodes.emplace_back();
    } else {
        node = m_freeNodes.back();
        m_freeNodes.pop_back();
    }
    // A reused node gets a new id too, which sets it apart from its earlier use.
    node->id = ++m_lastId;
    node->name = name;
    return node;
}

void SceneTree::Detach(Node& node) {
    std::vector<Node*>& siblings = node.parent != nullptr ? node.parent->children : m_roots;
    const size_t index = node.index;
    // A node that isn't in the list yet can still hold an index within range, so the pointer is
    // compared as well.
    if (index >= siblings.size() || siblings[index] != &node) return;  // a new one
    siblings.erase(siblings.begin() + node.index);
    for (size_t i = index; i < siblings.size(); ++i) siblings[i]->index = static_cast<int>(i);
}

// Puts the node last among the parent's children, or among the roots if the parent is null.
// RefreshActive comes at the end because it reads the new parent and runs hooks, which should find
// the node in its place.
void SceneTree::Attach(Node& node, Node* parent) {
    Detach(node);
    std::vector<Node*>& siblings = parent != nullptr ? parent->children : m_roots;
    node.parent = parent;
    node.index = static_cast<int>(siblings.size());
    siblings.push_back(&node);
    node.TouchWorld();
    node.TouchAlpha();
    DrawOrder::Get().Changed();
    RefreshActive(node);
}

// The node must be attached already, since its index is used to take it out. Among three siblings,
// an index of 7 becomes 2 and -1 becomes 0.
void SceneTree::Reorder(Node& node, int index) {
    std::vector<Node*>& siblings = node.parent != nullptr ? node.parent->children : m_roots;
    index = std::clamp(index, 0, static_cast<int>(siblings.size()) - 1);
    siblings.erase(siblings.begin() + node.index);
    siblings.insert(siblings.begin() + index, &node);
    for (size_t i = 0; i < siblings.size(); ++i) siblings[i]->index = static_cast<int>(i);
    DrawOrder::Get().Changed();
}

void SceneTree::SetActive(Node& node, bool active) {
    if (node.active == active) return;
    node.active = active;
    RefreshActive(node);
}

void SceneTree::RefreshActive(Node& node) {
    // A template without a parent counts as if it stood below an inactive one, so its branch stays
    // inactive.
    const bool parentActive = node.parent != nullptr ? node.parent->activeInHierarchy : !node.isTemplate;
    const bool wasActive = node.activeInHierarchy;
    // Hooks may lead back here. Each call handles the entries from its own start and cuts the list
    // back to there, so an outer call keeps its part.
    const size_t first = m_toSync.size();
    MarkActive(node, parentActive);
    SyncFrom(first);
    if (!wasActive && node.activeInHierarchy) Curtain::NoteNew(Object(&node));
}

// Stops where nothing changes, since then nothing below changes either. No hook runs yet, so the
// first one already finds the whole branch in its new state.
void SceneTree::MarkActive(Node& node, bool parentActive) {
    const bool active = node.active && parentActive && !node.dying;
    if (active == node.activeInHierarchy) return;
    node.activeInHierarchy = active;
    for (const ComponentPtr& component : node.components) m_toSync.emplace_back(component.get());
    for (Node* child : node.children) MarkActive(*child, active);
}

void SceneTree::SyncFrom(size_t first) {
    // Walks by index to a fixed end, because hooks may make the list grow and move.
    const size_t end = m_toSync.size();
    for (size_t i = first; i < end; ++i)
        if (Component* component = m_toSync[i].TryGet()) Sync(*component);
    m_toSync.resize(first);
}

// Calls OnCreate once, when the node is first active, even if the component is disabled. After
// that it switches the component on or off if needed. The wanted state is worked out anew after
// OnCreate, which may have disabled or destroyed the component.
void SceneTree::Sync(Component& component) {
    const auto shouldRun = [&] {
        return component.OwnerNode() != nullptr && component.m_enabled && component.OwnerNode()->activeInHierarchy;
    };
    const ComponentType& type = *component.m_type;
    if (!component.m_created && component.OwnerNode() != nullptr && component.OwnerNode()->activeInHierarchy) {
        component.m_created = true;
        CallHook(component, "OnCreate", [&] { component.OnCreate(); });
    }
    if (component.m_running == shouldRun()) return;
    if (component.m_running) {
        // The flag and the run lists change before the hook, so a hook that switches the component
        // again starts from a finished state.
        component.m_running = false;
        if (type.updates) m_updates.Remove(component);
        if (type.fixedSteps) m_fixedSteps.Remove(component);
        if (type.toDrawable != nullptr || type.toPanel != nullptr) DrawOrder::Get().Stopped(component);
        CallHook(component, "OnDisable", [&] { component.OnDisable(); });
        return;
    }
    component.m_running = true;
    if (type.updates) m_updates.Add(component);
    if (type.fixedSteps) m_fixedSteps.Add(component);
    if (type.toDrawable != nullptr || type.toPanel != nullptr) DrawOrder::Get().Started(component);
    // OnStart waits for RunStarts. Switching off and on before then queues the component twice,
    // and the second entry is skipped there.
    if (type.starts && !component.m_started) m_toStart.emplace_back(&component);
    CallHook(component, "OnEnable", [&] { component.OnEnable(); });
}

Component* SceneTree::Add(Node& node, const ComponentType& type) {
    void* memory = RecycledMemory()->allocate(type.size, type.alignment);
    Component* component;
    // Until the node holds the component, nobody else would give back the memory if its
    // constructor throws.
    try {
        component = type.make(memory);
    } catch (...) {
        RecycledMemory()->deallocate(memory, type.size, type.alignment);
        throw;
    }
    component->m_type = &type;
    node.components.emplace_back(component);
    // A slot ties a component to an id of its own. Slots are reused but ids aren't, so an old id
    // doesn't match a slot's next component.
    if (m_freeSlots.empty()) {
        component->m_slot = &m_slots.emplace_back();
    } else {
        component->m_slot = m_freeSlots.back();
        m_freeSlots.pop_back();
    }
    *component->m_slot = {component, ++m_lastId};
    component->m_owner = Object(&node);
    node.TouchAlpha();
    if (node.activeInHierarchy) Sync(*component);
    return component;
}

// Enabling below an inactive node only stores the wish. OnSwitch follows on every call for a
// created component, even if the flag was the same.
void SceneTree::SetEnabled(Component& component, bool enabled) {
    component.m_enabled = enabled;
    if (component.OwnerNode() == nullptr) return;
    Sync(component);
    if (component.m_created) CallHook(component, "OnSwitch", [&] { component.OnSwitch(); });
}

// Makes all nodes and components first and copies fields second, since a field may refer to
// something later in the tree. The new pass number outdates the marks of earlier clones. The copy
// isn't attached anywhere yet; that is left to the caller.
Node* SceneTree::Clone(Node& original) {
    ++m_copyPass;
    Node* copy = CopyTree(original);
    copy->name += "(Clone)";
    CopyFields(original);
    return copy;
}

Node* SceneTree::CopyTree(Node& original) {
    Node* copy = Create(original.name);
    original.copy = copy;
    original.copyPass = m_copyPass;
    copy->active = original.active;
    copy->layer = original.layer;
    copy->position = original.position;
    copy->angles = original.angles;
    copy->scale = original.scale;
    for (const ComponentPtr& component : original.components)
        Add(*copy, *component->m_type)->m_enabled = component->m_enabled;
    for (Node* child : original.children) {
        Node* childCopy = CopyTree(*child);
        // Linked by hand, without Attach, so that activity isn't worked out before the fields are
        // in place.
        childCopy->parent = copy;
        childCopy->index = static_cast<int>(copy->children.size());
        copy->children.push_back(childCopy);
    }
    return copy;
}

void SceneTree::CopyFields(Node& original) {
    const CopyMap map(m_copyPass);
    for (size_t i = 0; i < original.components.size(); ++i) {
        Component* component = original.components[i].get();
        component->m_type->fields.Copy(component, original.copy->components[i].get(), map);
    }
    for (Node* child : original.children) CopyFields(*child);
}

void SceneTree::Destroy(Node& node) {
    if (node.dying) return;
    // Set first: it makes MarkActive switch the branch off, so OnDisable comes before OnDestroy,
    // and a hook that destroys the node again returns at once.
    node.dying = true;
    RefreshActive(node);

    const size_t first = m_toSync.size();
    const auto collect = [&](auto& self, Node& at) -> void {
        // Components that never had OnCreate get no OnDestroy either.
        for (const ComponentPtr& component : at.components)
            if (component->m_created) m_toSync.emplace_back(component.get());
        for (Node* child : at.children) self(self, *child);
    };
    collect(collect, node);
    const size_t end = m_toSync.size();
    for (size_t i = first; i < end; ++i)
        if (Component* component = m_toSync[i].TryGet())
            CallHook(*component, "OnDestroy", [&] { component->OnDestroy(); });
    m_toSync.resize(first);

    Detach(node);
    Free(node);
}

void SceneTree::Destroy(Component& component) {
    Node* node = component.OwnerNode();
    if (node == nullptr) return;
    // Either hook may itself destroy the component. Bury takes its slot away, so a changed id
    // means that the work is already done.
    const int id = component.Id();
    SetEnabled(component, false);
    if (component.m_created && component.Id() == id) CallHook(component, "OnDestroy", [&] { component.OnDestroy(); });
    if (component.Id() != id) return;
    const auto found = std::find_if(node->components.begin(), node->components.end(),
                                    [&](const ComponentPtr& one) { return one.get() == &component; });
    Bury(component);
    // Moved rather than deleted, since one of the component's own methods may still be running
    // further up the stack.
    m_buriedComponents.push_back(std::move(*found));
    node->components.erase(found);
    node->TouchAlpha();
}

// Empties the slot before it is reused, so that handles no longer lead here. The component itself
// is left with the shared empty slot and no owner.
void SceneTree::Bury(Component& component) {
    if (component.m_type->toDrawable != nullptr) DrawOrder::Get().Changed();
    *component.m_slot = {};
    m_freeSlots.push_back(component.m_slot);
    component.m_slot = &Component::s_noSlot;
    component.m_owner = {};
}

// Runs no hooks; Destroy has called them all by now. Components and nodes both wait for EndFrame.
void SceneTree::Free(Node& node) {
    for (Node* child : node.children) Free(*child);
    node.children.clear();
    for (ComponentPtr& component : node.components) {
        Bury(*component);
        m_buriedComponents.push_back(std::move(component));
    }
    node.components.clear();
    node.id = 0;
    m_buriedNodes.push_back(&node);
}

void SceneTree::RunStarts() {
    // The size is read anew each time, so components that an OnStart switches on are started in
    // the same pass.
    for (size_t i = 0; i < m_toStart.size(); ++i) {
        Component* component = m_toStart[i].TryGet();
        // A component that was switched off again waits until it next runs.
        if (component == nullptr || !component->m_running || component->m_started) continue;
        // Set before the call, so an OnStart that throws isn't tried again.
        component->m_started = true;
        CallHook(*component, "OnStart", [&] { component->OnStart(); });
    }
    m_toStart.clear();
}

void SceneTree::RunUpdates() {
    m_updates.Each([](Component& component) { CallHook(component, "OnUpdate", [&] { component.OnUpdate(); }); });
}

void SceneTree::RunFixedSteps() {
    m_fixedSteps.Each(
        [](Component& component) { CallHook(component, "OnFixedStep", [&] { component.OnFixedStep(); }); });
}

void SceneTree::EndFrame() {
    // Hooks may doom more while this runs; the growing list is walked to its end.
    for (size_t i = 0; i < m_doomedComponents.size(); ++i)
        if (Component* component = m_doomedComponents[i].TryGet()) Destroy(*component);
    m_doomedComponents.clear();
    for (size_t i = 0; i < m_doomedObjects.size(); ++i)
        if (const Object object = m_doomedObjects[i]) Destroy(object.ToNode());
    m_doomedObjects.clear();

    // Destructors may destroy more; that waits for the next frame.
    std::swap(m_buriedComponents, m_releasedComponents);
    m_releasedComponents.clear();
    // Create may hand these nodes out again from here on, so they are renewed after the components
    // buried with them are gone.
    for (Node* node : m_buriedNodes) {
        node->Renew();
        m_freeNodes.push_back(node);
    }
    m_buriedNodes.clear();
}

}  // namespace engine
