// Every event that the game reports, and who hears it.
#pragma once

#include <string_view>

#include "core/GameEnviroment.h"

// The services of Analytics.h, to be combined.
namespace Hearer {
enum : unsigned { Nobody = 0, Events = 1, Engine = 2, App = 4, Social = 8, Installs = 16 };
}

// A '*' stands for any part of a name.
struct EventRow {
    std::string_view Name;
    unsigned Always = Hearer::Nobody;
    unsigned WhileReporting = Hearer::Nobody;  // hear it only while the build setting EnableGA is on
    // Where the engine's analytics knows it by another name, and what it calls the value; without that it gets none.
    std::string_view EngineName{};
    std::string_view EngineValue{};
    // A feature without which the engine's analytics hears nothing of it.
    bool GameEnviroment::*EngineNeeds = nullptr;

    // Those that hear it now.
    unsigned Hearers() const;
};

struct EventCatalogue {
    // The event's row among those for one of these services; null, and logged as missing, where nobody has entered it.
    static const EventRow* Find(std::string_view name, unsigned hearers);
};
