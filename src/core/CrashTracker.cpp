/*
 * Numbers each step and hands it to the event journal and the crash service, both under Guard, so
 * that a failure there doesn't stop the caller.
 */
#include "core/CrashTracker.h"

#include <mutex>

#include "core/Analytics.h"
#include "core/EventJournal.h"
#include "engine/base/Errors.h"
#include "engine/base/Log.h"

namespace {

std::mutex s_mutex;
int s_numCode = 0;

}  // namespace

void CrashTracker::Track(const std::string& key) {
    if (key.find_first_not_of(" \t\r\n\v\f") == std::string::npos) {
        engine::Log::Error("Please call track Begin!");
        return;
    }
    engine::Guard("crash breadcrumb", [&] {
        // Held until the number has risen, so that two threads can't share one or note their steps
        // out of order.
        std::lock_guard lock(s_mutex);
        const std::string number = std::to_string(s_numCode);
        EventJournal::Note("steps", number + "_" + key);
        Analytics::App->SetCrashKey(number + "_" + key, number);
        ++s_numCode;
    });
}

void CrashTracker::SetUserId(const std::function<std::string()>& id) {
    engine::Guard("crash user", [&] { Analytics::App->SetCrashUserId(id); });
}
