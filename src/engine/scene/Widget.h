// The flat rectangles that windows and the board are made of.
#pragma once

#include "engine/scene/Drawable.h"

namespace engine {

// Which point of the widget sits at its object's position.
enum class Pivot { TopLeft, Top, TopRight, Left, Center, Right, BottomLeft, Bottom, BottomRight };

inline constexpr std::initializer_list<const char*> PivotNames{
    "TopLeft", "Top", "TopRight", "Left", "Center", "Right", "BottomLeft", "Bottom", "BottomRight"};

// Its place in the rectangle: 0 to 1 from the bottom left.
constexpr Vector2 PivotPoint(Pivot pivot) {
    const int place = static_cast<int>(pivot);
    return {place % 3 / 2.0f, 1 - place / 3 / 2.0f};
}

// Alone it is a widget without a picture: it has a size, and its alpha holds for everything below it.
class Widget : public Drawable {
public:
    // In logical units.
    virtual Vector2 Size() const { return m_size; }
    float Width() const { return Size().x; }
    float Height() const { return Size().y; }
    void SetSize(Vector2 size) { m_size = size; }
    void SetWidth(float width) { m_size.x = width; }
    void SetHeight(float height) { m_size.y = height; }

    Pivot GetPivot() const { return m_pivot; }
    void SetPivot(Pivot pivot) { m_pivot = pivot; }

    Color GetColor() const { return m_color; }
    void SetColor(const Color& color);
    float Alpha() const { return m_color.a; }
    void SetAlpha(float alpha) { SetColor(m_color.WithAlpha(alpha)); }

    // Multiplies the colour for a while, as a pressed button does; a clone begins without it.
    Color Tint;

    // Its rectangle around its object's position.
    Rect LocalRect() const {
        const Vector2 pivot = PivotPoint(m_pivot), size = Size();
        return {-pivot.x * size.x, -pivot.y * size.y, size.x, size.y};
    }

    static void Describe(Fields& fields);

    float OwnAlpha() const override { return m_color.a; }
    void Draw(DrawList& list, float alpha) override {}

protected:
    Vector2 m_size{100, 100};
    Pivot m_pivot = Pivot::Center;
    Color m_color;
};

// The alpha of an object itself, whatever carries it: its widget, else its panel. Setting it needs one of them.
float AlphaOf(Object object);
void SetAlphaOf(Object object, float alpha);

// The rectangle around all visible widgets on `content` and below it, in the space of `space`; inactive ones don't
// count. Empty where there are none.
Rect BoundsOf(Object content, Object space);

}  // namespace engine
