// A list of handlers that are called in the order they were added, each with its own guard.
#pragma once

#include <algorithm>
#include <functional>
#include <memory>
#include <utility>
#include <vector>

#include "engine/base/Errors.h"

namespace engine {

template <typename... Args>
class Event {
public:
    using Handler = std::function<void(Args...)>;

    // Answers an id for Remove. A handler added while the event fires waits for the next time.
    int Add(Handler handler) {
        m_entries.push_back(std::make_shared<Entry>(Entry{++m_lastId, std::move(handler)}));
        return m_lastId;
    }
    // A handler removed while the event fires is not called any more. An unknown id does nothing.
    void Remove(int id) {
        const auto found = std::find_if(m_entries.begin(), m_entries.end(), [&](const auto& e) { return e->id == id; });
        if (found == m_entries.end()) return;
        (*found)->id = 0;
        m_entries.erase(found);
    }
    void Clear() {
        for (const auto& entry : m_entries) entry->id = 0;
        m_entries.clear();
    }
    bool Empty() const { return m_entries.empty(); }

    void operator()(Args... args) const {
        const std::vector<std::shared_ptr<Entry>> entries = m_entries;
        for (const auto& entry : entries)
            if (entry->id != 0) Guard("event", [&] { entry->handler(args...); });
    }

private:
    struct Entry {
        int id;
        Handler handler;
    };
    std::vector<std::shared_ptr<Entry>> m_entries;
    int m_lastId = 0;
};

}  // namespace engine
