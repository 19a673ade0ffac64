// Objects that put their children in order, when asked.
#pragma once

#include "engine/scene/Widget.h"

namespace engine {

// Equal cells. They fill a line, then the next one: rows downwards, or columns to the right.
class Grid : public Component {
public:
    enum class Order { Rows, Columns };

    Order Fill = Order::Rows;
    float CellWidth = 200, CellHeight = 200;
    int PerLine = 0;  // 0 for one endless line
    bool SkipInactive = true;
    // Which point of the whole grid sits at its object. In one that lies around its centre, a shorter last line does
    // so, too.
    Pivot Align = Pivot::TopLeft;

    void Reposition();  // at once
    // Of all cells that are filled.
    Vector2 Size() const;

    static void Describe(Fields& fields);
    void OnStart() override { Reposition(); }
};

// Columns as wide and rows as high as what lies in them.
class Table : public Component {
public:
    int Columns = 1;  // 0 for one endless row
    bool Upwards = false;
    bool SkipInactive = true;
    Vector2 Padding;

    void Reposition();  // at once

    static void Describe(Fields& fields);
    void OnStart() override { Reposition(); }
};

}  // namespace engine
