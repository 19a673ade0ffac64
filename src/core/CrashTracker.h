// Numbered breadcrumbs for crash reports: they show the last steps that the application passed.
#pragma once

#include <string>

class CrashTracker {
public:
    // Leaves the next breadcrumb. Callable from any thread.
    static void Track(const std::string& key);
    static void SetUserId(const std::string& id);
};
