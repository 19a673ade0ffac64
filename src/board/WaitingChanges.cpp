/*
 * Keeps the stacks of waiting changes as linked lists inside one vector: m_tops holds each cell's
 * newest entry, and below leads to the next older one. Places given up are chained through below
 * too, so Push takes those before it grows the vector.
 */
#include "board/WaitingChanges.h"

namespace {

// Bombs in a bunch set each other off again and again. More changes than these ask the heap for room.
constexpr size_t Room = 16384;

}  // namespace

WaitingChanges::WaitingChanges() {
    m_entries.reserve(Room);
    Clear();
}

void WaitingChanges::Clear() {
    for (auto& column : m_tops) column.fill(None);
    m_cells.Clear();
    m_entries.clear();
    m_firstFree = None;
    m_count = 0;
}

void WaitingChanges::Push(const DelayProceedGrid& change) {
    int place = m_firstFree;
    if (place == None) {
        place = static_cast<int>(m_entries.size());
        m_entries.emplace_back();
    } else {
        m_firstFree = m_entries[place].below;
    }
    int& top = m_tops[change.x][change.y];
    m_entries[place] = {change, top};
    top = place;
    m_cells.Put({change.x, change.y}, true);
    ++m_count;
    m_nextTime = std::min(m_nextTime, change.startTime);
}

DelayProceedGrid WaitingChanges::Pop(Position cell) {
    int& top = m_tops[cell.x][cell.y];
    Entry& entry = m_entries[top];
    const DelayProceedGrid change = entry.change;
    const int place = std::exchange(top, entry.below);
    // The entry's link is read into top first, and only then reused for the chain of free places.
    entry.below = std::exchange(m_firstFree, place);
    m_cells.Put(cell, top != None);
    if (--m_count == 0) Clear();
    return change;
}
