#include "core/StringHelper.h"

#include <algorithm>

#include "core/PlayerFacts.h"
#include "core/TextValues.h"
#include "core/TypeExtend.h"
#include "engine/base/Errors.h"
#include "engine/scene/Localization.h"

namespace {

// At least two digits, apart from a sign.
std::string TwoDigits(int64_t number) {
    const std::string digits = std::to_string(std::abs(number));
    return (number < 0 ? "-" : "") + std::string(digits.size() < 2 ? "0" : "") + digits;
}

std::string Clock(int64_t hours, int64_t minutes, int64_t seconds) {
    return TwoDigits(hours) + ":" + TwoDigits(minutes) + ":" + TwoDigits(seconds);
}

std::string Clock(int64_t seconds) {
    return Clock(seconds / 3600, seconds / 60 % 60, seconds % 60);
}

}  // namespace

void StringHelper::NoteSecond(int64_t seconds, bool& change) {
    if (m_lastSecond == 0) m_lastSecond = seconds;
    change = seconds >= 0 && m_lastSecond > seconds;
    if (change) m_lastSecond = seconds;
}

std::string StringHelper::GetTimeCountDownString(engine::TimeSpan span) {
    return Clock(span.Hours() + 24 * static_cast<int64_t>(span.Days()), span.Minutes(), span.Seconds());
}

std::string StringHelper::GetTimeLeftString(engine::TimeSpan span, int daysAsHours) {
    if (span.TotalDays() <= daysAsHours) return GetTimeCountDownString(span);
    return engine::Localization::Get("HudDays", {std::to_string(span.Days())});
}

std::string StringHelper::GetTimeCountDownString(int64_t& leftSecond, bool& secondChange, engine::TimeSpan span) {
    const int64_t total = span.Ticks / engine::TimeSpan::PerSecond;
    NoteSecond(total, secondChange);
    leftSecond = std::max<int64_t>(total, 0);
    return Clock(leftSecond);
}

std::string StringHelper::GetTimeCountDownString(engine::DateTime start, engine::DateTime end, int64_t& leftSecond,
                                                 bool& secondChange) {
    return GetTimeCountDownString(leftSecond, secondChange, end - start);
}

std::string StringHelper::GetTimeCountDownString(int64_t leftTime, bool showHour) {
    bool change;
    NoteSecond(leftTime, change);
    const std::string text = Clock(std::max<int64_t>(leftTime, 0));
    return showHour ? text : text.substr(text.find(':') + 1);
}

std::string StringHelper::GetTimeCountDownStringCn(engine::TimeSpan span) {
    using engine::Localization::Get;
    std::string text;
    if (span.Days() > 0) text += std::to_string(span.Days()) + Get("TxtDays");
    if (span.Hours() > 0) text += std::to_string(span.Hours()) + Get("TxtHours");
    if (span.Minutes() > 0 || !text.empty()) return text + std::to_string(span.Minutes()) + Get("TxtMin");
    return span.Seconds() > 0 ? "1Min" : "";
}

std::string StringHelper::Replace(std::string text, std::string_view word, std::string_view replacement) {
    for (size_t place = text.find(word); place != std::string::npos;
         place = text.find(word, place + replacement.size()))
        text.replace(place, word.size(), replacement);
    return text;
}

std::string StringHelper::GetQQGroupStr() {
    return engine::Localization::Get("UIQQGroup");
}

std::string StringHelper::GetChineseNumber(int number) {
    static constexpr std::string_view Digits[] = {"", "一", "二", "三", "四", "五", "六", "七", "八", "九"};
    if (number < 0 || number > 999) return "";
    const int hundreds = number / 100, tens = number / 10 % 10, units = number % 10;
    std::string text;
    if (hundreds > 0) text = std::string(Digits[hundreds]) + "百";
    if (hundreds > 0 && tens == 0 && units > 0) text += "零";
    if (tens > 1 || (tens == 1 && hundreds > 0)) text += Digits[tens];
    if (tens > 0) text += "十";
    return text + std::string(Digits[units]);
}

std::vector<int> StringHelper::TransStringToIntArray(std::string_view text, int size) {
    std::vector<int> numbers(std::max(size, 0));
    const std::vector<std::string_view> pieces = Split(text, ",|", Pieces::Filled);
    if (pieces.size() > numbers.size()) return numbers;
    try {
        std::ranges::transform(pieces, numbers.begin(),
                               [](std::string_view piece) { return TypeExtend::ToInt(piece); });
    } catch (const engine::Error&) {
        std::ranges::fill(numbers, 0);
    }
    return numbers;
}

std::string StringHelper::TransArrayIntToString(const std::vector<int>& numbers) {
    if (numbers.empty() || PlayerFacts::Current().StageAvailableCount() <= 0) return "0";
    return Join(numbers, ",");
}
