/*
 * Runs queued tasks on threads that Add starts on demand and Work keeps busy; one mutex guards the
 * queue and the counts.
 */
#include "server/LongTasks.h"

namespace server {

void LongTasks::End() {
    {
        std::lock_guard lock(m_mutex);
        m_ends = true;
    }
    m_news.notify_all();
    // Clearing joins the threads. The lock must be free by then, as they need it to finish.
    m_threads.clear();
}

void LongTasks::Add(Task task, Ended onEnd) {
    std::unique_lock lock(m_mutex);
    if (m_ends || m_entries.size() >= m_mostWaiting) {
        lock.unlock();
        return onEnd(false);
    }
    m_entries.push_back({std::move(task), std::move(onEnd)});
    // A thread is added when more tasks wait than threads are idle.
    if (m_entries.size() > m_idle && m_threads.size() < m_atOnce) m_threads.emplace_back([this] { Work(); });
    m_news.notify_one();
}

void LongTasks::Work() {
    while (true) {
        std::unique_lock lock(m_mutex);
        ++m_idle;
        m_news.wait(lock, [&] { return m_ends || !m_entries.empty(); });
        --m_idle;
        if (m_entries.empty()) return;
        Entry entry = std::move(m_entries.front());
        m_entries.pop_front();
        // After End, tasks still queued are taken out without being run, so that each onEnd is
        // called.
        const bool runs = !m_ends;
        lock.unlock();
        if (runs) entry.Run();
        entry.OnEnd(runs);
    }
}

}  // namespace server
