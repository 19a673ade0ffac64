// The queue of events for the app's analytics. One leaves every five seconds of engine time, together with what
// describes the player.
#pragma once

#include <atomic>
#include <deque>
#include <string>
#include <vector>

#include "core/Analytics.h"

class FireBaseDimension {
public:
    using Parameter = AppAnalytics::Parameter;
    static constexpr size_t MostParameters = 7;

    // The service's answer at its start: 0 once it can be used. Until then the queue stands still. Written by a thread
    // of the service.
    static inline std::atomic<int> state = 1;

    // Queues an event; every ':' of its name becomes '_'. One with too many parameters is dropped, with an error.
    static void LogEvent(std::string name, std::vector<Parameter> parameters = {});
    // Once a frame.
    static void Update();
    // Sends an event now.
    static void SumbitEvent(const std::string& name, std::vector<Parameter> parameters);
    // Forgets the queue, as a new run would find it.
    static void Reset();

private:
    struct Event {
        std::string name;
        std::vector<Parameter> parameters;
    };

    static void StartMessaging();

    static inline std::deque<Event> m_logRichEvents;
    static inline double m_lastSumbitTime = 0;
    static inline bool m_hastSetUserType = false;
    static inline bool m_initMessaging = false;
};
