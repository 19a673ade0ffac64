// Texts for count-downs, Chinese numerals, and lists of numbers.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/DateTime.h"

class StringHelper {
public:
    // "26:03:04": hours (days are counted as hours), minutes and seconds.
    static std::string GetTimeCountDownString(engine::TimeSpan span);
    // For what lasts long: "4 days", and the same as above for the last ones.
    static std::string GetTimeLeftString(engine::TimeSpan span, int daysAsHours = 3);
    // The same for whole seconds, and "00:00:00" once the time has run out. `leftSecond` is what is left, 0 at the end;
    // `secondChange` tells that it fell below the lowest value that any count-down text has shown.
    static std::string GetTimeCountDownString(int64_t& leftSecond, bool& secondChange, engine::TimeSpan span);
    static std::string GetTimeCountDownString(engine::DateTime start, engine::DateTime end, int64_t& leftSecond,
                                              bool& secondChange);
    // From seconds: "01:01:40", or without hours "01:40", which are the minutes of the hour.
    static std::string GetTimeCountDownString(int64_t leftTime, bool showHour);
    // In words of the player's language.
    static std::string GetTimeCountDownStringCn(engine::TimeSpan span);

    // 0 to 999 in Chinese numerals; 0 and everything else is empty.
    static std::string GetChineseNumber(int number);

    // Exactly `size` numbers from a text that sets them apart with ',' or '|'; all 0 where it can't be read or holds
    // more.
    static std::vector<int> TransStringToIntArray(std::string_view text, int size);
    // "3,0,1"; "0" for no numbers, and for a player without any stage.
    static std::string TransArrayIntToString(const std::vector<int>& numbers);

    // With another text in the place of a word, wherever it stands.
    static std::string Replace(std::string text, std::string_view word, std::string_view replacement);

    static std::string GetQQGroupStr();

private:
    static void NoteSecond(int64_t seconds, bool& change);

    static inline int64_t m_lastSecond = 0;  // shared by all count-downs
};
