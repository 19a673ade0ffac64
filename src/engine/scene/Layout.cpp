/*
 * Places the children of an object in a grid of equal cells or in a table that fits their bounds.
 * Both collect the children in their order, work out local x and y, and keep each child's z. This
 * happens at the start and whenever Reposition is called, so later changes to the children need
 * another call.
 */
#include "engine/scene/Layout.h"

namespace engine {

namespace {

std::vector<Object> ChildrenOf(Object parent, bool skipInactive) {
    std::vector<Object> children;
    // Skipped children take no cell, so the ones after them move up.
    for (const Object child : parent.Children())
        if (!skipInactive || child.IsActive()) children.push_back(child);
    return children;
}

}  // namespace

void Grid::Reposition() {
    const std::vector<Object> children = ChildrenOf(Owner(), SkipInactive);
    const int count = static_cast<int>(children.size());
    // With no children this is 0, but then the loop that divides by it doesn't run.
    const int perLine = PerLine > 0 ? PerLine : count;
    const bool rows = Fill == Order::Rows;
    const Vector2 pivot = PivotPoint(Align), size = Size();
    // One cell is taken off because positions are those of cells, not of outer edges. Three
    // columns of 200 around the centre start at -0.5 * (600 - 200) = -200 and go on at 0 and 200.
    const Vector2 start{-pivot.x * (size.x - CellWidth), (1 - pivot.y) * (size.y - CellHeight)};
    const int longest = std::min(perLine, count);
    for (int i = 0; i < count; ++i) {
        const int line = i / perLine, missing = longest - std::min(longest, count - line * perLine);
        const float inLine = i % perLine + (Align == Pivot::Center ? missing / 2.0f : 0);
        const Vector2 cell{(rows ? inLine : line) * CellWidth, (rows ? line : inLine) * CellHeight};
        children[i].SetLocalPosition({start.x + cell.x, start.y - cell.y, children[i].LocalPosition().z});
    }
}

Vector2 Grid::Size() const {
    const int count = static_cast<int>(ChildrenOf(Owner(), SkipInactive).size());
    if (count == 0) return {};
    const int perLine = PerLine > 0 ? PerLine : count;
    // Rounds up, so a begun line counts in full: 7 children at 3 a line make 3 lines.
    const int longest = std::min(perLine, count), lines = (count + perLine - 1) / perLine;
    const bool rows = Fill == Order::Rows;
    return {(rows ? longest : lines) * CellWidth, (rows ? lines : longest) * CellHeight};
}

void Grid::Describe(Fields& fields) {
    fields.Add("fill", &Grid::Fill, {"Rows", "Columns"})
        .Add("cellWidth", &Grid::CellWidth)
        .Add("cellHeight", &Grid::CellHeight)
        .Add("perLine", &Grid::PerLine)
        .Add("skipInactive", &Grid::SkipInactive)
        .Add("align", &Grid::Align, PivotNames);
}

void Table::Reposition() {
    const Object owner = Owner();
    const std::vector<Object> children = ChildrenOf(owner, SkipInactive);
    // At least 1, since the column count divides below even when there are no children.
    const size_t columns = Columns > 0 ? Columns : std::max<size_t>(children.size(), 1);
    std::vector<Rect> bounds;  // around each child's own position
    std::vector<float> widths(columns), heights(children.size() / columns + 1);
    for (size_t i = 0; i < children.size(); ++i) {
        const Vector3 place = children[i].LocalPosition();
        Rect rect = BoundsOf(children[i], owner);
        // Taking off the child's position leaves bounds that don't depend on where it stood, so
        // repeated calls give the same result.
        rect.x -= place.x;
        rect.y -= place.y;
        bounds.push_back(rect);
        widths[i % columns] = std::max(widths[i % columns], rect.width);
        heights[i / columns] = std::max(heights[i / columns], rect.height);
    }
    // A second pass, because the widths and heights are final only once all children are measured.
    float x = 0, y = 0;
    for (size_t i = 0; i < children.size(); ++i) {
        const size_t column = i % columns, row = i / columns;
        if (column == 0) x = 0;
        // The upper edge of the row's content, which all its children share. Upwards, y is the
        // row's lower edge, so its height is added first.
        const float top = Upwards ? y + heights[row] + Padding.y : -y - Padding.y;
        // Puts the left and upper edges of the bounds in place, wherever the child's own position
        // lies in them. With bounds from x = -50 and a padding of 5, the first child goes to 55
        // and its left edge to 5.
        children[i].SetLocalPosition(
            {x + Padding.x - bounds[i].x, top - bounds[i].y - bounds[i].height, children[i].LocalPosition().z});
        x += widths[column] + 2 * Padding.x;
        if (column == columns - 1) y += heights[row] + 2 * Padding.y;
    }
}

void Table::Describe(Fields& fields) {
    fields.Add("columns", &Table::Columns)
        .Add("upwards", &Table::Upwards)
        .Add("skipInactive", &Table::SkipInactive)
        .Add("padding", &Table::Padding);
}

}  // namespace engine
