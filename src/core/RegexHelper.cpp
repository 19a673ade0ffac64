#include "core/RegexHelper.h"

#include <codecvt>
#include <locale>
#include <regex>

#include "engine/base/Errors.h"

namespace {

constexpr size_t LongestText = 4096;

using Utf8 = std::wstring_convert<std::codecvt_utf8<wchar_t>>;

std::wstring Widen(const std::string& text) {
    if (text.size() > LongestText) throw engine::Error("the text is too long for a pattern");
    return Utf8().from_bytes(text);
}

std::wregex Compile(const std::string& pattern) {
    return std::wregex(Widen(pattern));
}

}  // namespace

bool RegexHelper::IsMatch(const std::string& pattern, const std::string& text) {
    return !text.empty() && std::regex_search(Widen(text), Compile(pattern));
}

std::string RegexHelper::Replace(const std::string& pattern, const std::string& text, const std::string& replacement) {
    return Utf8().to_bytes(std::regex_replace(Widen(text), Compile(pattern), Widen(replacement)));
}

std::vector<std::string> RegexHelper::Split(const std::string& pattern, const std::string& text) {
    const std::wstring wide = Widen(text);
    const std::wregex regex = Compile(pattern);
    std::vector<std::string> parts;
    for (std::wsregex_token_iterator part(wide.begin(), wide.end(), regex, -1), end; part != end; ++part)
        parts.push_back(Utf8().to_bytes(part->str()));
    return parts;
}

bool RegexHelper::IsChineseCh(const std::string& text) {
    return IsMatch("^[\u4e00-\u9fa5]+$", text);
}
bool RegexHelper::IsPhone(const std::string& text) {
    return IsMatch(R"(^\(0\d{2}\)[- ]?\d{8}$|^0\d{2}[- ]?\d{8}$|^\(0\d{3}\)[- ]?\d{7}$|^0\d{3}[- ]?\d{7}$)", text);
}
bool RegexHelper::IsMobilePhone(const std::string& text) {
    return IsMatch(R"(^13\d{9}$)", text);
}
bool RegexHelper::IsNumber(const std::string& text) {
    return IsMatch(R"(^-?\d+$|^(-?\d+)(\.\d+)?$)", text);
}
bool RegexHelper::IsNotNagtive(const std::string& text) {
    return IsMatch(R"(^\d+$)", text);
}
bool RegexHelper::IsUint(const std::string& text) {
    return IsMatch("^[0-9]*[1-9][0-9]*$", text);
}
bool RegexHelper::IsEnglisCh(const std::string& text) {
    return IsMatch("^[A-Za-z]+$", text);
}
bool RegexHelper::IsNumAndEnCh(const std::string& text) {
    return IsMatch("^[A-Za-z0-9]+$", text);
}
bool RegexHelper::IsEmail(const std::string& text) {
    return IsMatch(
        R"(^([\w\-\.]+)@((\[[0-9]{1,3}\.[0-9]{1,3}\.[0-9]{1,3}\.)|(([\w\-]+\.)+))([a-zA-Z]{2,4}|[0-9]{1,3})(\]?)$)",
        text);
}
bool RegexHelper::IsURL(const std::string& text) {
    return IsMatch(R"(^[a-zA-Z]+://(\w+(-\w+)*)(\.(\w+(-\w+)*))*(\?\S*)?$)", text);
}

bool RegexHelper::IsIPv4(const std::string& text) {
    for (const std::string& part : Split(R"(\.)", text))
        if (!IsMatch(R"(^0*\d{1,3}$)", part) || std::stoi(part) > 255) return false;
    return true;
}

bool RegexHelper::IsIPV6(const std::string& text) {
    if (Split(":", text).size() > 8) return false;
    switch (GetStringCount(text, "::")) {
        case 0:
            return IsMatch(R"(^([\da-f]{1,4}:){7}[\da-f]{1,4}$)", text);
        case 1:
            return IsMatch(R"(^([\da-f]{1,4}:){0,5}::([\da-f]{1,4}:){0,5}[\da-f]{1,4}$)", text);
        default:
            return false;
    }
}

int RegexHelper::GetStringCount(std::string_view text, std::string_view part) {
    int count = 0;
    if (part.empty()) return count;
    for (size_t place = text.find(part); place != std::string_view::npos; place = text.find(part, place + part.size()))
        ++count;
    return count;
}

int RegexHelper::GetCount(const std::string& text) {
    int length = 0;
    for (const wchar_t character : Widen(text)) length += character >= 0x4e00 && character <= 0x9fa5 ? 2 : 1;
    return length;
}
