/*
 * Compares raw names with the text that PlayerName makes of them for display.
 */
#include <gtest/gtest.h>

#include "ui/PlayerName.h"

TEST(PlayerNameTest, IsFitForALine) {
    // Wide characters count double towards the default limit of 20: ten Chinese ones fit, while
    // eleven become nine (18) and the ellipsis (1), since ten and the ellipsis would make 21.
    const std::pair<const char*, const char*> names[] = {
        {"Ann", "Ann"},
        {"  Ann\n\n of\tthe  Lake ", "Ann of the Lake"},
        {"[ff0000]Ann[-]", "(ff0000)Ann(-)"},
        {"\u202eAnn\xff", "Ann"},
        {"\U0001f389Ann\U0001f1e9\U0001f1ea", "Ann"},
        {"سارة", "User"},
        {"", "User"},
        {"\n\u200b", "User"},
        {"sixteen letters!", "sixteen letters!"},
        {"twenty letters, all.", "twenty letters, all."},
        {"twenty-one letters is.", "twenty-one letters…"},
        {"ขึ้น", "ขึ้น"},
        {"A\u0301\u0301\u0301\u00ad\u0301nn", "A\u0301\u0301nn"},
        {"湖畔的安娜和她的朋友", "湖畔的安娜和她的朋友"},
        {"湖畔的安娜和她的朋友们", "湖畔的安娜和她的朋…"},
    };
    for (const auto& [name, shown] : names) EXPECT_EQ(PlayerName(name), shown) << name;
    EXPECT_EQ(PlayerName(std::string(1000, 'W'), 5), "WWWW…");
}
