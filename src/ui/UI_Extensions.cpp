/*
 * Reads and moves the edges of a widget in the space of its object's parent. An edge is the
 * object's local position plus the offset of the widget's rectangle; a move solves the same sum
 * for the object's position and leaves the size alone.
 */
#include "ui/UI_Extensions.h"

namespace {

// Of the widget's left bottom corner from its object, in the space of the object's parent.
engine::Vector2 Corner(const engine::Ref<engine::Widget>& widget) {
    const engine::Rect rect = widget->LocalRect();
    return {rect.x, rect.y};
}

}  // namespace

float UI_Extensions::Left(const engine::Ref<engine::Widget>& widget) {
    return widget->Owner().LocalPosition().x + Corner(widget).x;
}
float UI_Extensions::Right(const engine::Ref<engine::Widget>& widget) {
    return Left(widget) + widget->Width();
}
float UI_Extensions::Top(const engine::Ref<engine::Widget>& widget) {
    return widget->Owner().LocalPosition().y + Corner(widget).y + widget->Height();
}

// With the corner at x = -50 from the object, a left edge wanted at 10 puts the object at 60.
void UI_Extensions::Left(const engine::Ref<engine::Widget>& widget, float position) {
    widget->Owner().SetLocalX(position - Corner(widget).x);
}
void UI_Extensions::Right(const engine::Ref<engine::Widget>& widget, float position) {
    Left(widget, position - widget->Width());
}
void UI_Extensions::Top(const engine::Ref<engine::Widget>& widget, float position) {
    widget->Owner().SetLocalY(position - Corner(widget).y - widget->Height());
}

void UI_Extensions::Text(const engine::Ref<engine::Label>& label, std::string_view value) {
    if (label) label->SetText(value);
}

bool UI_Extensions::SetTexture(const engine::Ref<engine::Picture>& picture, engine::TexturePtr texture) {
    if (!picture) return false;
    picture->SetTexture(std::move(texture));
    // The parameter has been moved from by now, so the picture itself is asked.
    return picture->GetTexture() != nullptr;
}
