// A set of the board's cells, kept by column. A walk through it goes in the order of every scan and looks at each step
// anew: a cell that joins ahead of it comes up, one that has left by then does not.
#pragma once

#include <array>
#include <bit>

#include "leveldata/Position.h"

class CellSet {
public:
    // The rows of a column, the top one in the lowest bit.
    using Rows = unsigned;
    using Columns = unsigned;
    static constexpr Rows AllRows = (1u << BoardRows) - 1;
    static constexpr Rows Above(int row) { return (1u << row) - 1; }
    // The uppermost of some rows, which must not be none; and the lowest, -1 for none.
    static constexpr int Top(Rows rows) { return std::countr_zero(rows); }
    static constexpr int Bottom(Rows rows) { return static_cast<int>(std::bit_width(rows)) - 1; }

    class Iterator {
    public:
        Iterator(const CellSet& set, Position cell) : m_set(&set), m_cell(cell) {}
        Position operator*() const { return m_cell; }
        Iterator& operator++() {
            m_cell = m_set->FirstFrom(m_cell.x, m_set->m_rows[m_cell.x] & (~1u << m_cell.y));
            return *this;
        }
        bool operator!=(const Iterator& end) const { return m_cell.x != end.m_cell.x; }

    private:
        const CellSet* m_set;
        Position m_cell;
    };

    void Put(Position cell, bool isIn) {
        if (Has(cell) == isIn) return;
        Rows& rows = m_rows[cell.x];
        rows ^= 1u << cell.y;
        m_columns = (m_columns & ~(1u << cell.x)) | (unsigned{rows != 0} << cell.x);
    }
    bool Has(Position cell) const { return (m_rows[cell.x] >> cell.y & 1) != 0; }
    Rows In(int column) const { return m_rows[column]; }
    // Those that are not empty, the leftmost in the lowest bit.
    Columns FilledColumns() const { return m_columns; }
    void Clear() { *this = CellSet(); }

    Iterator begin() const { return {*this, FirstFrom(0, m_rows[0])}; }
    Iterator end() const { return {*this, {BoardColumns, 0}}; }

private:
    // The first cell among those rows of the column and all columns after it.
    Position FirstFrom(int column, Rows rows) const {
        if (rows != 0) return {column, Top(rows)};
        const unsigned others = m_columns & (~1u << column);
        if (others == 0) return {BoardColumns, 0};
        const int next = std::countr_zero(others);
        return {next, Top(m_rows[next])};
    }

    std::array<Rows, BoardColumns> m_rows{};
    Columns m_columns = 0;
};
