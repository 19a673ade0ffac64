/*
 * Cuts texts into views, decodes UTF-8 and parses numbers. The views point into the caller's
 * characters, which must outlive them. ParseNumber trims the text and then leaves it to one of two
 * ParseDigits, chosen by the number's type; both want the whole text used up.
 */
#include "engine/base/Text.h"

#include <algorithm>
#include <cerrno>
#include <charconv>
#include <cmath>
#include <concepts>
#include <cstdint>
#include <cstdlib>
#include <string>

#include <locale.h>

namespace engine {

namespace {

template <std::integral Number>
std::optional<Number> ParseDigits(std::string_view text) {
    Number number{};
    const auto [end, problem] = std::from_chars(text.data(), text.data() + text.size(), number);
    // Stopping early is a failure too: "1.5" as an int ends at the point and gives none.
    if (problem != std::errc() || end != text.data() + text.size()) return std::nullopt;
    return number;
}

// The libraries of phones' compilers have no std::from_chars for fractions. What these functions read beside decimal
// numbers is none here, nor what doesn't fit, for which they answer the nearest number there is.
template <std::floating_point Number>
std::optional<Number> ParseDigits(std::string_view text) {
    // A fixed locale keeps the decimal sign a point, whatever the user's language.
    static const locale_t plain = newlocale(LC_ALL_MASK, "C", nullptr);
    if (text.empty() || text[0] == '+' || text.find_first_of("xX \t\r\n\v\f") != text.npos) return std::nullopt;
    // strtod_l reads up to a terminating zero, which a view needn't have.
    const std::string digits(text);
    char* end = nullptr;
    // A success doesn't clear errno, so an old ERANGE would count against this number.
    errno = 0;
    const Number number =
        std::same_as<Number, float> ? strtof_l(digits.c_str(), &end, plain) : strtod_l(digits.c_str(), &end, plain);
    // ERANGE may also come with a tiny number that is still usable; only 0 or infinity means that
    // it didn't fit.
    const bool isOutOfRange = errno == ERANGE && (number == 0 || std::isinf(number));
    if (isOutOfRange || end != digits.c_str() + digits.size()) return std::nullopt;
    return number;
}

}  // namespace

std::string_view Trim(std::string_view text) {
    constexpr std::string_view Blanks = " \t\r\n\v\f";
    const size_t first = text.find_first_not_of(Blanks);
    if (first == text.npos) return {};
    return text.substr(first, text.find_last_not_of(Blanks) + 1 - first);
}

std::string_view WithoutByteOrderMark(std::string_view text) {
    constexpr std::string_view Mark = "\xEF\xBB\xBF";
    return text.starts_with(Mark) ? text.substr(Mark.size()) : text;
}

std::string_view TakePart(std::string_view& text, char separator) {
    // Without a separator find gives npos, which becomes the text's length. Both "a" and "a,"
    // yield "a" and leave nothing, so a loop until the text is empty sees no empty last part.
    const size_t end = std::min(text.find(separator), text.size());
    const std::string_view part = text.substr(0, end);
    text.remove_prefix(std::min(end + 1, text.size()));
    return part;
}

char32_t ReadLetter(std::string_view text, size_t& place) {
    constexpr char32_t Broken = 0xFFFD;
    // Past the end it reads 0, which continues no letter, so one that is cut short counts as
    // broken.
    const auto byte = [&](size_t at) { return at < text.size() ? static_cast<uint8_t>(text[at]) : 0; };
    const uint8_t first = byte(place);
    // The leading bits tell the length: 0xC3 >> 5 is 6, so two bytes. A byte that can't begin a
    // letter gives 0.
    const size_t length = first < 0x80 ? 1 : first >> 5 == 6 ? 2 : first >> 4 == 14 ? 3 : first >> 3 == 30 ? 4 : 0;
    char32_t letter = length == 1 ? first : first & (0x7F >> length);
    for (size_t i = 1; i < length; ++i) {
        if (byte(place + i) >> 6 != 2) {
            // Skips only the first byte, as the one that didn't fit may begin the next letter.
            ++place;
            return Broken;
        }
        letter = letter << 6 | (byte(place + i) & 0x3F);
    }
    // Moves on by at least one, so that a loop over broken text ends.
    place += std::max<size_t>(length, 1);
    return length == 0 || letter > 0x10FFFF ? Broken : letter;
}

template <typename Number>
std::optional<Number> ParseNumber(std::string_view text) {
    text = Trim(text);
    // from_chars takes no plus sign. "+-5" keeps its plus and so fails instead of reading as -5.
    if (text.starts_with('+') && !text.starts_with("+-")) text.remove_prefix(1);
    return ParseDigits<Number>(text);
}
// The template's body is visible only here, so other files can link just these four.
template std::optional<int> ParseNumber(std::string_view);
template std::optional<int64_t> ParseNumber(std::string_view);
template std::optional<float> ParseNumber(std::string_view);
template std::optional<double> ParseNumber(std::string_view);

}  // namespace engine
