/*
 * Runs slow tasks on 64 threads that share one locked queue, which Add fills, Work empties and End
 * closes.
 */
#include "server/Questions.h"

namespace server {

namespace {

// Each lasts seconds where the other side is slow.
constexpr size_t AtOnce = 64, MostWaiting = 100;

}  // namespace

Questions::Questions() {
    while (m_threads.size() < AtOnce) m_threads.emplace_back([this] { Work(); });
}

void Questions::End() {
    {
        std::lock_guard lock(m_mutex);
        m_ends = true;
    }
    m_news.notify_all();
    // Destroying a jthread joins it, so m_ends must be set and announced first, or idle threads
    // would wait for ever.
    m_threads.clear();
}

bool Questions::Add(Question question, std::function<void()> onEnd) {
    {
        std::lock_guard lock(m_mutex);
        if (m_ends || m_entries.size() >= MostWaiting) return false;
        m_entries.push_back({std::move(question), std::move(onEnd)});
    }
    m_news.notify_one();
    return true;
}

void Questions::Work() {
    while (true) {
        std::unique_lock lock(m_mutex);
        m_news.wait(lock, [&] { return m_ends || !m_entries.empty(); });
        if (m_entries.empty()) return;
        Entry entry = std::move(m_entries.front());
        m_entries.pop_front();
        const bool ends = m_ends;
        lock.unlock();
        // Dropping a task that has not run breaks its promise, so a waiting future throws instead
        // of hanging; OnEnd still runs.
        if (ends)
            entry.Ask = {};
        else
            entry.Ask();
        entry.OnEnd();
    }
}

}  // namespace server
