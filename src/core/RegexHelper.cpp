/*
 * Runs PCRE2 patterns over UTF-8 texts, and builds the named checks and the letter counts beside
 * them. Pattern owns one compiled pattern with its match data; IsMatch, Replace and Split each
 * make one for the call and drop it afterwards. Most named checks hand a fixed pattern to IsMatch,
 * where ^ and $ make it cover the whole text, while the IP checks cut up or count the text first.
 * A faulty pattern, or a text that can't be matched, ends in Fail as an engine::Error.
 */
#include "core/RegexHelper.h"

// Has to stand before the include: it makes names such as pcre2_compile mean the 8-bit functions.
#define PCRE2_CODE_UNIT_WIDTH 8
#include <pcre2.h>

#include "engine/base/Errors.h"
#include "engine/base/Text.h"

namespace {

// Takes the positive codes of compiling as well as the negative ones of matching. A message too
// long for the buffer is cut, but still ends with a 0.
[[noreturn]] void Fail(int code) {
    char reason[128]{};
    pcre2_get_error_message(code, reinterpret_cast<PCRE2_UCHAR*>(reason), sizeof reason);
    throw engine::Error(std::string("a pattern: ") + reason);
}

PCRE2_SPTR Bytes(const std::string& text) {
    return reinterpret_cast<PCRE2_SPTR>(text.data());
}

class Pattern {
public:
    struct Place {
        size_t first, end;
    };

    explicit Pattern(const std::string& pattern) {
        int error = 0;
        size_t place = 0;
        // With PCRE2_DOLLAR_ENDONLY a $ holds only at the very end; without it "12\n" would pass
        // as a number. PCRE2_UTF makes classes and ranges work on letters instead of bytes.
        m_code.reset(
            pcre2_compile(Bytes(pattern), pattern.size(), PCRE2_UTF | PCRE2_DOLLAR_ENDONLY, &error, &place, nullptr));
        if (!m_code) Fail(error);
        m_match.reset(pcre2_match_data_create_from_pattern(m_code.get(), nullptr));
    }

    // The first match from there on.
    std::optional<Place> Find(const std::string& text, size_t from) {
        // The whole text goes in with an offset, not its tail, so ^ still means the start of the
        // text and the places, in bytes, count from there.
        const int result = pcre2_match(m_code.get(), Bytes(text), text.size(), from, 0, m_match.get(), nullptr);
        if (result == PCRE2_ERROR_NOMATCH) return std::nullopt;
        if (result < 0) Fail(result);
        const size_t* places = pcre2_get_ovector_pointer(m_match.get());
        return Place{places[0], places[1]};
    }

    std::string Replace(const std::string& text, const std::string& replacement) {
        // The size is a first guess. With "a" replaced by "xyz" in "aaa" it is 6; the first pass
        // reports that 10 are needed with the 0, the text grows to 9, and the second pass
        // succeeds. Without a match the text comes back unchanged.
        std::string result(text.size() + replacement.size(), ' ');
        for (;;) {
            size_t length = result.size() + 1;  // with the 0 at the end
            const int count = pcre2_substitute(m_code.get(), Bytes(text), text.size(), 0,
                                               PCRE2_SUBSTITUTE_GLOBAL | PCRE2_SUBSTITUTE_OVERFLOW_LENGTH,
                                               m_match.get(), nullptr, Bytes(replacement), replacement.size(),
                                               reinterpret_cast<PCRE2_UCHAR*>(result.data()), &length);
            if (count < 0 && count != PCRE2_ERROR_NOMEMORY) Fail(count);
            result.resize(count < 0 ? length - 1 : length);
            if (count >= 0) return result;
        }
    }

private:
    struct Free {
        void operator()(pcre2_code* code) const { pcre2_code_free(code); }
        void operator()(pcre2_match_data* match) const { pcre2_match_data_free(match); }
    };
    std::unique_ptr<pcre2_code, Free> m_code;
    std::unique_ptr<pcre2_match_data, Free> m_match;
};

}  // namespace

// An empty text is refused before the pattern is compiled, so even a faulty pattern doesn't throw
// then.
bool RegexHelper::IsMatch(const std::string& pattern, const std::string& text) {
    return !text.empty() && Pattern(pattern).Find(text, 0).has_value();
}

std::string RegexHelper::Replace(const std::string& pattern, const std::string& text, const std::string& replacement) {
    return Pattern(pattern).Replace(text, replacement);
}

std::vector<std::string> RegexHelper::Split(const std::string& pattern, const std::string& text) {
    Pattern separator(pattern);
    std::vector<std::string> parts;
    size_t start = 0;
    // An empty match ends the splitting, since start would not move on and the loop would never
    // end. "a,b," split at "," gives "a", "b" and an empty last part.
    for (auto found = separator.Find(text, 0); found && found->end > found->first;
         found = separator.Find(text, start)) {
        parts.push_back(text.substr(start, found->first - start));
        start = found->end;
    }
    parts.push_back(text.substr(start));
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
    // "-12.5" passes; ".5" and "5." don't, as digits are needed on both sides of the point.
    return IsMatch(R"(^-?\d+$|^(-?\d+)(\.\d+)?$)", text);
}
bool RegexHelper::IsNotNagtive(const std::string& text) {
    return IsMatch(R"(^\d+$)", text);
}
bool RegexHelper::IsUint(const std::string& text) {
    // Needs one digit other than 0 somewhere: "007" passes, "000" doesn't.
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
    // The pattern leaves at most three digits after leading zeros, so std::stoi can't overflow. An
    // empty part, as in "1..2", fails in IsMatch.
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
    // An empty part is found at every place without moving on, which would loop forever.
    if (part.empty()) return count;
    for (size_t place = text.find(part); place != std::string_view::npos; place = text.find(part, place + part.size()))
        ++count;
    return count;
}

int RegexHelper::GetCount(const std::string& text) {
    int length = 0;
    for (size_t place = 0; place < text.size();) {
        // The loop has no step of its own; ReadLetter moves place past the letter.
        const char32_t letter = engine::ReadLetter(text, place);
        length += letter >= 0x4e00 && letter <= 0x9fa5 ? 2 : 1;
    }
    return length;
}
