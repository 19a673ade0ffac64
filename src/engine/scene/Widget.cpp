#include "engine/scene/Widget.h"

#include "engine/scene/Node.h"
#include "engine/scene/Panel.h"

namespace engine {

void Widget::SetColor(const Color& color) {
    const bool sameAlpha = color.a == m_color.a;
    m_color = color;
    if (!sameAlpha && OwnerNode() != nullptr) OwnerNode()->TouchAlpha();
}

void Widget::Describe(Fields& fields) {
    Drawable::Describe(fields);
    fields.Add("size", &Widget::m_size)
        .Add("width", &Widget::m_size, &Vector2::x)
        .Add("height", &Widget::m_size, &Vector2::y)
        .Add("pivot", &Widget::m_pivot, PivotNames)
        .Add("color", &Widget::m_color)
        .Add("alpha", &Widget::m_color, &Color::a);
}

float AlphaOf(Object object) {
    if (const Ref<Widget> widget = object.Get<Widget>()) return widget->Alpha();
    const Ref<Panel> panel = object.Get<Panel>();
    return panel ? panel->Alpha() : 1;
}

void SetAlphaOf(Object object, float alpha) {
    if (const Ref<Widget> widget = object.Get<Widget>())
        widget->SetAlpha(alpha);
    else if (const Ref<Panel> panel = object.Get<Panel>())
        panel->SetAlpha(alpha);
}

namespace {

struct Bounds {
    float left = 0, right = 0, bottom = 0, top = 0;
    bool empty = true;

    void Add(const Vector3& p) {
        left = empty ? p.x : std::min(left, p.x);
        right = empty ? p.x : std::max(right, p.x);
        bottom = empty ? p.y : std::min(bottom, p.y);
        top = empty ? p.y : std::max(top, p.y);
        empty = false;
    }
};

void AddBounds(const Node& node, const Transform3& toSpace, Bounds& bounds) {
    for (const ComponentPtr& component : node.components) {
        const auto* widget = component->IsEnabled() ? dynamic_cast<const Widget*>(component.get()) : nullptr;
        if (widget == nullptr) continue;
        const Rect rect = widget->LocalRect();
        for (const float x : {rect.x, rect.x + rect.width})
            for (const float y : {rect.y, rect.y + rect.height}) bounds.Add(toSpace.Apply({x, y}));
    }
    for (const Node* child : node.children)
        if (child->active)
            AddBounds(*child, toSpace * Transform3::From(child->position, child->angles, child->scale), bounds);
}

}  // namespace

Rect BoundsOf(Object content, Object space) {
    Bounds bounds;
    AddBounds(content.ToNode(), space.ToWorld().Inverse() * content.ToWorld(), bounds);
    return {bounds.left, bounds.bottom, bounds.right - bounds.left, bounds.top - bounds.bottom};
}

}  // namespace engine
