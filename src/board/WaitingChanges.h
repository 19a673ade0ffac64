// The changes of cells that wait for their time: a stack for each cell, the newest on top. All stacks share one store,
// so that a running level asks nothing of the heap.
#pragma once

#include <algorithm>
#include <array>
#include <vector>

#include "board/BoardState.h"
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
    // Makes the newest change of each cell that is due by then; one that waits below a later one waits for that too.
    template <typename Process>
    void MakeDue(double now, Process make) {
        if (now <= m_nextTime) return;
        m_nextTime = Never;
        for (const Position cell : m_cells) {
            // Off the stack first: what changes may put new ones on it.
            if (now > TopTime(cell)) make(Pop(cell));
            if (m_cells.Has(cell)) m_nextTime = std::min(m_nextTime, TopTime(cell));
        }
    }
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

    double TopTime(Position cell) const { return m_entries[m_tops[cell.x][cell.y]].change.startTime; }
    // Takes the newest change off the cell's stack.
    DelayProceedGrid Pop(Position cell);

    struct Entry {
        DelayProceedGrid change;
        int below = None;  // in the cell's stack, or among the free entries
    };

    std::vector<Entry> m_entries;
    std::array<std::array<int, BoardRows>, BoardColumns> m_tops{};
    CellSet m_cells;
    int m_firstFree = None;
    int m_count = 0;
    double m_nextTime = Never;  // until then none is due
};
