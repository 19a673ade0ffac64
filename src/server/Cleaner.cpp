/*
 * Deletes expired records in the background, once for each new day. Note starts a thread on the
 * first call of a day, and Clean works in small batches with long pauses until nothing is left or
 * the thread is told to stop.
 */
#include "server/Cleaner.h"

#include <condition_variable>

#include "engine/base/Errors.h"
#include "engine/base/Time.h"

namespace server {

namespace {

// Ends early where the server does.
void Pause(double seconds, const std::stop_token& stop) {
    std::mutex mutex;
    std::unique_lock lock(mutex);
    std::condition_variable_any never;
    // The condition is never true, so the time or the stop ends the wait.
    never.wait_for(lock, stop, std::chrono::duration<double>(seconds), [] { return false; });
}

}  // namespace

void Cleaner::Note(engine::DateTime now) {
    const int64_t day = now.Ticks / engine::TimeSpan::PerDay;
    // The exchange lets one of several simultaneous callers through.
    if (m_day.exchange(day) == day) return;
    std::lock_guard lock(m_mutex);
    // Assigning a jthread stops the previous one and waits for its end.
    m_thread = std::jthread(
        [this, now](const std::stop_token& stop) { engine::Guard("clearing old records", [&] { Clean(now, stop); }); });
}

void Cleaner::Clean(engine::DateTime now, const std::stop_token& stop) {
    constexpr int64_t AtOnce = 100;  // so that nobody waits long for this
    bool isFirst = false;
    m_database.Write([&](Connection& connection) {
        // Changes a row only if the stored day differs, so a restart on the same day doesn't clear
        // again.
        isFirst = connection.Run(
                      "INSERT INTO counters (name, value) VALUES ('day cleared', $1) ON CONFLICT (name) DO UPDATE SET "
                      "value = excluded.value WHERE counters.value <> excluded.value",
                      {now.Ticks / engine::TimeSpan::PerDay}) == 1;
    });
    const int64_t time = now.ToUnixSeconds() * 1000;
    // A full batch means there may be more; fewer than 100 ends the loop.
    int64_t deleted = isFirst ? AtOnce : 0;
    while (deleted == AtOnce && !stop.stop_requested()) {
        // A batch of 50 milliseconds is followed by a pause of one second.
        const double start = engine::Time::RealTime();
        m_database.Write([&](Connection& connection) {
            deleted = connection.Run(
                "DELETE FROM records WHERE id IN (SELECT id FROM records WHERE expires < $1 LIMIT $2)", {time, AtOnce});
        });
        m_database.Settle();
        // The others' turn, most of the time: they wait for the disk, too.
        Pause(20 * (engine::Time::RealTime() - start), stop);
    }
}

}  // namespace server
