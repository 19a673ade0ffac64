// Values of settings, tables and level files: texts cut at separators, and strict numbers.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

enum class Pieces {
    All,     // empty ones too
    Filled,  // without the empty ones
};

// The pieces of a text between any of the separator characters. They point into the text.
std::vector<std::string_view> Split(std::string_view text, std::string_view separators, Pieces pieces);

// Decimal numbers. Anything else, or a number that doesn't fit, throws.
int ReadInt(std::string_view text);
int64_t ReadInt64(std::string_view text);
float ReadFloat(std::string_view text);

std::vector<int> ReadInts(std::string_view text, std::string_view separators, Pieces pieces);
std::vector<float> ReadFloats(std::string_view text, std::string_view separators, Pieces pieces);

// The numbers, also those of enumerations, with the separator between them.
template <typename List>
std::string Join(const List& numbers, std::string_view separator) {
    std::string text;
    for (const auto number : numbers) {
        if (!text.empty()) text += separator;
        text += std::to_string(static_cast<int>(number));
    }
    return text;
}

// Table texts can't hold blanks; they write '_' instead.
std::string WithBlanks(std::string text);
