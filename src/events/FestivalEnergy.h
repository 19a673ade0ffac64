// What lost levels cost in a festival, where hearts don't count. A unit comes back after each interval, up to the most;
// further ones are bought, or given for a video from time to time.
#pragma once

#include "core/Stored.h"
#include "engine/base/Life.h"

class FestivalEnergy {
public:
    FestivalEnergy(const std::string& festivalName, int maxEnergyCount, int energyInterval, int energyPrice);

    const int maxEnergyCount;
    const int energyInterval;  // seconds
    const int energyPrice;     // coins for a unit
    engine::Call onAddEneryg;  // after energy came, also where the count was full

    int EnergyCount() const { return energyCount; }
    bool IsFull() const { return energyCount >= maxEnergyCount; }
    void AddEnergy(int count);
    // False, and nothing happens, where none is left.
    bool UseEnergy();
    // Adds what has come back since the last call.
    void RefreshEnergy();
    // Until the next unit comes back: zero while it is full, or when one waits for RefreshEnergy.
    engine::TimeSpan GetEnergyCountDown() const;

    bool CanGetFreeEnergy() const;
    // Negative once there is one.
    engine::TimeSpan GetFreeCountDown() const;
    // A unit for a watched video.
    void AddFreeEnergy();

private:
    void LoadEnergy();

    Stored<int> energyCount;
    // UTC: from the first on the next unit is counted; the second is when the last free one was taken.
    Stored<engine::DateTime> lastChangeTime, lastFreeEnergyTime;
};
