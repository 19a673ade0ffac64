/*
 * Keeps the hearts in stored values and lets them return by clock arithmetic, not by a timer.
 * RefreshHeart turns the time since GetHeartTime into hearts and moves that moment on by the time
 * it has paid for. ReadHeart has to mend the stored values before that sum is right. EnterStage
 * and ExitStageRecoverHeart form a pair over a stored flag, so a level's heart comes back once at
 * most.
 */
#include "economy/HeartManager.h"

#include <algorithm>

#include "core/DB.h"
#include "core/GlobalVars.h"
#include "core/PastMoment.h"
#include "core/PlayerFacts.h"
#include "core/StatisticsData.h"
#include "core/StringHelper.h"
#include "economy/ResourceTally.h"
#include "economy/RewardFeatures.h"
#include "leveldata/CapsConfig.h"

namespace {

ResourceTally& Tally() {
    static ResourceTally tally({"Heart", "Heart"});
    return tally;
}

}  // namespace

void HeartManager::ReadHeart() {
    constexpr int FirstMaximum = 5, HighestMaximum = 99;
    // A stored maximum of 0 or 120 becomes 5. This comes first, because the clamp below needs a
    // valid upper end.
    if (MaxHeartCount < FirstMaximum || MaxHeartCount > HighestMaximum) MaxHeartCount = FirstMaximum;
    HeartCount.Assume(DB::HasKey(HeartCount.Key()) ? std::clamp<int>(HeartCount, 0, MaxHeartCount)
                                                   : MaxHeartCount.Get());
    // Hearts are missing, but no start is known: counted from the first of all times, they would
    // all return at once.
    if (GetHeartTime == engine::DateTime() && !IsFullHeart()) GetHeartTime = GlobalVars::TimeUtcNow();
    RefreshHeart();
}

int HeartManager::GetHeartInterval() {
    return CapsConfig::GetHeartInterval - RewardFeatures::Current().HeartIntervalReduction();
}

engine::TimeSpan HeartManager::GetNextHeartSpan() {
    return GlobalVars::TimeUtcNow() - GetHeartTime.Get();
}

int HeartManager::SecondsToNextHeart() {
    const int interval = GetHeartInterval();
    // With an interval of 600, 200 seconds passed leave 400; -50 count as 0 and leave 600.
    return interval - std::clamp(static_cast<int>(GetNextHeartSpan().TotalSeconds()), 0, interval);
}

void HeartManager::RefreshHeart() {
    if (HeartCount >= MaxHeartCount) return;
    KeepInPast(GetHeartTime, GlobalVars::TimeUtcNow());
    const double passed = GetNextHeartSpan().TotalSeconds();
    const int interval = GetHeartInterval();
    if (passed <= interval) return;
    // With an interval of 600, 1500 seconds give 2 hearts. GetHeartTime then moves by 1200, and
    // the other 300 count towards the next heart.
    const int64_t hearts = static_cast<int64_t>(passed) / interval;
    AddHeart(static_cast<int>(std::min<int64_t>(hearts, MaxHeartCount)));
    GetHeartTime = GetHeartTime.Get() + engine::TimeSpan{hearts * interval * engine::TimeSpan::PerSecond};
}

void HeartManager::AddHeart(int count, const std::string& source) {
    NoMoreHeartState = false;
    HeartCount = std::min<int>(HeartCount + count, MaxHeartCount);
    Tally().Add(GA::Flow::Source, count, source);
}

void HeartManager::UseHeart() {
    if (!CanUseHeart()) return;
    // While the hearts are full, RefreshHeart leaves GetHeartTime alone, so it may be long ago.
    // The count starts here, before the decrement, since IsFullHeart would be false after it.
    if (IsFullHeart()) GetHeartTime = GlobalVars::TimeUtcNow();
    --HeartCount;
    if (StatisticsData* statistics = PlayerFacts::Current().Statistics()) ++statistics->TotalUseHeart;
}

void HeartManager::StartFreeHeart(engine::TimeSpan length) {
    // An end that has passed unnoticed takes nothing away.
    freeHeartEndTime = std::max(GlobalVars::TimeUtcNow(), freeHeartEndTime.Get()) + length;
    HeartCount = MaxHeartCount;
}

bool HeartManager::IsFreeHeart() {
    if (freeHeartEndTime == engine::DateTime()) return false;
    if (GlobalVars::TimeUtcNow() < freeHeartEndTime) return true;
    // Forgetting the end keeps a clock that is set back later from reviving the free time.
    freeHeartEndTime = engine::DateTime();
    return false;
}

std::string HeartManager::GetFreeHeartRestTimeStr() {
    return StringHelper::GetTimeCountDownString(freeHeartEndTime.Get() - GlobalVars::TimeUtcNow());
}

void HeartManager::EnterStage() {
    isRedueceHeartTemporary = !IsFreeHeart() && CanUseHeart();
    if (isRedueceHeartTemporary) UseHeart();
}

void HeartManager::ExitStageRecoverHeart() {
    if (!isRedueceHeartTemporary) return;
    isRedueceHeartTemporary = false;
    AddHeart(1);
}

void HeartManager::SubmitDataToAnalytics() {
    Tally().Submit();
}
