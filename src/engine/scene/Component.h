// What an object can do: widgets, colliders, tweens and the game's own behaviour are components on it.
//
//     class Blinker : public engine::Component {
//     public:
//         float Seconds = 1;
//         static void Describe(engine::Fields& fields) { fields.Add("seconds", &Blinker::Seconds); }
//         void OnUpdate() override { … }
//     };
//
// Described fields can be set in templates and are copied when an object is cloned; all others start afresh in a copy.
// A hook that throws is logged and ends alone.
#pragma once

#include <memory>

#include "engine/scene/Fields.h"
#include "engine/scene/Object.h"
#include "engine/scene/RunList.h"

namespace engine {

class Drawable;
class Panel;

class Component {
public:
    Component(const Component&) = delete;
    Component& operator=(const Component&) = delete;
    virtual ~Component() = default;

    Object Owner() const { return m_owner; }  // the object it sits on; none in the constructor and destructor
    int Id() const { return m_slot->id; }     // 0 once it is destroyed

    // Apart from the object's active flag.
    bool IsEnabled() const { return m_enabled; }
    void SetEnabled(bool enabled);
    // Enabled, and its object active in the hierarchy.
    bool IsRunning() const { return m_running; }

    const ComponentType& Type() const { return *m_type; }
    Node* OwnerNode() const { return m_owner.m_node; }  // the engine's own access

    // Takes it off its object when the frame ends, or at once.
    void Destroy();
    void DestroyNow();

    static void Describe(Fields&) {}

    // The life of a component, in this order.
    virtual void OnCreate() {}  // once, when its object is active for the first time; enabled or not
    virtual void OnEnable() {}  // each time it begins to run
    virtual void OnStart() {}   // once, after the code that activated it has returned, before it is first drawn
    virtual void OnFixedStep() {}
    virtual void OnUpdate() {}   // each frame while it runs
    virtual void OnDisable() {}  // at once when it stops running
    virtual void OnDestroy() {}  // once, when OnCreate has run
    // The enabled flag has changed; while the object is hidden too, once OnCreate has run.
    virtual void OnSwitch() {}

    // Keeps the textures at hand that it shows or may show, also while it doesn't run.
    virtual void KeepTexturesAtHand() const {}

    // How much it lets through of its object and everything below, 0 to 1.
    virtual float OwnAlpha() const { return 1; }

    // Touches on the collider of its object, while it runs.
    virtual void OnPress(bool /*down*/) {}          // down, and up again wherever the finger is then
    virtual void OnClick() {}                       // up again on the same object; no swipe, and no list has moved
    virtual void OnDrag(Vector2 /*worldDelta*/) {}  // the finger moved
    virtual void OnScroll(float /*steps*/) {}       // the mouse wheel

protected:
    Component() = default;

private:
    int m_updateIndex = -1, m_fixedStepIndex = -1, m_kindIndex = -1;  // places in the lists of those that run

protected:
    // For a class whose running components are visited in a pass of their own. They add themselves in OnEnable, and
    // take themselves out in OnDisable.
    template <typename T>
    using RunningList = RunList<T, &Component::m_kindIndex>;
    template <typename T>
    static RunningList<T>& RunningOf() {
        static RunningList<T> list;
        return list;
    }

private:
    friend class SceneTree;
    friend struct ComponentDeleter;
    friend const ComponentSlot* SlotOf(const Component* component) { return component->m_slot; }

    static inline ComponentSlot s_noSlot;  // of those that are on no object

