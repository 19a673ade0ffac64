// Tasks that take long: they wait for somebody elsewhere, or calculate much. They have threads of their own, so that
// nobody waits but who needs what comes of them.
#pragma once

#include <condition_variable>
#include <deque>
#include <functional>
#include <future>
#include <mutex>
#include <string>
#include <thread>
#include <vector>

namespace server {

class LongTasks {
public:
    using Task = std::packaged_task<std::string()>;

    // The threads begin when they are needed.
    LongTasks(size_t atOnce, size_t mostWaiting) : m_atOnce(atOnce), m_mostWaiting(mostWaiting) {}
    ~LongTasks() { End(); }

    // Once, and on any thread, `onEnd` hears whether the task was run. It isn't where too many wait already.
    using Ended = std::function<void(bool wasRun)>;
    void Add(Task task, Ended onEnd);
    // Waits for those that have begun. No others are run.
    void End();

private:
    struct Entry {
        Task Run;
        Ended OnEnd;
    };
    void Work();

    const size_t m_atOnce, m_mostWaiting;
    std::mutex m_mutex;
    std::condition_variable m_news;
    std::deque<Entry> m_entries;
    size_t m_idle = 0;
    bool m_ends = false;
    std::vector<std::jthread> m_threads;
};

}  // namespace server
