// Days of the last eight weeks, counted from the calendar's first one. Each has its own place in the list, so the lists
// of two devices merge number by number into the days that either knows.
#pragma once

#include "core/Stored.h"

class StoredDays : public StoredList {
public:
    StoredDays(std::string key, CloudRule cloud) : StoredList(std::move(key), Kept, cloud) {}

    bool Contains(int day) const { return (*this)[Place(day)] == day; }
    void Add(int day) {
        if (!Contains(day)) Set(Place(day), day);
    }

private:
    static constexpr int Kept = 8 * 7;
    static size_t Place(int day) { return static_cast<size_t>(day % Kept); }
};