    const ComponentType* m_type = nullptr;
    ComponentSlot* m_slot = &s_noSlot;
    Object m_owner;
    bool m_enabled = true;
    bool m_running = false;
    bool m_created = false;
    bool m_started = false;
};

// What the engine knows of a class of components.
struct ComponentType {
    std::string name;  // as templates write it; empty until registered
    size_t size = 0, alignment = 0;
    Component* (*make)(void* memory) = nullptr;
    bool starts = false, updates = false, fixedSteps = false;  // it has such a hook
    bool takesTouches = false;                                 // OnPress or OnClick
    // The component as what the order of drawing is made of; null for all others.
    Drawable* (*toDrawable)(Component*) = nullptr;
    Panel* (*toPanel)(Component*) = nullptr;
    Fields fields;
};

namespace Components {

// Makes a class known to templates by a name. Each room does it for its own components before the first template loads.
template <typename T>
void Register(const std::string& name);

// The type of that name, or null.
const ComponentType* Find(std::string_view name);

void RegisterType(const std::string& name, ComponentType& type);

// Whether T brings a hook of its own; the base's does nothing and needn't be called.
template <typename T>
constexpr bool HasStart = !requires {
    requires std::is_same_v<decltype(&T::OnStart), void (Component::*)()>;
};
template <typename T>
constexpr bool HasUpdate = !requires {
    requires std::is_same_v<decltype(&T::OnUpdate), void (Component::*)()>;
};
template <typename T>
constexpr bool HasFixedStep = !requires {
    requires std::is_same_v<decltype(&T::OnFixedStep), void (Component::*)()>;
};

template <typename T>
constexpr bool TakesTouches = !requires {
    requires std::is_same_v<decltype(&T::OnPress), void (Component::*)(bool)>;
    requires std::is_same_v<decltype(&T::OnClick), void (Component::*)()>;
};

template <typename T>
ComponentType& TypeOf() {
    static ComponentType type = [] {
        ComponentType made;
        made.size = sizeof(T);
        made.alignment = alignof(T);
        made.make = [](void* memory) -> Component* { return std::construct_at(static_cast<T*>(memory)); };
        made.starts = HasStart<T>;
        made.updates = HasUpdate<T>;
        made.fixedSteps = HasFixedStep<T>;
        made.takesTouches = TakesTouches<T>;
        if constexpr (std::is_base_of_v<Drawable, T>)
            made.toDrawable = [](Component* component) -> Drawable* { return static_cast<T*>(component); };
        if constexpr (std::is_base_of_v<Panel, T>)
            made.toPanel = [](Component* component) -> Panel* { return static_cast<T*>(component); };
        T::Describe(made.fields);
        return made;
    }();
    return type;
}

template <typename T>
void Register(const std::string& name) {
    RegisterType(name, TypeOf<T>());
}

}  // namespace Components

namespace detail {

template <typename T>
void* CastTo(Component* component) {
    if constexpr (std::is_same_v<T, Component>)
        return component;
    else
        return typeid(*component) == typeid(T) ? static_cast<T*>(component) : dynamic_cast<T*>(component);
}

}  // namespace detail

template <typename T>
Ref<T> Object::Get() const {
    return static_cast<T*>(FirstComponent(detail::CastTo<T>, false));
}

template <typename T>
Ref<T> Object::Get(std::string_view path) const {
    const Object found = Find(path);
    return found ? found.Get<T>() : Ref<T>();
}

template <typename T>
Ref<T> Object::GetBelow() const {
    return static_cast<T*>(FirstComponent(detail::CastTo<T>, true));
}

template <typename T>
void Object::GetAll(std::vector<Ref<T>>& found) const {
    EachComponent(
        detail::CastTo<T>,
        [](void* component, void* context) {
            static_cast<std::vector<Ref<T>>*>(context)->push_back(static_cast<T*>(component));
        },
        &found);
}

template <typename T>
std::vector<Ref<T>> Object::GetAll() const {
    std::vector<Ref<T>> found;
    GetAll(found);
    return found;
}

template <typename T>
Ref<T> Object::Add() const {
    return static_cast<T*>(AddComponent(Components::TypeOf<T>()));
}

template <typename T>
Ref<T> Object::GetOrAdd() const {
    const Ref<T> found = Get<T>();
    return found ? found : Add<T>();
}

}  // namespace engine
