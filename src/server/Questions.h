// Questions to somebody elsewhere, who may take his time. They have threads of their own, so that nobody waits but who
// needs the answer.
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

class Questions {
public:
    using Question = std::packaged_task<std::string()>;

    Questions();
    ~Questions() { End(); }

    // `onEnd` runs in any case, on another thread. Answers false, and forgets both, where too many wait already.
    bool Add(Question question, std::function<void()> onEnd);
    // Waits for those that are being asked; the others get no answer, and no more are taken.
    void End();

private:
    struct Entry {
        Question Ask;
        std::function<void()> OnEnd;
    };
    void Work();

    std::mutex m_mutex;
    std::condition_variable m_news;
    std::deque<Entry> m_entries;
    bool m_ends = false;
    std::vector<std::jthread> m_threads;
};

}  // namespace server
