/*
 * Hands a reported event to the listener, if one is set, and appends it to the file, if one is
 * open, both under one mutex. The atomic s_isRead tells whether there is either, so that Note
 * takes no lock where nobody reads.
 */
#include "core/EventJournal.h"

#include <atomic>
#include <fstream>
#include <mutex>

#include "engine/base/Errors.h"
#include "engine/base/Time.h"

namespace {

std::mutex s_journalMutex;
std::ofstream s_file;
std::function<void(const std::string&)> s_listener;
std::atomic<bool> s_isRead = false;

}  // namespace

void EventJournal::Open(const std::string& path) {
    std::lock_guard lock(s_journalMutex);
    s_file = std::ofstream(path, std::ios::app);
    if (!s_file) throw engine::Error("events can't be written to " + path);
    s_isRead = true;
}

void EventJournal::SetListener(std::function<void(const std::string& name)> listener) {
    std::lock_guard lock(s_journalMutex);
    s_listener = std::move(listener);
    s_isRead = s_listener || s_file.is_open();
}

bool EventJournal::IsRead() {
    return s_isRead;
}

void EventJournal::Note(const std::string& service, const std::string& name, const std::string& values) {
    if (!s_isRead) return;
    std::lock_guard lock(s_journalMutex);
    // Runs under the lock, which isn't recursive: a listener must not call Note, Open or
    // SetListener itself.
    if (s_listener) s_listener(name);
    if (!s_file.is_open()) return;
    // To the end, so that nothing is missing after a crash.
    s_file << engine::Time::Now().ToIso() << '\t' << service << '\t' << name << (values.empty() ? "" : "\t") << values
           << std::endl;
}
