// The changes of cells that wait for their time: a stack for each cell, the newest on top. All stacks share one store,
// so that a running level asks nothing of the heap.
#pragma once

#include <array>
#include <vector>

#include "board/BoardGeometry.h"
#include "board/CellSet.h"

class LogicBlock;

struct DelayProceedGrid {
    int x = 0;
    int y = 0;
    double startTime = 0;         // board time
    LogicBlock* block = nullptr;  // the piece whose eat caused it, if one did
};

class WaitingChanges {
public:
    WaitingChanges();

    bool Empty() const { return m_count == 0; }
    void Push(const DelayProceedGrid& change);
    // The cells with changes.
    const CellSet& Cells() const { return m_cells; }
    // The newest change of such a cell. The next push may move it.
    const DelayProceedGrid& Top(Position cell) const { return m_entries[m_tops[cell.x][cell.y]].change; }
    // Takes the newest change off the cell's stack.
    DelayProceedGrid Pop(Position cell);
    void Clear();

    // Puts another piece in the place of each that a change names.
    template <typename Replacement>
    void ReplaceBlocks(Replacement replacement) {
        for (const auto& column : m_tops)
            for (int place : column)
                for (; place != None; place = m_entries[place].below)
                    if (LogicBlock*& block = m_entries[place].change.block) block = replacement(block);
    }

private:
    static constexpr int None = -1;

    struct Entry {
        DelayProceedGrid change;
        int below = None;  // in the cell's stack, or among the free entries
    };

    std::vector<Entry> m_entries;
    std::array<std::array<int, BoardRows>, BoardColumns> m_tops{};
    CellSet m_cells;
    int m_firstFree = None;
    int m_count = 0;
};
