#include "server/Cleaner.h"

#include "engine/base/Errors.h"

namespace server {

void Cleaner::Note(engine::DateTime now) {
    const int64_t day = now.Ticks / engine::TimeSpan::PerDay;
    if (m_day.exchange(day) == day) return;
    std::lock_guard lock(m_mutex);
    m_thread = std::jthread(
        [this, now](const std::stop_token& stop) { engine::Guard("clearing old records", [&] { Clean(now, stop); }); });
}

void Cleaner::Clean(engine::DateTime now, const std::stop_token& stop) {
    constexpr int64_t AtOnce = 1000;  // so that nobody waits long for this
    bool isFirst = false;
    m_database.Write([&](Connection& connection) {
        isFirst = connection.Run(
                      "INSERT INTO counters (name, value) VALUES ('day cleared', $1) ON CONFLICT (name) DO UPDATE SET "
                      "value = excluded.value WHERE counters.value <> excluded.value",
                      {now.Ticks / engine::TimeSpan::PerDay}) == 1;
    });
    const int64_t time = now.ToUnixSeconds() * 1000;
    int64_t deleted = isFirst ? AtOnce : 0;
    while (deleted == AtOnce && !stop.stop_requested())
        m_database.Write([&](Connection& connection) {
            deleted = connection.Run(
                "DELETE FROM records WHERE id IN (SELECT id FROM records WHERE expires < $1 LIMIT $2)", {time, AtOnce});
        });
}

}  // namespace server
