#include "engine/scene/Widget.h"

#include "engine/scene/Node.h"
#include "engine/scene/Panel.h"

namespace engine {

Vector2 PivotPoint(Pivot pivot) {
    const int place = static_cast<int>(pivot);
    return {place % 3 * 0.5f, 1 - place / 3 * 0.5f};
}

void Widget::SetColor(const Color& color) {
    const bool sameAlpha = color.a == m_color.a;
    m_color = color;
    if (!sameAlpha && OwnerNode() != nullptr) OwnerNode()->TouchAlpha();
}

Rect Widget::LocalRect() const {
    const Vector2 pivot = PivotPoint(m_pivot), size = Size();
    return {-pivot.x * size.x, -pivot.y * size.y, size.x, size.y};
}

Transform3 Widget::CenterToWorld() const {
    Transform3 place = OwnerNode()->World();
    if (m_pivot != Pivot::Center) place.origin = place.Apply(LocalRect().Center());
    return place;
}

void Widget::Describe(Fields& fields) {
    Drawable::Describe(fields);
    fields.Add("size", &Widget::m_size)
        .Add("width", &Widget::m_size, &Vector2::x)
        .Add("height", &Widget::m_size, &Vector2::y)
        .Add("pivot", &Widget::m_pivot,
             {"TopLeft", "Top", "TopRight", "Left", "Center", "Right", "BottomLeft", "Bottom", "BottomRight"})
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
