// Writes the key store's changes to its file, on a thread of its own. What the disk refuses waits and is tried again.
#pragma once

#include <atomic>
#include <chrono>
#include <condition_variable>
#include <filesystem>
#include <memory>
#include <mutex>
#include <thread>

#include "engine/services/KeyStoreFile.h"

namespace engine {

class KeyStoreWriter {
public:
    // Reads what the file holds, or what is left of it.
    KeyStoreWriter(const std::filesystem::path& file, KeyValues& values);

    void Add(KeyChanges changes);
    // Answers whether everything that was added before is on the disk.
    bool Flush();
    // Whether the file is damaged, so that all values must be added for a new one. It asks once.
    bool AsksForAll() { return m_asksForAll.exchange(false); }

private:
    using Clock = std::chrono::steady_clock;

    void Run(const std::stop_token& stop);
    bool TryWrite(const KeyChanges& changes, bool settles);
    void Write(const KeyChanges& changes, bool settles);

    // The thread's own, once it runs.
    std::filesystem::path m_path;
    std::unique_ptr<KeyStoreFile> m_file;  // none while it can't be opened
    bool m_isDamaged = false;
    bool m_hasFailed = false;
    std::atomic<bool> m_asksForAll = false;

    std::mutex m_mutex;
    std::condition_variable_any m_wake, m_flushed;
    KeyChanges m_waiting;
    Clock::time_point m_writeAt = Clock::time_point::max();
    Clock::time_point m_settleAt = Clock::time_point::max();
    bool m_isWritten = true;
    int m_flushesAsked = 0;
    int m_flushesDone = 0;
    std::jthread m_thread;
};

}  // namespace engine
