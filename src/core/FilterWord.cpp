/*
 * Keeps a set of forbidden words in small, plain letters and looks up pieces of a text in it.
 * Create starts the reading, Add fills the set, and Allow judges one piece; both forms of
 * IsIllegal and ReplaceBadWord cut the text into letters and ask Allow. The set has no lock, so
 * lookups have to wait for isInitFinished.
 */
#include "core/FilterWord.h"

#include <algorithm>

#include "core/ConfigOperator.h"
#include "engine/base/Errors.h"
#include "engine/base/Text.h"

namespace {

std::u32string LettersOf(std::string_view text) {
    std::u32string letters;
    for (size_t place = 0; place < text.size();) letters += engine::ReadLetter(text, place);
    return letters;
}

bool IsChinese(char32_t letter) {
    return letter >= U'\u4e00' && letter <= U'\u9fa5';
}

// Of the Latin and the Russian alphabet.
char32_t ToLower(char32_t letter) {
    // This sign stands amid the capitals from 0xc0 to 0xde but has no small form, so it must not
    // be shifted.
    constexpr char32_t Multiply = 0xd7;
    const bool isLatin = (letter >= U'A' && letter <= U'Z') || (letter >= 0xc0 && letter <= 0xde && letter != Multiply);
    if (isLatin || (letter >= 0x410 && letter <= 0x42f)) return letter + 0x20;
    return letter >= 0x400 && letter <= 0x40f ? letter + 0x50 : letter;
}

// Letters as wide as Chinese ones become plain ones, and capitals small.
char32_t ToDBC(char32_t letter) {
    constexpr char32_t WideBlank = 0x3000, FirstWide = 0xff01, LastWide = 0xff5e, Distance = 0xfee0;
    if (letter == WideBlank) return U' ';
    // Wide 'A', 0xff21, less 0xfee0 is 0x41, a plain 'A', which ToLower then makes 'a'.
    return ToLower(letter >= FirstWide && letter <= LastWide ? letter - Distance : letter);
}

}  // namespace

void FilterWord::Create() {
    if (Instance != nullptr) return;
    Instance = std::make_unique<FilterWord>();
    // The callback holds its own share of the words, so they outlive the instance if the reading
    // ends later.
    ConfigOperator("BadWords").ReadToList([words = Instance->m_words](const auto& lines) {
        if (lines) engine::Guard("forbidden words", [&] { words->Add(*lines); });
        // Comes after Add, since it opens the set to readers, and is set without a list too, or
        // they would wait forever.
        isInitFinished = true;
    });
}

void FilterWord::Words::Add(const std::vector<std::string>& words) {
    for (const std::string& line : words) {
        std::u32string word = LettersOf(line);
        // An empty word must stay out of the set: Allow strips a piece without Chinese letters
        // down to nothing and would then find it forbidden.
        if (word.empty()) continue;
        std::ranges::transform(word, word.begin(), ToDBC);
        MaxLength = std::max(MaxLength, word.size());
        Set.insert(std::move(word));
    }
}

bool FilterWord::Words::Allow(std::u32string part) const {
    constexpr char32_t LastLatin = 0xff;
    if (!part.empty() && part.front() <= LastLatin) std::ranges::transform(part, part.begin(), ToLower);
    if (Set.contains(part)) return false;
    // The second lookup sees the Chinese letters alone, so a word is found although blanks or
    // digits part its letters.
    std::erase_if(part, [](char32_t letter) { return !IsChinese(letter); });
    return !Set.contains(part);
}

bool FilterWord::IsIllegal(std::string_view source, int index, int length) const {
    const std::u32string letters = LettersOf(source);
    // A negative index counts as 0, and one past the end becomes the end, where substr gives an
    // empty piece instead of throwing.
    const size_t start = std::min(letters.size(), static_cast<size_t>(std::max(index, 0)));
    return m_words->Allow(letters.substr(start, static_cast<size_t>(std::max(length, 0))));
}

// However long a part is: its Chinese letters may be few.
bool FilterWord::IsIllegal(std::string_view source) const {
    const std::u32string letters = LettersOf(source);
    for (size_t start = 0; start < letters.size(); ++start)
        for (size_t length = 1; start + length <= letters.size(); ++length)
            if (!m_words->Allow(letters.substr(start, length))) return false;
    return true;
}

std::string FilterWord::ReplaceBadWord(std::string_view source, char replaceChar) const {
    const std::u32string letters = LettersOf(source);
    std::vector<bool> isBad(letters.size());
    for (size_t start = 0; start < letters.size(); ++start)
        for (size_t length = 1; start + length <= letters.size() && length <= m_words->MaxLength; ++length)
            if (!m_words->Allow(letters.substr(start, length)))
                std::fill_n(isBad.begin() + static_cast<std::ptrdiff_t>(start), length, true);
    std::string result;
    size_t place = 0;
    for (const bool bad : isBad) {
        const size_t start = place;
        // Moves place by the bytes of one letter, in step with LettersOf, so that isBad fits. A
        // masked letter of three bytes becomes a single replaceChar; the others keep their bytes.
        engine::ReadLetter(source, place);
        if (bad)
            result += replaceChar;
        else
            result += source.substr(start, place - start);
    }
    return result;
}
