// Reading texts piece by piece. Texts are UTF-8.
#pragma once

#include <optional>
#include <string_view>

namespace engine {

// Without the blanks and line ends around it.
std::string_view Trim(std::string_view text);
// Without the mark that some editors put before a text.
std::string_view WithoutByteOrderMark(std::string_view text);

// Takes the beginning off a text, up to the separator, and the separator too; the whole text where there is none.
std::string_view TakePart(std::string_view& text, char separator);

// The letter at a place, which then moves on to the next. A broken byte reads as U+FFFD.
char32_t ReadLetter(std::string_view text, size_t& place);

// The whole text as a decimal number, with or without blanks around it; none where it is something else or doesn't fit.
// For int, int64_t, float and double.
template <typename Number>
std::optional<Number> ParseNumber(std::string_view text);

}  // namespace engine
