#include "server/LongTasks.h"

namespace server {

LongTasks::LongTasks(int atOnce, size_t mostWaiting) : m_mostWaiting(mostWaiting) {
    for (int i = 0; i < atOnce; ++i) m_threads.emplace_back([this] { Work(); });
}

void LongTasks::End() {
    {
        std::lock_guard lock(m_mutex);
        m_ends = true;
    }
    m_news.notify_all();
    m_threads.clear();
}

bool LongTasks::Add(Task task, std::function<void()> onEnd) {
    {
        std::lock_guard lock(m_mutex);
        if (m_ends || m_entries.size() >= m_mostWaiting) return false;
        m_entries.push_back({std::move(task), std::move(onEnd)});
    }
    m_news.notify_one();
    return true;
}

void LongTasks::Work() {
    while (true) {
        std::unique_lock lock(m_mutex);
        m_news.wait(lock, [&] { return m_ends || !m_entries.empty(); });
        if (m_entries.empty()) return;
        Entry entry = std::move(m_entries.front());
        m_entries.pop_front();
        const bool ends = m_ends;
        lock.unlock();
        if (ends)
            entry.Run = {};
        else
            entry.Run();
        entry.OnEnd();
    }
}

}  // namespace server
