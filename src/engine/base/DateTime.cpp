#include "engine/base/DateTime.h"

#include <chrono>
#include <cmath>
#include <cstdio>

#include "engine/base/Errors.h"

namespace engine {

namespace {

// Days from the first day of year 1 to the epoch of std::chrono's calendar.
constexpr int64_t EpochDays = DateTime::UnixEpochTicks / TimeSpan::PerDay;

std::chrono::year_month_day Calendar(DateTime date) {
    return std::chrono::sys_days(std::chrono::days(date.Ticks / TimeSpan::PerDay - EpochDays));
}

int64_t DaysOf(std::chrono::year_month_day date) {
    return std::chrono::sys_days(date).time_since_epoch().count() + EpochDays;
}

// The number that a letter of a pattern stands for; -1 for a letter that stands for itself.
int NumberFor(const DateTime& date, char letter) {
    switch (letter) {
        case 'y':
            return date.Year();
        case 'M':
            return date.Month();
        case 'd':
            return date.Day();
        case 'H':
            return date.Hour();
        case 'm':
            return date.Minute();
        case 's':
            return date.Second();
        case 'f':
            return date.Millisecond();
        default:
            return -1;
    }
}

}  // namespace

TimeSpan TimeSpan::FromSeconds(double seconds) {
    return TimeSpan(std::llround(seconds * PerSecond));
}

DateTime DateTime::From(int year, int month, int day, int hour, int minute, int second) {
    const std::chrono::year_month_day date{std::chrono::year(year), std::chrono::month(month), std::chrono::day(day)};
    if (!date.ok() || year < 1 || year > 9999 || hour < 0 || hour > 23 || minute < 0 || minute > 59 || second < 0 ||
        second > 59)
        throw Error("no such date");
    return DateTime(DaysOf(date) * TimeSpan::PerDay + (hour * 3600 + minute * 60 + second) * TimeSpan::PerSecond);
}

DateTime DateTime::Parse(const std::string& text) {
    int year = 0, month = 0, day = 0, hour = 0, minute = 0, read = 0;
    double second = 0;
    const int fields = std::sscanf(text.c_str(), "%d-%d-%d%n%*1[T ]%d:%d:%lf%n", &year, &month, &day, &read, &hour,
                                   &minute, &second, &read);
    const std::string rest = text.substr(read);
    const bool isTime = second >= 0 && second < 60;
    if ((fields != 3 && fields != 6) || !isTime || (!rest.empty() && rest != "Z")) throw Error("not a date: " + text);
    const int whole = static_cast<int>(second);
    return From(year, month, day, hour, minute, whole) + TimeSpan::FromSeconds(second - whole);
}

DateTime DateTime::FromUnixSeconds(int64_t seconds) {
    return DateTime(UnixEpochTicks + seconds * TimeSpan::PerSecond);
}

int DateTime::Year() const {
    return static_cast<int>(Calendar(*this).year());
}
int DateTime::Month() const {
    return static_cast<int>(static_cast<unsigned>(Calendar(*this).month()));
}
int DateTime::Day() const {
    return static_cast<int>(static_cast<unsigned>(Calendar(*this).day()));
}

int DateTime::DayOfYear() const {
    return static_cast<int>(Ticks / TimeSpan::PerDay - From(Year(), 1, 1).Ticks / TimeSpan::PerDay) + 1;
}

DateTime DateTime::AddMonths(int months) const {
    std::chrono::year_month_day date = Calendar(*this) + std::chrono::months(months);
    if (!date.ok()) date = date.year() / date.month() / std::chrono::last;
    return DateTime(DaysOf(date) * TimeSpan::PerDay + Ticks % TimeSpan::PerDay);
}

std::string DateTime::ToIso() const {
    std::string text = Format("yyyy-MM-ddTHH:mm:ss");
    if (const int64_t fraction = Ticks % TimeSpan::PerSecond; fraction != 0) {
        char digits[16];
        std::snprintf(digits, sizeof digits, ".%07d", static_cast<int>(fraction));
        text += digits;
        text.erase(text.find_last_not_of('0') + 1);
    }
    return text;
}

std::string DateTime::Format(const std::string& pattern) const {
    std::string text;
    for (size_t i = 0; i < pattern.size();) {
        const char letter = pattern[i];
        size_t end = pattern.find_first_not_of(letter, i);
        if (end == std::string::npos) end = pattern.size();
        const int width = static_cast<int>(end - i);
        const int number = NumberFor(*this, letter);
        if (number < 0) {
            text.append(pattern, i, width);
        } else {
            char digits[16];
            std::snprintf(digits, sizeof digits, "%0*d", width, number);
            text += digits;
        }
        i = end;
    }
    return text;
}

}  // namespace engine
