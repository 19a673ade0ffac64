// The pieces of a board that stand on no cell. They are handed out in the order in which they came.
#pragma once

#include <algorithm>
#include <vector>

class LogicBlock;

class BlockPool {
public:
    void Add(LogicBlock* block) {
        if (m_count == m_ring.size()) {
            std::rotate(m_ring.begin(), m_ring.begin() + static_cast<long>(m_first), m_ring.end());
            m_first = 0;
            m_ring.resize(m_ring.size() + Growth);
        }
        m_ring[(m_first + m_count++) % m_ring.size()] = block;
    }
    // Null when there is none.
    LogicBlock* Take() {
        if (m_count == 0) return nullptr;
        LogicBlock* block = m_ring[m_first];
        m_first = (m_first + 1) % m_ring.size();
        --m_count;
        return block;
    }

private:
    static constexpr size_t Growth = 100;

    std::vector<LogicBlock*> m_ring;
    size_t m_first = 0;
    size_t m_count = 0;
};
