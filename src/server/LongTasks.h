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

    LongTasks(int atOnce, size_t mostWaiting);
    ~LongTasks() { End(); }

    // `onEnd` runs in any case, on another thread. Answers false, and forgets both, where too many wait already.
    bool Add(Task task, std::function<void()> onEnd);
    // Waits for those that have begun; nothing comes of the others, and no more are taken.
    void End();

private:
    struct Entry {
        Task Run;
        std::function<void()> OnEnd;
    };
    void Work();

    const size_t m_mostWaiting;
    std::mutex m_mutex;
    std::condition_variable m_news;
    std::deque<Entry> m_entries;
    bool m_ends = false;
    std::vector<std::jthread> m_threads;
};

}  // namespace server
