#include "core/TypeExtend.h"

#include <algorithm>
#include <charconv>
#include <limits>
#include <numeric>

#include "engine/base/Errors.h"
#include "engine/base/Text.h"
#include "engine/services/Json.h"

namespace {

template <typename Number>
Number Parse(std::string_view text) {
    const std::optional<Number> number = engine::ParseNumber<Number>(text);
    if (!number) throw engine::Error("not a number: \"" + std::string(text) + '"');
    return *number;
}

bool EqualsIgnoringCase(std::string_view text, std::string_view lower) {
    return std::ranges::equal(text, lower, {},
                              [](char letter) { return letter >= 'A' && letter <= 'Z' ? letter + 32 : letter; });
}

}  // namespace

int TypeExtend::ToInt(std::string_view text) {
    return Parse<int>(text);
}
int64_t TypeExtend::ToInt64(std::string_view text) {
    return text.empty() ? 0 : Parse<int64_t>(text);
}
float TypeExtend::ToSingle(std::string_view text) {
    return text.empty() ? 0 : Parse<float>(text);
}

bool TypeExtend::ToBool(std::string_view text) {
    if (EqualsIgnoringCase(text, "true")) return true;
    if (EqualsIgnoringCase(text, "false")) return false;
    throw engine::Error("neither true nor false: \"" + std::string(text) + '"');
}

int TypeExtend::RoundToInt(double value) {
    const double rounded = std::nearbyint(value);
    if (!(rounded >= std::numeric_limits<int>::min() && rounded <= std::numeric_limits<int>::max()))
        throw engine::Error("too large for a whole number");
    return static_cast<int>(rounded);
}

int TypeExtend::AddWithinRange(int a, int b) {
    const int64_t sum = int64_t{a} + b;
    return static_cast<int>(std::clamp<int64_t>(sum, std::numeric_limits<int>::min(), std::numeric_limits<int>::max()));
}

int TypeExtend::WholeToInt(int64_t value) {
    if (value != static_cast<int>(value)) throw engine::Error("too large for a whole number");
    return static_cast<int>(value);
}

std::string TypeExtend::ToString(float value) {
    constexpr int Digits = 7;
    char text[32];
    const auto result = std::to_chars(text, text + sizeof text, value, std::chars_format::general, Digits);
    std::string number(text, result.ptr);
    std::ranges::replace(number, 'e', 'E');
    return number;
}

engine::DateTime TypeExtend::ToMongoDate(engine::DateTime date) {
    return engine::DateTime(date.Ticks - date.Ticks % engine::TimeSpan::PerSecond);
}

int TypeExtend::WeekOfYear(engine::DateTime date) {
    return date.WeekOfYear();
}

int TypeExtend::Sum(const std::vector<int>& numbers) {
    return std::accumulate(numbers.begin(), numbers.end(), 0);
}

bool TypeExtend::Has(const engine::Json& object, const std::string& key) {
    const auto member = object.find(key);
    return member != object.end() && !member->is_null();
}

std::string TypeExtend::ToFirstUper(std::string text) {
    if (text.empty()) throw engine::Error("an empty text has no first letter");
    if (text[0] >= 'a' && text[0] <= 'z') text[0] -= 32;
    return text;
}
