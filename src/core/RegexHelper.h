// Tests of texts against patterns. An empty text matches nothing. Texts are UTF-8; one that isn't throws.
#pragma once

#include <string>
#include <string_view>
#include <vector>

class RegexHelper {
public:
    static bool IsMatch(const std::string& pattern, const std::string& text);
    // The replacement may name the pattern's groups: $1.
    static std::string Replace(const std::string& pattern, const std::string& text, const std::string& replacement);
    static std::vector<std::string> Split(const std::string& pattern, const std::string& text);

    static bool IsChineseCh(const std::string& text);
    static bool IsPhone(const std::string& text);
    static bool IsMobilePhone(const std::string& text);  // one that begins with 13
    static bool IsNumber(const std::string& text);
    static bool IsNotNagtive(const std::string& text);
    static bool IsUint(const std::string& text);
    static bool IsEnglisCh(const std::string& text);
    static bool IsNumAndEnCh(const std::string& text);
    static bool IsEmail(const std::string& text);
    static bool IsURL(const std::string& text);
    // Whether each part between dots is a number up to 255.
    static bool IsIPv4(const std::string& text);
    // In lower case only.
    static bool IsIPV6(const std::string& text);

    // How often the part occurs, without overlaps.
    static int GetStringCount(std::string_view text, std::string_view part);
    // The text's length, in which a Chinese character counts twice.
    static int GetCount(const std::string& text);
};
