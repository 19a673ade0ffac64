// The first and the last day of what comes every year, as a table names them. The year belongs to the question, since
// the game may run on into the next one:
//
//     const YearlyDays days = m_config.days.In(now.Year());
//     if (now < days.First || now > days.Last) return;
#pragma once

#include <vector>

#include "engine/base/DateTime.h"

struct YearlyDays {
    engine::DateTime First, Last;  // midnights; the last one may lie in the year after the first one's

    // Each is a month and a day. Throws where there is no such day.
    static YearlyDays Read(const std::vector<int>& first, const std::vector<int>& last);
    // Those that begin in that year.
    YearlyDays In(int year) const;
};
