// A list of handlers that are called in the order they were added, each with its own guard. A handler ends with the
// owner that it is tied to:
//
//     EconomyEvents::CoinsWereSpent.Add(Tied([this](int coins) { … }));
#pragma once

#include <algorithm>
#include <memory>
#include <utility>
#include <vector>

#include "engine/base/Errors.h"
#include "engine/base/Life.h"

namespace engine {

template <typename... Args>
class Event {
public:
    using Handler = Callback<void(Args...)>;

    // Answers an id for Remove. A handler added while the event fires waits for the next time.
    int Add(Handler handler) {
        m_list->Tidy();
        m_list->entries.push_back(std::make_unique<Entry>(Entry{++m_list->lastId, std::move(handler)}));
        return m_list->lastId;
    }
    // A handler removed while the event fires is not called any more. An unknown id does nothing.
    void Remove(int id) {
        for (const auto& entry : m_list->entries)
            if (entry->id == id) entry->id = 0;
        m_list->Tidy();
    }
    void Clear() {
        for (const auto& entry : m_list->entries) entry->id = 0;
        m_list->Tidy();
    }
    bool Empty() const { return std::ranges::all_of(m_list->entries, List::IsOver); }

    void operator()(Args... args) const {
        const std::shared_ptr<List> list = m_list;  // a handler may destroy the event's owner
        ++list->firing;
        for (size_t i = 0, count = list->entries.size(); i < count; ++i) {
            const Entry& entry = *list->entries[i];
            if (!List::IsOver(list->entries[i])) Guard("event", [&] { entry.handler(args...); });
        }
        --list->firing;
        list->Tidy();
    }

private:
    struct Entry {
        int id;  // 0 once removed
        Handler handler;
    };
    struct List {
        std::vector<std::unique_ptr<Entry>> entries;
        int lastId = 0;
        int firing = 0;

        static bool IsOver(const std::unique_ptr<Entry>& entry) { return entry->id == 0 || entry->handler.Ended(); }
        void Tidy() {
            if (firing == 0) std::erase_if(entries, IsOver);
        }
    };
    std::shared_ptr<List> m_list = std::make_shared<List>();
};

}  // namespace engine
