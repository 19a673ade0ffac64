// Finding and binding the controls of a window. Names are bare: the object nearest to the top wins, and among equals
// the one that comes first.
#pragma once

#include <functional>
#include <string_view>
#include <vector>

#include "engine/scene/Action.h"
#include "engine/scene/Component.h"
#include "engine/scene/Object.h"

namespace engine {
class Button;
class Camera;
class Panel;
}  // namespace engine

class UIToolkits {
public:
    // The searches find inactive objects too, and answer none where there is nothing.

    // A direct child, or the one at a path "A/B"; else the first of that name further below.
    static engine::Object FindChild(engine::Object panel, std::string_view name) { return panel.Find(name); }
    // The same, but passes over direct children that are switched off.
    static engine::Object FindChildCheckActive(engine::Object panel, std::string_view name);
    // The first on the object itself or below it, depth first.
    template <typename T>
    static engine::Ref<T> FindComponent(engine::Object parent) {
        return parent.GetBelow<T>();
    }
    template <typename T>
    static engine::Ref<T> FindComponent(engine::Object panel, std::string_view name) {
        return panel.Get<T>(name);
    }
    // Appends all on the object and below it, depth first; with a name, those on objects of that name.
    template <typename T>
    static void FindComponents(engine::Object panel, std::vector<engine::Ref<T>>& list) {
        panel.GetAll(list);
    }
    template <typename T>
    static void FindComponents(engine::Object panel, std::string_view name, std::vector<engine::Ref<T>>& list) {
        for (const engine::Ref<T>& component : panel.GetAll<T>())
            if (component->Owner().Name() == name) list.push_back(component);
    }
    // The first one on each object that has one, as what the list holds.
    template <typename T, typename T2>
    requires(!std::is_same_v<T, T2>) static void FindComponents(engine::Object panel,
                                                                std::vector<engine::Ref<T2>>& list) {
        engine::Object last;
        for (const engine::Ref<T>& component : panel.GetAll<T>())
            if (component->Owner() != std::exchange(last, component->Owner())) list.emplace_back(component);
    }
    // The root object of the window that holds the object.
    static engine::Object FindWindow(engine::Object object);

    // The action takes the place of what the control did before. False where there is no such control.
    static bool AddChildComponentMouseClick(engine::Object button, engine::ClickAction callBack);
    static bool AddChildComponentMouseClick(engine::Object panel, std::string_view name, engine::ClickAction callBack);
    static bool AddToggleSelectChangeEvent(engine::Object panel, std::string_view name,
                                           std::function<void(bool)> action);

    // Of an object or a component's object; nothing for none.
    static void SetActive(engine::Object object, bool isActive) {
        if (object) object.SetActive(isActive);
    }
    template <typename T>
    static void SetActive(const engine::Ref<T>& component, bool isActive) {
        if (component) component->Owner().SetActive(isActive);
    }
    // All widgets of the object are drawn by that panel.
    static void ChangeObjectPanel(engine::Ref<engine::Panel> moveToPanel, engine::Object object);
    // Enlarges a picture that would leave a part of the screen open. What lies around it has that scale.
    static void CoverScreen(engine::Object picture, float outerScale = 1);
    // A copy beside the template, at its place.
    static engine::Object Instantiate(engine::Object original) { return original.CloneInPlace(); }
    // Where `current` stands below `target`, without turns and scales.
    static engine::Vector3 TransLocalPositionWitch(engine::Object target, engine::Object current);

    // Places on the screen are in logical units from its top left; y counts downwards from 0 to negative numbers.
    static engine::Vector2 GetUIObjectScreenPos(engine::Object object, engine::Ref<engine::Camera> camera);
    static engine::Vector2 GetUIObjectScreenPos(const engine::Vector3& position, engine::Ref<engine::Camera> camera);
    // Of its collider, else of its widget. (x, y) is the top left corner.
    static engine::Rect GetUIObjectScreenRect(engine::Object object, engine::Ref<engine::Camera> camera);
    // Puts the object's widget, or that of its toggle or button, into a rectangle that begins as the object's place.
    // False where there is none; sliders have none of their own.
    static bool GetWidgetComponentRect(engine::Object object, engine::Rect& rect);
};
