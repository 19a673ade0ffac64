#include "economy/HeartManager.h"

#include <algorithm>

#include "core/DB.h"
#include "core/GameFacts.h"
#include "core/GlobalVars.h"
#include "core/StatisticsData.h"
#include "core/StringHelper.h"
#include "economy/EconomyEvents.h"
#include "economy/ResourceTally.h"
#include "leveldata/CapsConfig.h"
#include "profile/StoredValue.h"

namespace {

constexpr const char* GET_HEART_TIME_KEY = "GetHeartTime1";
constexpr const char* HeartCountKey = "HeartCount";
constexpr const char* FreeEndKey = "FreeHeartEndTime";

ResourceTally& Tally() {
    static ResourceTally tally({"Heart", "Heart"});
    return tally;
}

}  // namespace

void HeartManager::KeepHeartCount() {
    DB::SetInt(HeartCountKey, HeartCount);
}
void HeartManager::KeepHeartTime() {
    DB::SetLong(GET_HEART_TIME_KEY, GetHeartTime.Ticks);
}

void HeartManager::ReadHeart() {
    freeHeartEndTime = StoredValue::Date(FreeEndKey);
    HeartCount = MaxHeartCount;
    GetHeartTime = GlobalVars::TimeUtcNow();
    if (DB::HasKey(HeartCountKey)) {
        HeartCount = std::clamp(DB::GetInt(HeartCountKey), 0, MaxHeartCount);
        if (const int64_t ticks = StoredValue::Long(GET_HEART_TIME_KEY); ticks != 0)
            GetHeartTime = {ticks};
        else
            KeepHeartTime();
    }
    RefreshHeart();
}

int HeartManager::GetHeartInterval() {
    return CapsConfig::GetHeartInterval - EconomyEvents::HeartIntervalReduction();
}

engine::TimeSpan HeartManager::GetNextHeartSpan() {
    return GlobalVars::TimeUtcNow() - GetHeartTime;
}

void HeartManager::RefreshHeart() {
    if (HeartCount >= MaxHeartCount) return;
    const double passed = GetNextHeartSpan().TotalSeconds();
    const int interval = GetHeartInterval();
    if (passed <= interval) return;
    const int64_t hearts = static_cast<int64_t>(passed) / interval;
    AddHeart(static_cast<int>(hearts));
    GetHeartTime = GetHeartTime + engine::TimeSpan{hearts * interval * engine::TimeSpan::PerSecond};
    KeepHeartTime();
}

void HeartManager::AddHeart(int count) {
    GlobalVars::NoMoreHeartState = false;
    HeartCount = std::min(HeartCount + count, MaxHeartCount);
    KeepHeartCount();
    Tally().Add(GA::Flow::Source, count);
}

void HeartManager::UseHeart() {
    if (IsFullHeart()) {
        GetHeartTime = GlobalVars::TimeUtcNow();
        KeepHeartTime();
    }
    --HeartCount;
    KeepHeartCount();
    if (StatisticsData* statistics = GameFacts::GameStatistics()) ++statistics->TotalUseHeart;
    Tally().Add(GA::Flow::Sink, 1);
}

void HeartManager::StartFree(double seconds) {
    // An end that has passed unnoticed takes nothing away.
    freeHeartEndTime = std::max(GlobalVars::TimeUtcNow(), freeHeartEndTime).AddSeconds(seconds);
    HeartCount = MaxHeartCount;
    KeepHeartCount();
    DB::SetString(FreeEndKey, freeHeartEndTime.ToIso());
}

bool HeartManager::IsFreeHeart() {
    if (freeHeartEndTime == engine::DateTime()) return false;
    if (GlobalVars::TimeUtcNow() < freeHeartEndTime) return true;
    DB::DeleteKey(FreeEndKey);
    freeHeartEndTime = {};
    return false;
}

std::string HeartManager::GetFreeHeartRestTimeStr() {
    return StringHelper::GetTimeCountDownString(freeHeartEndTime - GlobalVars::TimeUtcNow());
}

void HeartManager::EnterStage() {
    GlobalVars::ResourceSource.clear();
    isRedueceHeartTemporary = !IsFreeHeart();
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
