// The log: two levels, to the standard error stream and to whoever listens.
#pragma once

#include <functional>
#include <string>
#include <string_view>

namespace engine::Log {

enum class Level { Info, Error };

void Info(std::string_view message);
void Error(std::string_view message);

// Logs an error the first time only that this message comes; for what is missing and asked for every frame.
void ErrorOnce(std::string_view message);

// The same for what somebody has misspelt in the program's own files, such as a name that nothing has: a script that
// plays the program fails there.
void Missing(std::string_view message);
// What was missing since the last call, a line each.
std::string TakeMissing();

// Replaces the sink (tests read what was logged); an empty function restores the standard error stream.
// Messages from other threads come one at a time.
void SetSink(std::function<void(Level, std::string_view)> sink);

}  // namespace engine::Log
