// What the game reports, for a developer to read as it happens, whether or not a service is there to hear it.
#pragma once

#include <functional>
#include <string>

class EventJournal {
public:
    // Adds a line to the file for each event from now on, before any queue: time, service, name and values.
    static void Open(const std::string& path);
    // Hears each of them, too. None ends it.
    static void SetListener(std::function<void(const std::string& name)> listener);
    static bool IsRead();

    // Callable from any thread.
    static void Note(const std::string& service, const std::string& name, const std::string& values = "");
};
