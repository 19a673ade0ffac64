// The one tree of nodes, and the lists of the components that run. Hooks of components may change it at any moment, so
// nothing here trusts a pointer across a hook. Only the engine's own files include this.
#pragma once

#include <deque>
#include <vector>

#include "engine/scene/Node.h"
#include "engine/scene/RunList.h"

namespace engine {

class SceneTree {
public:
    static SceneTree& Get();

    Node* Create(std::string_view name);
    // Puts a detached or attached node under a parent (null for a root) and wakes or stops what is below it.
    void Attach(Node& node, Node* parent);
    void Reorder(Node& node, int index);
    void SetActive(Node& node, bool active);
    Node* Clone(Node& original);  // detached
    Component* Add(Node& node, const ComponentType& type);
    void SetEnabled(Component& component, bool enabled);
    void Destroy(Node& node);
    void Destroy(Component& component);
    void DestroyLater(Object object) { m_doomedObjects.push_back(object); }
    void DestroyLater(Ref<Component> component) { m_doomedComponents.push_back(component); }

    // Runs OnStart of everything that is waiting for it.
    void RunStarts();
    void RunUpdates();
    void RunFixedSteps();
    void EndFrame();

    const std::vector<Node*>& Roots() const { return m_roots; }

private:
    void Detach(Node& node);
    void RefreshActive(Node& node);
    void MarkActive(Node& node, bool parentActive);
    void SyncFrom(size_t first);
    void Sync(Component& component);
    Node* CopyTree(Node& original);
    void CopyFields(Node& original);
    void Free(Node& node);
    void Bury(Component& component);

    std::deque<Node> m_nodes;
    std::vector<Node*> m_freeNodes, m_buriedNodes;
    std::deque<ComponentSlot> m_slots;
    std::vector<ComponentSlot*> m_freeSlots;
    // A component may still be running when it is destroyed, so both wait for the end of the frame.
    std::vector<ComponentPtr> m_buriedComponents, m_releasedComponents;
    std::vector<Node*> m_roots;
    std::vector<Ref<Component>> m_toSync, m_toStart;
    RunList<Component, &Component::m_updateIndex> m_updates;
    RunList<Component, &Component::m_fixedStepIndex> m_fixedSteps;
    std::vector<Object> m_doomedObjects;
    std::vector<Ref<Component>> m_doomedComponents;
    int m_lastId = 0;
    unsigned m_copyPass = 0;
};

}  // namespace engine
