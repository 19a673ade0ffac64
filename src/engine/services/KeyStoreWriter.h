// Writes the key store's changes to its file, on a thread of its own. What the disk refuses waits and is tried again.
// Another record may come into the file's place: with a disk that is mounted late, or from another device, where the
// folder is kept in step. The one that is further stays there, as a whole, and the game can go on from it.
#pragma once

#include <atomic>
#include <chrono>
#include <condition_variable>
#include <filesystem>
#include <memory>
#include <mutex>
#include <string>
#include <thread>
#include <vector>

#include "engine/services/KeyStoreFile.h"

namespace engine {

class KeyStoreWriter {
public:
    // Reads what the file holds, or what is left of it. The numbers under those keys tell how far a record is, the
    // first one before the others.
    KeyStoreWriter(const std::filesystem::path& file, std::vector<std::string> progressKeys, KeyValues& values);
    // Begins with what stands there now.
    std::unique_ptr<KeyStoreWriter> Anew(KeyValues& values) const {
        return std::make_unique<KeyStoreWriter>(m_path, m_progressKeys, values);
    }

    void Add(KeyChanges changes);
    // Answers whether everything that was added before is on the disk.
    bool Flush();
    // Whether all values must be added, for a new file. It asks once.
    bool AsksForAll() { return m_asksForAll.exchange(false); }
    // Whether a record that is further has come. It tells once, and stores nothing any more.
    bool HasOther() { return m_hasOther.exchange(false); }
    // Whether what was added last could not be written.
    bool HasFailed() const { return m_hasFailed; }

private:
    using Clock = std::chrono::steady_clock;

    void Run(const std::stop_token& stop);
    void AskForAll();
    void LeaveMovedFile();
    bool TryWrite(const KeyChanges& changes, bool settles);
    void Write(const KeyChanges& changes, bool settles);
    void WriteNew(const KeyValues& values);
    // Throws where the other record is further.
    void Meet(const KeyValues& other, const KeyValues& own);

    const std::filesystem::path m_path;
    const std::vector<std::string> m_progressKeys;

    // The thread's own, once it runs.
    std::unique_ptr<KeyStoreFile> m_file;  // none while it can't be opened
    bool m_needsAll = false;               // for a new file
    bool m_hasBegunAnew = false;           // nothing could be read, so any record is further
    bool m_isBehind = false;               // one that is further has come
    std::atomic<bool> m_hasFailed = false;
    std::atomic<bool> m_asksForAll = false;
    std::atomic<bool> m_hasOther = false;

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
