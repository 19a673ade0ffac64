// Components that are advanced each frame, in the order they began to run. They may come and go while the list is
// walked: new ones wait for the next walk.
#pragma once

#include <cstddef>
#include <vector>

namespace engine {

class Component;

// `Place` is where a component keeps its index in the list, -1 outside.
template <typename T, int Component::*Place>
class RunList {
public:
    void Add(T& item) {
        int& index = item.*Place;
        if (index >= 0) return;
        index = static_cast<int>(m_items.size());
        m_items.push_back(&item);
    }
    void Remove(T& item) {
        int& index = item.*Place;
        if (index < 0) return;
        m_items[index] = nullptr;
        index = -1;
        m_hasHoles = true;
    }

    template <typename Step>
    void Each(Step&& step) {
        if (m_hasHoles && !m_walking) Close();
        const bool outer = !m_walking;
        m_walking = true;
        const std::size_t count = m_items.size();
        for (std::size_t i = 0; i < count; ++i)
            if (T* item = m_items[i]) step(*item);
        if (outer) m_walking = false;
    }

private:
    void Close() {
        std::size_t next = 0;
        for (T* item : m_items) {
            if (item == nullptr) continue;
            item->*Place = static_cast<int>(next);
            m_items[next++] = item;
        }
        m_items.resize(next);
        m_hasHoles = false;
    }

    std::vector<T*> m_items;
    bool m_hasHoles = false, m_walking = false;
};

}  // namespace engine
