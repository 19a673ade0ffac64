/*
 * Wraps the JSON library with limits, lenient look-ups and strict conversions. ParseJson scans the
 * raw text with CheckShape before the library builds anything from it, and turns the library's
 * exceptions into JsonError. The JsonAs conversions branch on the kind of value stored, try the
 * text of a string where the type allows it, and end in Misfit when nothing fits.
 */
#include "engine/services/Json.h"

#include <charconv>
#include <cmath>
#include <limits>

#include <strings.h>

#include "engine/base/Errors.h"
#include "engine/base/Text.h"

namespace engine {

namespace {

// Deeper documents are no one's data, and would overrun the stack when printed or copied.
constexpr int DeepestNesting = 256;

// Counts without parsing: brackets give the depth, and each colon outside a text is one member.
// {"a":[1,{"b":2}]} reaches depth 3 with 2 members. Whether the brackets match is left to the
// parser.
void CheckShape(std::string_view text, size_t mostMembers) {
    int depth = 0;
    size_t members = 0;
    bool inText = false;
    for (size_t i = 0; i < text.size(); ++i) {
        const char letter = text[i];
        if (inText) {
            if (letter == '\\')
                ++i;
            else if (letter == '"')
                inText = false;
        } else if (letter == '"') {
            inText = true;
        } else if (letter == '{' || letter == '[') {
            if (++depth > DeepestNesting) throw JsonError("a JSON document is nested too deeply");
        } else if (letter == '}' || letter == ']') {
            --depth;
        } else if (letter == ':' && ++members > mostMembers) {
            throw JsonError("a JSON document has too many members");
        }
    }
}

std::string Print(const Json& value, int indent) {
    // Bytes that are not valid UTF-8 are printed as the replacement character; the library's
    // default would throw.
    return value.dump(indent, ' ', false, Json::error_handler_t::replace);
}

[[noreturn]] void Misfit(const Json& value, const char* type) {
    std::string text = PrintJson(value);
    if (text.size() > 40) text = text.substr(0, 40) + "...";
    throw JsonError("JSON value " + text + " is no " + type);
}

// The number that a text holds.
template <typename Number>
Number NumberIn(const Json& value, const char* type) {
    // Anything but a string gives no number here, so null, arrays and objects end in Misfit too.
    const std::optional<Number> number =
        value.is_string() ? ParseNumber<Number>(value.get_ref<const std::string&>()) : std::nullopt;
    if (!number) Misfit(value, type);
    return *number;
}

}  // namespace

Json ParseJson(std::string_view text, size_t mostMembers) {
    text = WithoutByteOrderMark(text);
    // Must come before parsing, as the limits are there to spare the parser the work and the
    // nesting.
    CheckShape(text, mostMembers);
    try {
        return Json::parse(text);
    } catch (const Json::exception& exception) {
        // Only the place: the rest of the message quotes the text, which may hold a secret.
        const auto* failure = dynamic_cast<const Json::parse_error*>(&exception);
        throw JsonError("not a JSON document" +
                        (failure == nullptr ? std::string() : ": error at byte " + std::to_string(failure->byte)));
    }
}

std::string PrintJson(const Json& value) {
    return Print(value, -1);
}
std::string PrintJsonIndented(const Json& value) {
    return Print(value, 2);
}

// An exact match wins wherever it stands; otherwise the first similar one does. With
// {"ID":1,"Id":2}, "Id" finds 2 and "id" finds 1. The result points into `object` and lasts only
// as long as that member stays in place.
const Json* FindMember(const Json& object, std::string_view name) {
    if (!object.is_object()) return nullptr;
    const Json* similar = nullptr;
    for (auto member = object.begin(); member != object.end(); ++member) {
        const std::string& key = member.key();
        // Equal lengths also keep strncasecmp within both texts, since `name` need not end in a
        // zero.
        if (key.size() != name.size()) continue;
        if (key == name) return &*member;
        if (similar == nullptr && strncasecmp(key.data(), name.data(), name.size()) == 0) similar = &*member;
    }
    return similar;
}

std::string JsonText(const Json& value) {
    if (value.is_null()) return "";
    if (value.is_string()) return value.get<std::string>();
    if (value.is_boolean()) return value.get<bool>() ? "True" : "False";
    return PrintJson(value);
}

Json JsonValue(float value) {
    // JSON has no infinity and no NaN; they become null.
    if (!std::isfinite(value)) return nullptr;
    char digits[32];
    // Takes the shortest digits that identify the float and reads them back as a double: 0.1f
    // becomes 0.1, where a plain cast would print 0.10000000149011612.
    const auto written = std::to_chars(digits, digits + sizeof digits, value);
    return ParseNumber<double>({digits, written.ptr}).value();
}

Json JsonValue(DateTime value) {
    return value.ToIso();
}

template <>
bool JsonAs<bool>(const Json& value) {
    if (value.is_boolean()) return value.get<bool>();
    if (value.is_number()) return value.get<double>() != 0;
    // Only the two words count, in any letter case; the text "1" is a misfit although the number 1
    // is true.
    if (value.is_string()) {
        const std::string& text = value.get_ref<const std::string&>();
        if (strcasecmp(text.c_str(), "true") == 0) return true;
        if (strcasecmp(text.c_str(), "false") == 0) return false;
    }
    Misfit(value, "truth value");
}

template <>
int64_t JsonAs<int64_t>(const Json& value) {
    if (value.is_boolean()) return value.get<bool>();
    // Comes before the test for integers, which holds for unsigned numbers as well; there a number
    // above the signed range would wrap to a negative one.
    if (value.is_number_unsigned()) {
        const uint64_t number = value.get<uint64_t>();
        if (number > static_cast<uint64_t>(std::numeric_limits<int64_t>::max())) Misfit(value, "64-bit number");
        return static_cast<int64_t>(number);
    }
    if (value.is_number_integer()) return value.get<int64_t>();
    if (value.is_number_float()) {
        const double number = std::nearbyint(value.get<double>());
        // 2^63 itself is the first double too large, hence the strict upper bound. Written as a
        // negation, the test also rejects NaN.
        if (!(number >= -0x1p63 && number < 0x1p63)) Misfit(value, "64-bit number");
        return static_cast<int64_t>(number);
    }
    return NumberIn<int64_t>(value, "whole number");
}

template <>
int JsonAs<int>(const Json& value) {
    // Rounding and reading from text happen in 64 bits, so 3000000000 arrives whole and is
    // rejected below, not cut.
    const int64_t number = JsonAs<int64_t>(value);
    if (number < std::numeric_limits<int>::min() || number > std::numeric_limits<int>::max())
        Misfit(value, "32-bit number");
    return static_cast<int>(number);
}

template <>
double JsonAs<double>(const Json& value) {
    if (value.is_boolean()) return value.get<bool>();
    if (value.is_number()) return value.get<double>();
    return NumberIn<double>(value, "number");
}

template <>
float JsonAs<float>(const Json& value) {
    // Goes through double, and so takes the same booleans, numbers and texts.
    return static_cast<float>(JsonAs<double>(value));
}

template <>
std::string JsonAs<std::string>(const Json& value) {
    return JsonText(value);
}

template <>
DateTime JsonAs<DateTime>(const Json& value) {
    if (!value.is_string()) Misfit(value, "date");
    return DateTime::Parse(value.get_ref<const std::string&>());
}

}  // namespace engine
