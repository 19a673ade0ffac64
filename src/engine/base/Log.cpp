/*
 * Every message ends up in one writer, which hands it to the sink if one is set and otherwise
 * prints it to the standard error stream. One mutex covers the sink, the set of messages already
 * seen and the text collected for the caller of TakeMissing. The calls that report a message once
 * check the set first and then write like the others.
 */
#include "engine/base/Log.h"

#include <cstdio>
#include <mutex>
#include <unordered_set>

#include "engine/base/Errors.h"

namespace engine {

namespace {

struct LogState {
    std::mutex mutex;
    std::function<void(Log::Level, std::string_view)> sink;
    std::unordered_set<std::string> onceMessages;
    std::string missing;
};

// Made at the first call, so a static object elsewhere can log while it is being constructed.
LogState& TheLog() {
    static LogState state;
    return state;
}

// The lock is held while the sink runs and is not recursive, so a sink must not log or replace
// itself.
void Write(Log::Level level, std::string_view message) {
    std::lock_guard lock(TheLog().mutex);
    if (TheLog().sink) {
        TheLog().sink(level, message);
        return;
    }
    // A string_view need not end in a zero byte, hence the explicit length.
    std::fprintf(stderr, "%s%.*s\n", level == Log::Level::Error ? "error: " : "", static_cast<int>(message.size()),
                 message.data());
}

}  // namespace

void Log::Info(std::string_view message) {
    Write(Level::Info, message);
}

void Log::Error(std::string_view message) {
    Write(Level::Error, message);
}

void Log::ErrorOnce(std::string_view message) {
    {
        // This lock must end before Write, which takes the same mutex.
        std::lock_guard lock(TheLog().mutex);
        if (!TheLog().onceMessages.emplace(message).second) return;
    }
    Write(Level::Error, message);
}

void Log::Missing(std::string_view message) {
    {
        std::lock_guard lock(TheLog().mutex);
        if (!TheLog().onceMessages.emplace(message).second) return;
        (TheLog().missing += message) += '\n';
    }
    Write(Level::Error, message);
}

std::string Log::TakeMissing() {
    std::lock_guard lock(TheLog().mutex);
    // Only the text is emptied; the set stays, so a message taken once is not collected again.
    return std::exchange(TheLog().missing, {});
}

void Log::SetSink(std::function<void(Level, std::string_view)> sink) {
    std::lock_guard lock(TheLog().mutex);
    TheLog().sink = std::move(sink);
}

void LogCurrentException(std::string_view where) {
    std::string message(where);
    try {
        // Throwing again recovers the exception's type; with none being handled, this would end
        // the program.
        throw;
    } catch (const std::exception& exception) {
        message += ": ";
        message += exception.what();
    } catch (...) {
        message += ": unknown exception";
    }
    Log::Error(message);
}

}  // namespace engine

// Graphics drivers keep memory until the end, and free some in a way of their own: a build with -DSANITIZE=ON leaves
// both alone. It stands here because every program logs.
#ifdef __SANITIZE_ADDRESS__
extern "C" const char* __asan_default_options() {
    return "detect_leaks=0:alloc_dealloc_mismatch=0";
}
#endif
