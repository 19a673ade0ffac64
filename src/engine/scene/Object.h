// The tree of named objects that the game is made of. An Object is a handle: copy it, keep it, compare it. Once its
// object is destroyed it equals none everywhere, and using it throws.
//
//     Object row = rowTemplate.CloneInPlace();
//     row.Get<Label>("Title")->SetText("Hello");
//     row.SetActive(true);
#pragma once

#include <cstdint>
#include <initializer_list>
#include <string>
#include <string_view>
#include <type_traits>
#include <typeinfo>
#include <vector>

#include "engine/base/Errors.h"
#include "engine/base/Math.h"

namespace engine {

class Component;
struct ComponentType;
struct Node;

// Which cameras draw an object. It holds for the whole subtree, down to objects that have a layer of their own.
enum class Layer : uint8_t { Inherit, Map, Game, Ui, Capture };  // Capture: for cameras that draw into a picture
inline constexpr std::initializer_list<const char*> LayerNames{"Inherit", "Map", "Game", "Ui", "Capture"};

// Where a component's address and id are kept; the handles look here whether it still lives.
struct ComponentSlot {
    Component* component = nullptr;
    int id = 0;
};

const ComponentSlot* SlotOf(const Component* component);

// A handle on a component: none once the component is gone, and using it then throws.
template <typename T>
class Ref {
public:
    Ref() = default;
    Ref(std::nullptr_t) {}
    Ref(T* component) : m_component(component) {
        if (component == nullptr) return;
        m_slot = SlotOf(component);
        m_id = m_slot->id;
        if (m_id == 0) m_slot = nullptr;  // it has been destroyed
    }
    template <typename Derived>
    requires std::is_convertible_v<Derived*, T*> Ref(const Ref<Derived>& other)
        : m_component(other.m_component), m_slot(other.m_slot), m_id(other.m_id) {}

    explicit operator bool() const { return m_slot != nullptr && m_slot->id == m_id; }
    T* operator->() const { return &**this; }
    T& operator*() const {
        if (!*this) throw Error(std::string("no such component: ") + typeid(T).name());
        return *m_component;
    }
    // The component, or null.
    T* TryGet() const { return *this ? m_component : nullptr; }

    template <typename Other>
    bool operator==(const Ref<Other>& other) const {
        return *this ? m_id == other.m_id && other : !other;
    }
    bool operator==(std::nullptr_t) const { return !*this; }

private:
    template <typename Other>
    friend class Ref;
    T* m_component = nullptr;
    const ComponentSlot* m_slot = nullptr;
    int m_id = 0;
};

class Object {
public:
    Object() {}
    Object(std::nullptr_t) {}

    // A new, active object.
    static Object Create(std::string_view name, Object parent = {});

    explicit operator bool() const;  // it exists
    bool operator==(const Object& other) const;
    bool operator==(std::nullptr_t) const { return !*this; }
    int Id() const;  // never used again for another object

    const std::string& Name() const;
    void SetName(std::string_view name) const;

    // Its own flag; it is active in the hierarchy when all its ancestors' flags are set too.
    bool IsActive() const;
    bool IsActiveInHierarchy() const;
    void SetActive(bool active) const;

    // The tree. Children keep their order; a new one comes last.
    Object Parent() const;
    // Keeps the local position, rotation and scale, or the world's.
    void SetParent(Object parent, bool keepWorld = false) const;
    int ChildCount() const;
    Object Child(int index) const;  // throws when out of range
    int SiblingIndex() const;
    void SetSiblingIndex(int index) const;
    // for (Object child : object.Children()) …; children may be changed meanwhile.
    class ChildRange;
    ChildRange Children() const;
    bool IsBelow(Object ancestor) const;  // or is that object itself

    // The direct child of that name, or the one at the path "A/B"; none when missing. Inactive ones included.
    Object Child(std::string_view path) const;
    // The same; where there is none, the same rule in each child's subtree, in order. Never the object itself.
    Object Find(std::string_view path) const;

