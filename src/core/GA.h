// Reports what the player does: events by name, gains and spends, and the progress through levels. EventCatalogue.cpp
// knows which services hear an event; a new one is entered there.
#pragma once

#include <array>
#include <initializer_list>
#include <string>
#include <string_view>
#include <vector>

#include "core/Analytics.h"

// A name, whole or in parts: `"Gamb:Pop"`, `{"HardScore:", reason}`. The parts are put together only where somebody
// listens; they must live as long as this.
class EventName {
public:
    EventName(const char* whole) : m_parts{whole} {}
    EventName(const std::string& whole) : m_parts{whole} {}
    EventName(std::initializer_list<std::string_view> parts);

    std::string Text() const;

private:
    std::array<std::string_view, 6> m_parts{};
};

class GA {
public:
    enum class Flow : int { Source = 1, Sink };             // a gain, a spend
    enum class Status : int { Start = 1, Complete, Fail };  // of a level
    using Parameters = std::vector<AppAnalytics::Parameter>;

    static void Init();
    // Whether anybody listens. Ask it before a text is put together that only a report needs.
    static bool IsHeard();
    static void LogEvent(const EventName& name);
    static void LogEvent(const EventName& name, int value);
    static void LogEvent(const EventName& name, float value);
    // Only the app's analytics and the social platform take parameters.
    static void LogEvent(const EventName& name, const Parameters& parameters);
    // What only the engine's analytics hears, and not always.
    static void LogToEngine(const EventName& name);
    static void LogResource(Flow flow, const std::string& currency, float amount, const std::string& itemType,
                            const std::string& itemId);
    // Levels of progress that aren't needed stay empty.
    static void LogStage(Status status, const std::string& progression01, const std::string& progression02 = "",
                         const std::string& progression03 = "");
    static void LogPurchase(const EventAnalytics::Purchase& purchase);
    // Tells the service the player's group, and the ranges of coins and stages that the player is in.
    static void ResetCustomDimensions();
};
