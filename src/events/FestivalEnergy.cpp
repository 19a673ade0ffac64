#include "events/FestivalEnergy.h"

#include <algorithm>

#include "core/GlobalVars.h"
#include "core/PastMoment.h"

namespace {

constexpr engine::TimeSpan freeEnergyInterval{25 * 60 * engine::TimeSpan::PerSecond};

}  // namespace

FestivalEnergy::FestivalEnergy(const std::string& festivalName, int maxEnergyCount, int energyInterval, int energyPrice)
    : maxEnergyCount(maxEnergyCount),
      energyInterval(energyInterval),
      energyPrice(energyPrice),
      energyCount("Key_Energy_Count" + festivalName, maxEnergyCount),
      lastChangeTime("Key_Energy_Change_Time_Long" + festivalName, GlobalVars::TimeUtcNow()),
      lastFreeEnergyTime("Key_Get_Free_Energy_Time_Long" + festivalName) {
    LoadEnergy();
}

void FestivalEnergy::LoadEnergy() {
    energyCount = std::clamp(energyCount.Get(), 0, maxEnergyCount);
    // Until it is stored, this time is the default, which is the present of each start anew. Where a new table raises
    // the most, a unit is missing that nobody has used, and it would never come.
    lastChangeTime = lastChangeTime.Get();
    RefreshEnergy();
}

void FestivalEnergy::AddEnergy(int count) {
    energyCount = std::min(energyCount + count, maxEnergyCount);
    onAddEneryg();
}

bool FestivalEnergy::UseEnergy() {
    if (energyCount < 1) return false;
    if (IsFull()) lastChangeTime = GlobalVars::TimeUtcNow();
    --energyCount;
    return true;
}

void FestivalEnergy::RefreshEnergy() {
    const engine::DateTime now = GlobalVars::TimeUtcNow();
    KeepInPast(lastChangeTime, now);
    KeepInPast(lastFreeEnergyTime, now);
    if (IsFull()) return;
    const double elapsed = (now - lastChangeTime).TotalSeconds();
    if (elapsed <= energyInterval) return;
    const int64_t count = static_cast<int64_t>(elapsed) / energyInterval;
    // The rest of an interval that has begun counts for the next unit.
    lastChangeTime = lastChangeTime->AddSeconds(static_cast<double>(count * energyInterval));
    AddEnergy(static_cast<int>(std::min<int64_t>(count, maxEnergyCount)));
}

engine::TimeSpan FestivalEnergy::GetEnergyCountDown() const {
    if (IsFull()) return {};
    return engine::TimeSpan::FromSeconds(energyInterval) - (GlobalVars::TimeUtcNow() - lastChangeTime);
}

bool FestivalEnergy::CanGetFreeEnergy() const {
    return GetFreeCountDown() < engine::TimeSpan{};
}

engine::TimeSpan FestivalEnergy::GetFreeCountDown() const {
    return freeEnergyInterval - (GlobalVars::TimeUtcNow() - lastFreeEnergyTime);
}

void FestivalEnergy::AddFreeEnergy() {
    lastFreeEnergyTime = GlobalVars::TimeUtcNow();
    AddEnergy(1);
}
