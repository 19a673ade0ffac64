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
    int id = 0;  // 0 while nobody uses the node
    std::string name;
    Node* parent = nullptr;
    std::vector<Node*> children;
    int index = 0;  // among its siblings
    std::vector<ComponentPtr> components;

    bool active = true;
    bool activeInHierarchy = false;
    bool isTemplate = false;  // a root outside the scene
    bool kept = false;
    bool dying = false;
    Layer layer = Layer::Inherit;

    Vector3 position, angles, scale{1, 1, 1};
    // What follows from the nodes above. A node that isn't up to date has no descendant that is.
    Transform3 world;
    float alpha = 1;
    bool worldIsOld = true, alphaIsOld = true;

    Node* copy = nullptr;  // while it is cloned
    unsigned copyPass = 0;

    const Transform3& World();
    float Alpha();
    void TouchWorld();
    void TouchAlpha();
    Layer FinalLayer() const;
    Node& Root();
    int FindChild(std::string_view childName) const;
    // As a new one, once nothing is left in it. It keeps the memory of its lists.
    void Renew();
};

}  // namespace engine
