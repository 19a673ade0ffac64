/*
 * Loads a small list of forbidden words and checks a table of texts against it, once for detection
 * and once for masking. IsIllegal answers true where it finds nothing.
 */
#include <gtest/gtest.h>

#include "core/FilterWord.h"

TEST(FilterWord, FindsAndMasksForbiddenWords) {
    FilterWord filter;
    filter.LoadDictionary({"ＡＢＣ", "坏蛋", "", "坏ab"});
    struct Case {
        const char *text, *masked;
        bool isClean;
    };
    constexpr Case Cases[] = {
        {"", "", true},
        {"a fine day", "a fine day", true},
        {"xAbCy é", "x***y é", false},
        {"ＡＢＣ", "ＡＢＣ", true},  // only the list is folded
        {"大坏蛋!", "大***", false},
        {"坏 蛋", "***", false},  // as long as the longest word
        {"坏...蛋", "坏...蛋", false},
        {"坏AB", "坏AB", true},
    };
    for (const Case& one : Cases) {
        EXPECT_EQ(filter.IsIllegal(one.text), one.isClean) << one.text;
        EXPECT_EQ(filter.ReplaceBadWord(one.text, '*'), one.masked) << one.text;
    }
    // The range counts characters, not bytes: é takes two bytes in UTF-8, yet position 1 is the a.
    EXPECT_FALSE(filter.IsIllegal("éabc", 1, 3));
    EXPECT_TRUE(filter.IsIllegal("éabc", 1, 2));
}
