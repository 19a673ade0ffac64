/*
 * Holds events back until the service is ready, then sends them one by one from the front of a
 * queue. LogEvent fills it, Update takes from it, and SumbitEvent adds what is known of the player
 * before the event goes to Analytics::App. Only state is atomic: the queue and its times have no
 * lock, so their callers belong on one thread.
 */
#include "core/FireBaseDimension.h"

#include <algorithm>
#include <cmath>

#include "core/GlobalVars.h"
#include "core/PlayerFacts.h"
#include "core/PurchaseFacts.h"
#include "engine/base/Errors.h"
#include "engine/base/Log.h"
#include "engine/base/Time.h"

namespace {

constexpr double SubmitInterval = 5;  // seconds

template <typename Value>
struct Bucket {
    Value most;
    const char* name;
};

// The lower bounds belong to the higher bucket: 4.99 gives 1, 5 gives 2 and 20 gives 3.
int PayBucket(float purchases) {
    if (purchases <= 0) return 0;
    if (purchases < 5) return 1;
    return purchases < 20 ? 2 : 3;
}

const char* AgeBucket(int days) {
    static constexpr Bucket<int> Buckets[] = {{5, "(T0-5)"},       {10, "(T5-10)"},    {20, "(T10-20)"},
                                              {30, "(T20-30)"},    {60, "(T30-60)"},   {120, "(T60-120)"},
                                              {180, "(T120-180)"}, {240, "(T180-240)"}};
    // The first match wins, so the rows must stay in rising order. Their bounds are included: 5
    // days give "(T0-5)", 6 give "(T5-10)" and 241 none of them.
    const auto* bucket = std::ranges::find_if(Buckets, [days](const auto& range) { return days <= range.most; });
    return bucket == std::end(Buckets) ? "(T240+)" : bucket->name;
}

}  // namespace

void FireBaseDimension::LogEvent(std::string name, std::vector<Parameter> parameters) {
    std::ranges::replace(name, ':', '_');
    if (parameters.size() > MostParameters) {
        engine::Log::Error("firebase too many parameters!");
        return;
    }
    m_logRichEvents.push_back({std::move(name), std::move(parameters)});
    // Zero means that no time has been set yet. The stamp lies ahead, so the first event waits
    // longer: queued at 3 seconds, it sets 8, and Update sends it once 13 have passed.
    if (m_lastSumbitTime == 0) m_lastSumbitTime = engine::Time::SinceStart() + SubmitInterval;
}

void FireBaseDimension::Update() {
    if (state != 0) return;
    if (engine::Time::SinceStart() - m_lastSumbitTime > SubmitInterval) {
        // Renewed with an empty queue too, so an event that comes just afterwards waits for the
        // next turn.
        m_lastSumbitTime = engine::Time::SinceStart();
        if (!m_logRichEvents.empty()) {
            Event event = std::move(m_logRichEvents.front());
            m_logRichEvents.pop_front();
            SumbitEvent(event.name, std::move(event.parameters));
        }
    }
    // The exchange returns the old flag, so this runs once until Reset, and not before state is 0.
    if (!std::exchange(m_initMessaging, true)) StartMessaging();
}

void FireBaseDimension::StartMessaging() {
    engine::Guard("push messages", [] {
        // A registration token identifies the device: it is neither kept nor logged.
        Analytics::App->StartMessaging(
            [](const std::string& message) { engine::Log::Info("push message: " + message); }, [] {});
    });
}

void FireBaseDimension::SumbitEvent(const std::string& name, std::vector<Parameter> parameters) {
    const engine::DateTime now = GlobalVars::TimeNow();
    // Without a day of registration the player counts as new, with 0 minutes.
    const engine::DateTime registered = GlobalVars::RegDay == engine::DateTime() ? now : GlobalVars::RegDay.Get();
    const int minutes = static_cast<int>((now - registered).TotalMinutes());
    GlobalVars::PlayMinutes = minutes;
    const int payBucket = PayBucket(PurchaseFacts::Current().InTotal());

    engine::Guard("analytics event", [&] {
        // The flag is set before the call, so a failure isn't tried again with the next event.
        if (!std::exchange(m_hastSetUserType, true)) {
            // A day that has begun counts as whole: 7300 minutes are 5.07 days, so 6, which is
            // "(T5-10)".
            const int days = static_cast<int>(std::ceil(minutes / 60.0 / 24));
            const std::string group = GlobalVars::ABTest != 0 ? "UserB" : "UserA";
            Analytics::App->SetUserProperty("AB", group + "_(P" + std::to_string(payBucket) + ")_" + AgeBucket(days));
        }
        // This and the next two come on top of the caller's parameters, which LogEvent limits to
        // 7, so a queued event leaves with up to 10.
        parameters.push_back({"dimension", std::to_string(GlobalVars::ABTest) + "_" + std::to_string(payBucket)});
        // In minutes, whatever its name says: reports rely on it.
        parameters.push_back({"playdays", int64_t{minutes}});
        parameters.push_back({"stage", int64_t{PlayerFacts::Current().FinishedStageCount()}});
        Analytics::App->LogEvent(name, parameters);
    });
}

void FireBaseDimension::Reset() {
    m_logRichEvents.clear();
    m_lastSumbitTime = 0;
    m_hastSetUserType = m_initMessaging = false;
}
