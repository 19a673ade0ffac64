// Finds words in a player's text that nobody should have to read, and masks them. The words stand in "BadWords", one a
// line. A Chinese word is also found with other letters between its own.
//
//     if (!FilterWord::Instance->IsIllegal(text)) text = FilterWord::Instance->ReplaceBadWord(text, '*');
#pragma once

#include <atomic>
#include <memory>
#include <string>
#include <string_view>
#include <unordered_set>
#include <vector>

class FilterWord {
public:
    static inline std::unique_ptr<FilterWord> Instance;
    // The words have been read, or there are none. Until then nothing may be asked.
    static inline std::atomic<bool> isInitFinished = false;

    // Makes the instance, once, which reads its words in the background.
    static void Create();

    // Adds words.
    void LoadDictionary(const std::vector<std::string>& words) { m_words->Add(words); }

    // Whether the text may stay as it is, despite the name: false where it holds a forbidden word. It is made for a
    // name or a line.
    bool IsIllegal(std::string_view source) const;
    // The same for so many letters from a place on, taken as one word.
    bool IsIllegal(std::string_view source, int index, int length) const;
    // With the letter in the place of each one of a forbidden word.
    std::string ReplaceBadWord(std::string_view source, char replaceChar) const;

private:
    struct Words {
        std::unordered_set<std::u32string> Set;
        size_t MaxLength = 0;  // in letters

        void Add(const std::vector<std::string>& words);
        bool Allow(std::u32string part) const;
    };

    std::shared_ptr<Words> m_words = std::make_shared<Words>();  // shared with the thread that reads them
};
