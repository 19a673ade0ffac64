#include "events/YearlyDays.h"

YearlyDays YearlyDays::Read(const std::vector<int>& first, const std::vector<int>& last) {
    constexpr int LeapYear = 2000;
    const int lastYear = last.at(0) < first.at(0) ? LeapYear + 1 : LeapYear;
    return {engine::DateTime::From(LeapYear, first.at(0), first.at(1)),
            engine::DateTime::From(lastYear, last.at(0), last.at(1))};
}

YearlyDays YearlyDays::In(int year) const {
    constexpr int Months = 12;
    const int later = (year - First.Year()) * Months;
    return {First.AddMonths(later), Last.AddMonths(later)};
}
