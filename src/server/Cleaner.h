// Deletes what has run out, once a day, at the server that gets the day's first request.
#pragma once

#include <atomic>
#include <mutex>
#include <thread>

#include "engine/base/DateTime.h"
#include "server/Database.h"

namespace server {

class Cleaner {
public:
    explicit Cleaner(Database& database) : m_database(database) {}

    // Every request tells its time; the work itself runs on a thread of its own.
    void Note(engine::DateTime now);

private:
    void Clean(engine::DateTime now, const std::stop_token& stop);

    Database& m_database;
    std::atomic<int64_t> m_day = 0;
    std::mutex m_mutex;
    std::jthread m_thread;
};

}  // namespace server
