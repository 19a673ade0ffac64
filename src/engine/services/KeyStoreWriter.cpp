#include "engine/services/KeyStoreWriter.h"

#include "engine/base/Log.h"
#include "engine/services/Sqlite.h"

namespace engine {

namespace {

constexpr std::chrono::seconds RetryAfter{1};
// Changes that nothing follows are made safe from the machine's end too.
constexpr std::chrono::seconds SettleAfter{2};
constexpr auto Never = std::chrono::steady_clock::time_point::max();

bool IsDamage(const std::exception& error) {
    const auto* failure = dynamic_cast<const Sqlite::Failure*>(&error);
    return failure != nullptr && failure->Damaged;
}

}  // namespace

KeyStoreWriter::KeyStoreWriter(const std::filesystem::path& file, KeyValues& values) : m_path(file) {
    try {
        m_file = std::make_unique<KeyStoreFile>(file);
        values = m_file->Read();
    } catch (const std::exception& error) {
        m_isDamaged = m_asksForAll = IsDamage(error);
        Log::Error(std::string(m_isDamaged ? "a damaged file is replaced by what is left of it: "
                                           : "the game goes on from memory until its store can be written: ") +
                   error.what());
        m_hasFailed = !m_isDamaged;
        m_file.reset();
        Guard("key store", [&] { values = KeyStoreFile::Salvage(file); });
    }
    m_thread = std::jthread([this](std::stop_token stop) { Run(stop); });
}

void KeyStoreWriter::Add(KeyChanges changes) {
    std::lock_guard lock(m_mutex);
    if (m_writeAt == Never) m_writeAt = Clock::now();
    m_waiting.Merge(std::move(changes));
    m_wake.notify_one();
}

bool KeyStoreWriter::Flush() {
    std::unique_lock lock(m_mutex);
    const int flush = ++m_flushesAsked;
    m_wake.notify_one();
    m_flushed.wait(lock, [&] { return m_flushesDone >= flush; });
    return m_isWritten;
}

void KeyStoreWriter::Run(const std::stop_token& stop) {
    std::unique_lock lock(m_mutex);
    while (true) {
        const Clock::time_point next = std::min(m_writeAt, m_settleAt);
        const auto isDue = [&] {
            return m_flushesAsked != m_flushesDone || Clock::now() >= std::min(m_writeAt, m_settleAt);
        };
        m_wake.wait_until(lock, stop, next, isDue);
        if (stop.stop_requested()) return;
        if (!isDue()) continue;

        KeyChanges changes = std::exchange(m_waiting, {});
        const int flush = m_flushesAsked;
        const bool settles = flush != m_flushesDone || Clock::now() >= m_settleAt;
        lock.unlock();
        const bool isDone = TryWrite(changes, settles);
        lock.lock();
        if (isDone) {
            m_writeAt = m_waiting.Empty() ? Never : Clock::now();
            m_settleAt = settles ? Never : std::min(m_settleAt, Clock::now() + SettleAfter);
        } else {
            // They stay below what has come since.
            changes.Merge(std::exchange(m_waiting, {}));
            m_waiting = std::move(changes);
            m_writeAt = Clock::now() + RetryAfter;
            m_settleAt = Never;
        }
        m_isWritten = isDone;
        m_flushesDone = flush;
        m_flushed.notify_all();
    }
}

bool KeyStoreWriter::TryWrite(const KeyChanges& changes, bool settles) {
    if (m_isDamaged && !changes.AreAll) return false;
    try {
        Write(changes, settles);
        if (m_file && std::exchange(m_hasFailed, false)) Log::Info("the key store is written again");
        return true;
    } catch (const std::exception& error) {
        if (IsDamage(error)) {
            Log::Error(std::string("a damaged file is replaced: ") + error.what());
            m_isDamaged = m_asksForAll = true;
            m_file.reset();
        } else if (!std::exchange(m_hasFailed, true)) {
            Log::Error(std::string("the game goes on from memory: ") + error.what());
        }
    }
    return false;
}

void KeyStoreWriter::Write(const KeyChanges& changes, bool settles) {
    if (m_isDamaged) {
        KeyStoreFile::Replace(m_path, changes.Values);
        m_isDamaged = false;
        return;
    }
    if (changes.Empty() && !m_file) return;
    if (!m_file) m_file = std::make_unique<KeyStoreFile>(m_path);
    m_file->Write(changes);
    if (settles) m_file->Settle();
}

}  // namespace engine
