// Numbered breadcrumbs for crash reports: they show the last steps that the application passed.
#pragma once

#include <functional>
#include <string>

class CrashTracker {
public:
    // Leaves the next breadcrumb. Callable from any thread.
    static void Track(const std::string& key);
    // The function answers the id when a service wants it.
    static void SetUserId(const std::function<std::string()>& id);
};
