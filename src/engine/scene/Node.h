// The inside of an object. Only the engine's own files include this.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/scene/Component.h"

namespace engine {

struct ComponentDeleter {
    void operator()(Component* component) const;
};
using ComponentPtr = std::unique_ptr<Component, ComponentDeleter>;

struct Node {
    // What each frame needs of an object that moves lies together.
    int id = 0;  // 0 while nobody uses the node
    bool worldIsOld = true, alphaIsOld = true;
    Node* parent = nullptr;
    std::vector<Node*> children;
    Vector3 position, angles, scale{1, 1, 1};
    // What follows from the nodes above. A node that isn't up to date has no descendant that is.
    Transform3 world;
    float alpha = 1;

    std::string name;
    int index = 0;  // among its siblings
    std::vector<ComponentPtr> components;

    bool active = true;
    bool activeInHierarchy = false;
    bool isTemplate = false;  // a root outside the scene
    bool kept = false;
    bool dying = false;
    Layer layer = Layer::Inherit;

    Node* copy = nullptr;  // while it is cloned
    unsigned copyPass = 0;

    const Transform3& World() {
        if (worldIsOld) RefreshWorld();
        return world;
    }
    float Alpha() {
        if (alphaIsOld) RefreshAlpha();
        return alpha;
    }
    void RefreshWorld();
    void RefreshAlpha();
    void TouchWorld();
    void TouchAlpha();
    Layer FinalLayer() const;
    Node& Root();
    int FindChild(std::string_view childName) const;
    // As a new one, once nothing is left in it. It keeps the memory of its lists.
    void Renew();
};

}  // namespace engine
