// Dates and spans as 64-bit counts of 100 ns, which are ticks; dates count from the first day of year 1 (Gregorian). No
// plain number becomes one by itself.
#pragma once

#include <compare>
#include <cstdint>
#include <string>

namespace engine {

struct TimeSpan {
    static constexpr int64_t PerSecond = 10'000'000;
    static constexpr int64_t PerDay = 86'400 * PerSecond;

    int64_t Ticks = 0;

    constexpr TimeSpan() = default;
    constexpr explicit TimeSpan(int64_t ticks) : Ticks(ticks) {}
    static TimeSpan FromSeconds(double seconds);
    static TimeSpan FromMinutes(double minutes) { return FromSeconds(minutes * 60); }
    static TimeSpan FromHours(double hours) { return FromSeconds(hours * 3600); }
    static TimeSpan FromDays(double days) { return FromSeconds(days * 86'400); }

    // Fractional totals.
    double TotalDays() const { return static_cast<double>(Ticks) / PerDay; }
    double TotalHours() const { return TotalSeconds() / 3600; }
    double TotalMinutes() const { return TotalSeconds() / 60; }
    double TotalSeconds() const { return static_cast<double>(Ticks) / PerSecond; }
    // Whole parts, as a clock shows them; negative in a negative span.
    int Days() const { return static_cast<int>(Ticks / PerDay); }
    int Hours() const { return static_cast<int>(Ticks / (3600 * PerSecond) % 24); }
    int Minutes() const { return static_cast<int>(Ticks / (60 * PerSecond) % 60); }
    int Seconds() const { return static_cast<int>(Ticks / PerSecond % 60); }

    auto operator<=>(const TimeSpan&) const = default;
    TimeSpan operator+(TimeSpan other) const { return TimeSpan(Ticks + other.Ticks); }
    TimeSpan operator-(TimeSpan other) const { return TimeSpan(Ticks - other.Ticks); }
    TimeSpan operator-() const { return TimeSpan(-Ticks); }
    TimeSpan operator*(int times) const { return TimeSpan(Ticks * times); }
};

struct DateTime {
    int64_t Ticks = 0;

    constexpr DateTime() = default;
    constexpr explicit DateTime(int64_t ticks) : Ticks(ticks) {}
    // Throws where there is no such date.
    static DateTime From(int year, int month, int day, int hour = 0, int minute = 0, int second = 0);
    // Reads "2026-12-22T10:00:00", with or without the time and its fraction; throws on anything else.
    static DateTime Parse(const std::string& text);
    static DateTime FromUnixSeconds(int64_t seconds);
    static constexpr int64_t UnixEpochTicks = 621'355'968'000'000'000;

    int Year() const;
    int Month() const;
    int Day() const;
    int Hour() const { return static_cast<int>(Ticks / (3600 * TimeSpan::PerSecond) % 24); }
    int Minute() const { return static_cast<int>(Ticks / (60 * TimeSpan::PerSecond) % 60); }
    int Second() const { return static_cast<int>(Ticks / TimeSpan::PerSecond % 60); }
    int Millisecond() const { return static_cast<int>(Ticks / 10'000 % 1000); }
    int DayOfWeek() const { return static_cast<int>((Ticks / TimeSpan::PerDay + 1) % 7); }  // Sunday is 0
    // The midnight of the latest such day, which may be today's. Sunday is 0 or 7.
    DateTime LatestDayOfWeek(int day) const { return Date().AddDays(-((DayOfWeek() - day % 7 + 7) % 7)); }
    int DayOfYear() const;  // from 1
    // From 1. A week begins on Sunday, the first one on the first of January.
    int WeekOfYear() const { return (DayOfYear() - 1 + From(Year(), 1, 1).DayOfWeek()) / 7 + 1; }
    DateTime Date() const { return DateTime(Ticks - Ticks % TimeSpan::PerDay); }  // its midnight
    int64_t ToUnixSeconds() const { return (Ticks - UnixEpochTicks) / TimeSpan::PerSecond; }

    DateTime AddDays(double days) const { return *this + TimeSpan::FromDays(days); }
    DateTime AddHours(double hours) const { return *this + TimeSpan::FromSeconds(hours * 3600); }
    DateTime AddMinutes(double minutes) const { return *this + TimeSpan::FromSeconds(minutes * 60); }
    DateTime AddSeconds(double seconds) const { return *this + TimeSpan::FromSeconds(seconds); }
    DateTime AddMonths(int months) const;  // the day is cut to the month's last

    // "yyyy-MM-ddTHH:mm:ss", with a fraction where there is one.
    std::string ToIso() const;
    // Letters as in "yyyy_MM_dd HH:mm:ss.fff" are replaced by their numbers; others stay.
    std::string Format(const std::string& pattern) const;

    auto operator<=>(const DateTime&) const = default;
    DateTime operator+(TimeSpan span) const { return DateTime(Ticks + span.Ticks); }
    DateTime operator-(TimeSpan span) const { return DateTime(Ticks - span.Ticks); }
    TimeSpan operator-(DateTime other) const { return TimeSpan(Ticks - other.Ticks); }
};

}  // namespace engine
