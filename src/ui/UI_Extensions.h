// Short ways to place objects and widgets. The edges of a widget are in the space of its object's parent.
#pragma once

#include <string_view>

#include "engine/scene/Label.h"
#include "engine/scene/Sprite.h"

namespace UI_Extensions {

template <typename T>
engine::Object ObjectOf(const engine::Ref<T>& component) {
    return component->Owner();
}
inline engine::Object ObjectOf(engine::Object object) {
    return object;
}

// For objects and components alike.
template <typename Target>
void LocalPositionX(const Target& target, float x) {
    ObjectOf(target).SetLocalX(x);
}
template <typename Target>
void LocalPositionY(const Target& target, float y) {
    ObjectOf(target).SetLocalY(y);
}
template <typename Target>
void LocalPositionZ(const Target& target, float z) {
    ObjectOf(target).SetLocalZ(z);
}
template <typename Target>
void LocalScaleX(const Target& target, float x) {
    ObjectOf(target).SetLocalScaleX(x);
}
template <typename Target>
void LocalScaleY(const Target& target, float y) {
    ObjectOf(target).SetLocalScaleY(y);
}
template <typename Target>
void LocalScaleZ(const Target& target, float z) {
    ObjectOf(target).SetLocalScaleZ(z);
}

inline float Width(const engine::Ref<engine::Widget>& widget) {
    return widget->Width();
}
inline float Height(const engine::Ref<engine::Widget>& widget) {
    return widget->Height();
}
float Left(const engine::Ref<engine::Widget>& widget);
float Right(const engine::Ref<engine::Widget>& widget);
float Top(const engine::Ref<engine::Widget>& widget);
// Move the widget so that its edge is there.
void Left(const engine::Ref<engine::Widget>& widget, float position);
void Right(const engine::Ref<engine::Widget>& widget, float position);
void Top(const engine::Ref<engine::Widget>& widget, float position);

// Nothing for a missing label.
void Text(const engine::Ref<engine::Label>& label, std::string_view value);
// False where there is no picture, or no texture to show.
bool SetTexture(const engine::Ref<engine::Picture>& picture, engine::TexturePtr texture);

// On the direct child of that name, or at that path.
template <typename T>
engine::Ref<T> FindChild(engine::Object object, std::string_view path) {
    const engine::Object child = object.Child(path);
    return child ? child.Get<T>() : engine::Ref<T>();
}

}  // namespace UI_Extensions
