#include "core/Timer.h"

#include <list>

#include "engine/base/Errors.h"
#include "engine/base/Log.h"
#include "engine/base/Time.h"

namespace {

struct DelayAction {
    double startTime = 0;                // of a timed call
    engine::Callback<bool()> condition;  // of a conditional call
    engine::Call action;                 // may be missing where the condition does the work
};

// A list, since a condition may add calls while it is walked.
std::list<DelayAction> s_delayActions;
std::array<int64_t, 100> s_ticker{};

int64_t TickCount() {
    return static_cast<int64_t>(engine::Time::RealTime() * 1000);
}

int64_t& Tick(int slot) {
    if (slot < 0 || slot >= static_cast<int>(s_ticker.size())) throw engine::Error("no such ticker");
    return s_ticker[slot];
}

}  // namespace

void Timer::AddDelayFunc(double seconds, engine::Call action) {
    if (seconds == 0) {
        if (action) action();
        return;
    }
    s_delayActions.push_back({s_currentTime + seconds, nullptr, std::move(action)});
}

void Timer::AddDelayFunc(engine::Callback<bool()> condition, engine::Call action) {
    s_delayActions.push_back({0, std::move(condition), std::move(action)});
}

void Timer::AddIntervalFunc(engine::Callback<bool()> condition) {
    AddDelayFunc(std::move(condition), nullptr);
}

void Timer::Advance(double seconds) {
    s_currentGameTime += seconds;
    s_deltaGameTime = seconds;
    s_currentTime += seconds;
    s_deltaTime = seconds;
}

void Timer::Update() {
    for (auto entry = s_delayActions.begin(); entry != s_delayActions.end();) {
        if (entry->condition.Ended() || entry->action.Ended()) {
            entry = s_delayActions.erase(entry);
            continue;
        }
        bool isDue = false;
        if (entry->condition) {
            // A condition that throws would be asked again every frame, so it is dropped.
            if (!engine::Guard("delayed call", [&] { isDue = entry->condition(); })) {
                entry = s_delayActions.erase(entry);
                continue;
            }
        } else {
            isDue = s_currentTime > entry->startTime;
        }
        if (!isDue) {
            ++entry;
            continue;
        }
        const engine::Call action = std::move(entry->action);
        s_delayActions.erase(entry);
        if (action) engine::Guard("delayed call", action);
        return;
    }
}

void Timer::Reset() {
    s_delayActions.clear();
    s_currentTime = s_currentGameTime = s_deltaTime = s_deltaGameTime = 0;
}

void Timer::StartTicker(int slot) {
    Tick(slot) = TickCount();
}

void Timer::LogTick(int slot, std::string_view label) {
    engine::Log::Info("LogTick: " + std::string(label) + " takes " + std::to_string(TickCount() - Tick(slot)));
    Tick(slot) = TickCount();
}
