/*
 * Turns what happens to ads into events for analytics, campaigns and the crash tracker. The counts
 * and first times behind them are Stored values, so they outlast a session. Played keeps the
 * counts of the day by the date of the last play, while Watched counts rewarded videos separately
 * by the day of the year. Error limits how often video errors reach the second log, with a time
 * that the caller holds.
 */
#include "ads/AdReports.h"

#include "core/Attribution.h"
#include "core/CrashTracker.h"
#include "core/GA.h"
#include "core/GlobalVars.h"
#include "core/Stored.h"
#include "engine/base/Time.h"

namespace {

Stored<int> s_firstClick{"Track_ClickAD"}, s_firstVideo{"Track_ViewVideoAd"};
Stored<int> s_nextClick{"FireBaseAdClick", 1};
Stored<engine::DateTime> s_firstClickTime{"FirstClickTime"};
Stored<engine::DateTime> s_lastPlay{"FireBaseLastPlayAdsTime"};
// Of today.
Stored<int> s_plays{"FireBaseAdsPlayCount"}, s_inserts{"FireBaseAdsInsertPlayCount"},
    s_videos{"FireBaseAdsVideoPlayCount"};
// Videos with a reward, and the day of the year that they belong to.
Stored<int> s_rewards{"WATCH_ADS_TIMES"}, s_rewardDay{"LAST_WATCH_DATE"};

void BeginDay(engine::DateTime now) {
    // Compares with the last play, so Played has to call this before it moves s_lastPlay to now;
    // otherwise the counts would never start again at zero.
    if (s_lastPlay.Get().Date() == now.Date()) return;
    for (Stored<int>* count : {&s_plays, &s_inserts, &s_videos}) *count = 0;
}

std::string BandOf(int count) {
    // Each pair holds the highest count of its band, in rising order, and the first that fits
    // wins: 4 is above 2 but not above 5, so it gives "3_5", and 21 falls through to "20_more".
    constexpr std::pair<int, const char*> Bands[] = {{1, "1"}, {2, "2"}, {5, "3_5"}, {10, "6_10"}, {20, "11_20"}};
    for (const auto& [last, name] : Bands)
        if (count <= last) return name;
    return "20_more";
}

// The fifth video of a day is an event of its own.
void CountForCampaigns() {
    constexpr int Reported = 5;
    Attribution::Track("WatchVideo");
    Attribution::Track("WatchAd");
    const int today = GlobalVars::TimeNow().DayOfYear();
    if (s_rewardDay != today) s_rewards = 0;
    s_rewardDay = today;
    // The test is for equality and the count goes on, so the sixth video of the day doesn't report
    // again.
    if (++s_rewards == Reported) Attribution::Track("WatchFiveVideos");
}

}  // namespace

void AdReports::Design(const std::string& event) {
    GA::LogEvent({"HestorNewAds:", event});
}

void AdReports::Error(const std::string& network, AdType type, double& last) {
    constexpr double VideoSpace = 300;
    const EventName name{"HestorNewAds:", network, ":Error_", NameOf(type)};
    GA::LogEvent(name);
    const double now = engine::Time::SinceStart();
    // With the last one at 1000 seconds, a video error at 1300 is held back and one at 1301
    // passes. Those held back leave `last` alone, so a steady run of errors can't put off the next
    // report forever. Other types pass each time.
    if (type == AdType::Video && now - last <= VideoSpace) return;
    GA::LogToEngine(name);
    last = now;
}

void AdReports::Clicked(AdType type) {
    if (type == AdType::Video && s_firstClick == 0) s_firstClick = 1;
    // The count starts at 1, so 1 means that there was no click yet; the time has to be kept
    // before the count moves on.
    if (s_nextClick == 1) s_firstClickTime = GlobalVars::TimeNow();
    ++s_nextClick;
    GA::LogEvent("AdClick", {{"click", int64_t{s_nextClick.Get()}}, {"type", std::string(NameOf(type))}});
    CrashTracker::Track("Click");
}

void AdReports::Played(AdType type) {
    const engine::DateTime now = GlobalVars::TimeNow();
    BeginDay(now);
    s_lastPlay = now;
    ++s_plays;
    // Banners and natives enter only the total of the day.
    if (type != AdType::Insert && type != AdType::Video) return;
    const bool isVideo = type == AdType::Video;
    // The count already includes this play, so the first video of a day is reported as
    // "WatchVideoAds1".
    const int count = ++(isVideo ? s_videos : s_inserts);
    GA::LogEvent((isVideo ? "WatchVideoAds" : "WatchInsertAds") + BandOf(count));
    CrashTracker::Track(isVideo ? "VideoPlay" : "InsertPlay");
}

void AdReports::Watched() {
    // Has to come before the return below, which ends every call after the player's first video.
    CountForCampaigns();
    if (s_firstVideo != 0) return;
    s_firstVideo = 1;
    GA::LogEvent("AdView");
    Attribution::Track("FirstVideo");
}

void AdReports::WatchedForNothing() {
    GA::LogEvent("WatchVideoNoReward");
}