    // Components. T may be a base class. All of them find components of inactive objects too.
    template <typename T>
    Ref<T> Get() const;  // the first on this object, or none
    template <typename T>
    Ref<T> Get(std::string_view path) const;  // on the object that Find answers, or none
    template <typename T>
    Ref<T> GetBelow() const;  // the first on this object or its descendants, depth first
    template <typename T>
    std::vector<Ref<T>> GetAll() const;  // on this object and its descendants, depth first
    template <typename T>
    void GetAll(std::vector<Ref<T>>& found) const;  // appends
    template <typename T>
    Ref<T> Add() const;
    template <typename T>
    Ref<T> GetOrAdd() const;
    std::vector<Ref<Component>> Components() const;

    // Copies: name + "(Clone)", with components, their described fields and active flags; references to objects and
    // components inside the original point into the copy.
    Object Clone(Object parent = {}) const;  // keeps the local position, rotation and scale
    Object CloneInPlace() const;             // under the same parent

    // Its end. Destroy waits until the frame ends, so that it is safe from inside the object's own callbacks.
    void Destroy() const;
    void DestroyNow() const;
    // It outlives Scene::Clear.
    void KeepAcrossScenes() const;

    // Place. Angles are in degrees.
    Vector3 LocalPosition() const;
    void SetLocalPosition(const Vector3& position) const;
    void SetLocalX(float x) const;
    void SetLocalY(float y) const;
    void SetLocalZ(float z) const;
    Vector3 LocalAngles() const;
    void SetLocalAngles(const Vector3& degrees) const;
    void SetLocalAngleX(float degrees) const;
    void SetLocalAngleY(float degrees) const;
    void SetLocalAngleZ(float degrees) const;
    Vector3 LocalScale() const;
    void SetLocalScale(const Vector3& scale) const;
    void SetLocalScale(float scale) const { SetLocalScale({scale, scale, scale}); }
    void SetLocalScaleX(float x) const;
    void SetLocalScaleY(float y) const;
    void SetLocalScaleZ(float z) const;

    Vector3 Position() const;  // in the world
    void SetPosition(const Vector3& position) const;
    Vector3 Angles() const;  // in the world
    Vector3 Scale() const;   // in the world; exact where nothing above it is turned and stretched at once

    const Transform3& ToWorld() const;
    Vector3 ToWorld(const Vector3& local) const { return ToWorld().Apply(local); }
    Vector3 ToLocal(const Vector3& world) const;

    Layer GetLayer() const;  // the one that holds, never Inherit
    void SetLayer(Layer layer) const;

    // Of the object and everything above it, 0 to 1.
    float FinalAlpha() const;

    // The engine's own access; throws on an empty handle.
    Node& ToNode() const;
    explicit Object(Node* node);

    // The first component that `cast` knows, as what it answered, or null.
    using Cast = void* (*)(Component*);
    void* FirstComponent(Cast cast, bool below) const;
    void EachComponent(Cast cast, void (*take)(void* component, void* context), void* context) const;
    Component* AddComponent(const ComponentType& type) const;

private:
    friend class Component;
    Node* m_node = nullptr;
    int m_id = 0;
};

class Object::ChildRange {
public:
    explicit ChildRange(Object parent) : m_parent(parent) {}
    struct Iterator {
        Object parent;
        int index;
        Object operator*() const { return parent.Child(index); }
        Iterator& operator++() {
            ++index;
            return *this;
        }
        bool operator!=(std::nullptr_t) const { return parent && index < parent.ChildCount(); }
    };
    Iterator begin() const { return {m_parent, 0}; }
    std::nullptr_t end() const { return nullptr; }

private:
    Object m_parent;
};

inline Object::ChildRange Object::Children() const {
    return ChildRange(*this);
}

}  // namespace engine
