// Conversions between numbers, texts and dates that read the same in every language.
#pragma once

#include <cmath>
#include <cstdint>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

#include "engine/base/DateTime.h"
#include "engine/services/JsonForward.h"

class TypeExtend {
public:
    // A whole number; anything else throws.
    static int ToInt(std::string_view text);
    // Rounded to the nearest whole number, a half to the even one; an enum's number; 1 or 0 for a bool.
    template <typename Value>
    requires(std::is_arithmetic_v<Value> || std::is_enum_v<Value>) static int ToInt(Value value) {
        if constexpr (std::is_floating_point_v<Value>)
            return RoundToInt(value);
        else
            return WholeToInt(static_cast<int64_t>(value));
    }
    // 0 for an empty text.
    static int64_t ToInt64(std::string_view text);
    static float ToSingle(std::string_view text);
    // "True" or "False", in any letter case; anything else throws.
    static bool ToBool(std::string_view text);
    // At most seven digits: "0.5", "1E-05".
    static std::string ToString(float value);

    static engine::DateTime ToDate(const std::string& text) { return engine::DateTime::Parse(text); }
    // Without its fraction of a second.
    static engine::DateTime ToMongoDate(engine::DateTime date);
    // "2020_03_05", the key of a challenge day.
    static std::string ToChallengeDay(engine::DateTime date) { return date.Format("yyyy_MM_dd"); }
    // From 1, the week that holds 1 January; weeks begin on Sunday.
    static int WeekOfYear(engine::DateTime date);

    static int Sum(const std::vector<int>& numbers);
    // Stops at the largest and the smallest number instead of running over.
    static int AddWithinRange(int a, int b);
    // Whether the object has a value that isn't null under the key.
    static bool Has(const engine::Json& object, const std::string& key);
    // The first letter in upper case; an empty text throws.
    static std::string ToFirstUper(std::string text);
    // Only the space itself counts as white.
    static bool IsNullOrWhiteSpace(std::string_view text) {
        return text.find_first_not_of(' ') == std::string_view::npos;
    }

private:
    static int RoundToInt(double value);
    static int WholeToInt(int64_t value);
};
