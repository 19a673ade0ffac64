/*
 * Keeps the table through which templates find a class of components by its name; switching and
 * destroying a component is handed on to the scene tree.
 */
#include "engine/scene/Component.h"

#include <unordered_map>

#include "engine/scene/SceneTree.h"

namespace engine {

namespace {

std::unordered_map<std::string_view, ComponentType*>& TypesByName() {
    static std::unordered_map<std::string_view, ComponentType*> types;
    return types;
}

}  // namespace

void Component::SetEnabled(bool enabled) {
    if (m_enabled != enabled) SceneTree::Get().SetEnabled(*this, enabled);
}

void Component::Destroy() {
    SceneTree::Get().DestroyLater(this);
}
void Component::DestroyNow() {
    SceneTree::Get().Destroy(*this);
}

void Components::RegisterType(const std::string& name, ComponentType& type) {
    // Registering a type again under the same name does nothing.
    if (type.name == name) return;
    if (!type.name.empty()) throw Error("a class of components can't have two names: " + type.name + ", " + name);
    if (TypesByName().contains(name)) throw Error("two classes of components have one name: " + name);
    type.name = name;
    // The key is a view into the type's own string, not into the argument, so the name is set
    // first and mustn't change afterwards.
    TypesByName()[type.name] = &type;
}

const ComponentType* Components::Find(std::string_view name) {
    const auto found = TypesByName().find(name);
    return found == TypesByName().end() ? nullptr : found->second;
}

}  // namespace engine
