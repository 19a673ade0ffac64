// One cell of the board, and the size of the board. A cell is (x, y): x the column from the left, y the row from the
// top; pieces fall towards larger y. Packed into one number it is the key of every map that has an entry a cell.
#pragma once

#include <cstddef>
#include <functional>

constexpr int BoardColumns = 9;
constexpr int BoardRows = 9;
// Packed cells are below this number.
constexpr int BoardCellKeys = 100;

struct Position {
    int x = 0;
    int y = 0;

    // Stands for no cell.
    static const Position UnAvailablePos;

    constexpr Position() = default;
    constexpr Position(int column, int row) : x(column), y(row) {}

    static constexpr int ToInt(int x, int y) { return x + 10 * y; }
    static constexpr Position CreatePosition(int key) { return {key % 10, key / 10}; }
    // The square of the distance; no root is taken.
    static constexpr int GetSqrtDistance(Position a, Position b) {
        return (a.x - b.x) * (a.x - b.x) + (a.y - b.y) * (a.y - b.y);
    }

    constexpr int ToInt() const { return ToInt(x, y); }
    constexpr void FromInt(int key) { *this = CreatePosition(key); }
    constexpr void Set(int column, int row) { *this = {column, row}; }
    constexpr bool IsAvailable() const { return x >= -99998; }
    constexpr void MakeItUnAvailable() { x = -99999; }
    // Whether the cell lies on the board of 9 x 9 cells.
    constexpr bool IsOnBoard() const { return x >= 0 && x < BoardColumns && y >= 0 && y < BoardRows; }

    constexpr bool Equals(Position other) const { return *this == other; }
    constexpr bool operator==(const Position& other) const = default;
};

inline constexpr Position Position::UnAvailablePos{-99999, -99999};

template <>
struct std::hash<Position> {
    size_t operator()(const Position& position) const noexcept {
        return static_cast<size_t>(position.x) * 31 + static_cast<size_t>(position.y);
    }
};
