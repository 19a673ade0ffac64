/*
 * Pins down exact results of small static helpers for count-down texts, numerals, number lists,
 * conversions, enum names, text patterns and music, largely at the edges of their input. The
 * count-down call with a change flag and the music calls keep state from one call to the next, so
 * their expectations hold only in the order in which they stand.
 */
#include <gtest/gtest.h>

#include "core/BuildEnums.h"
#include "core/EnumHelper.h"
#include "core/GameAudio.h"
#include "core/PurchasedItem.h"
#include "core/RegexHelper.h"
#include "core/StringHelper.h"
#include "core/TypeExtend.h"
#include "engine/app/Sound.h"
#include "engine/base/Errors.h"

using engine::DateTime;
using engine::TimeSpan;

TEST(StringHelper, CountDownTexts) {
    // One day, 2 hours, 3 minutes and 4 seconds: the day goes into the hours, 24 + 2 = 26.
    const TimeSpan day = DateTime::From(2026, 1, 2, 2, 3, 4) - DateTime::From(2026, 1, 1);
    EXPECT_EQ(StringHelper::GetTimeCountDownString(day), "26:03:04");
    EXPECT_EQ(StringHelper::GetTimeCountDownString(TimeSpan::FromSeconds(360000)), "100:00:00");
    EXPECT_EQ(StringHelper::GetTimeCountDownString(3700, true), "01:01:40");
    // Without hours the full hour is dropped, not carried into the minutes: 3700 s is 1 h 1 min 40
    // s and leaves 01:40.
    EXPECT_EQ(StringHelper::GetTimeCountDownString(3700, false), "01:40");
    EXPECT_EQ(StringHelper::GetTimeCountDownString(-5, true), "00:00:00");
    EXPECT_EQ(StringHelper::GetTimeCountDownString(-5, false), "00:00");
    EXPECT_EQ(StringHelper::GetTimeCountDownString(0, false), "00:00");  // nothing below 0 is ever noted

    // The last second is one for all count-downs; 0 starts it anew.
    const auto ask = [](int seconds) {
        int64_t left = 0;
        bool change = false;
        // The text goes into a variable first, so that the call has filled left and change before
        // the return expression reads them. The extra half second shows that fractions are cut
        // off.
        const std::string text =
            StringHelper::GetTimeCountDownString(left, change, TimeSpan::FromSeconds(seconds + 0.5));
        return text + " " + std::to_string(left) + (change ? " changed" : "");
    };
    EXPECT_EQ(ask(100), "00:01:40 100");
    // Going from 100 to 99 reports a change; the jump up to 150, the return to 99 and the drop to
    // 0 don't.
    EXPECT_EQ(ask(99), "00:01:39 99 changed");
    EXPECT_EQ(ask(150), "00:02:30 150");
    EXPECT_EQ(ask(99), "00:01:39 99");
    EXPECT_EQ(ask(-60), "00:00:00 0");
}

TEST(StringHelper, ChineseNumerals) {
    // Numerals exist for 1 to 999, and both neighbours give an empty text. 10 to 19 have no
    // leading 一, but 110 keeps it, and 105 fills the missing tens with 零.
    const std::pair<int, const char*> numerals[] = {
        {0, ""},       {7, "七"},         {10, "十"},        {11, "十一"},      {20, "二十"},        {45, "四十五"},
        {100, "一百"}, {105, "一百零五"}, {110, "一百一十"}, {250, "二百五十"}, {999, "九百九十九"}, {1000, ""}};
    for (const auto& [number, text] : numerals) EXPECT_EQ(StringHelper::GetChineseNumber(number), text);
}

TEST(StringHelper, ListsOfNumbers) {
    using Ints = std::vector<int>;
    EXPECT_EQ(StringHelper::TransStringToIntArray("1,2|3", 5), (Ints{1, 2, 3, 0, 0}));
    // Three numbers don't fit into two places. The result is all zeros, not the first two numbers,
    // just as for an unreadable entry.
    EXPECT_EQ(StringHelper::TransStringToIntArray("1,2|3", 2), (Ints{0, 0}));
    EXPECT_EQ(StringHelper::TransStringToIntArray("1,x", 2), (Ints{0, 0}));
    EXPECT_EQ(StringHelper::TransArrayIntToString({3, 0, 1}), "3,0,1");
    EXPECT_EQ(StringHelper::TransArrayIntToString({}), "0");
}

TEST(TypeExtend, NumbersAndDates) {
    EXPECT_EQ(TypeExtend::ToInt(" -12 "), -12);
    // Halves go to the even neighbour: 2.5 becomes 2 and 3.5 becomes 4.
    EXPECT_EQ(TypeExtend::ToInt(2.5), 2);
    EXPECT_EQ(TypeExtend::ToInt(3.5f), 4);
    EXPECT_EQ(TypeExtend::ToInt(PlacementID::banner), 26);
    // 3000000000 is well formed but exceeds the largest 32-bit int, 2147483647.
    for (const char* text : {"", "1.5", "x", "1 2", "3000000000", "+-1"})
        EXPECT_THROW(TypeExtend::ToInt(text), engine::Error) << text;
    EXPECT_EQ(TypeExtend::ToInt64(""), 0);
    EXPECT_FLOAT_EQ(TypeExtend::ToSingle("1E-05"), 0.00001f);
    EXPECT_EQ(TypeExtend::ToString(12345678.0f), "1.234568E+07");
    EXPECT_EQ(TypeExtend::ToChallengeDay(DateTime::From(2020, 3, 5)), "2020_03_05");
    // A week begins on Sunday and the days before the first Sunday are week 1, so 4 January 2026
    // already opens week 2.
    EXPECT_EQ(TypeExtend::WeekOfYear(DateTime::From(2026, 1, 3)), 1);  // a Saturday
    EXPECT_EQ(TypeExtend::WeekOfYear(DateTime::From(2026, 1, 4)), 2);
    EXPECT_EQ(TypeExtend::ToFirstUper("hello"), "Hello");
    EXPECT_TRUE(TypeExtend::IsNullOrWhiteSpace("   "));
    EXPECT_FALSE(TypeExtend::IsNullOrWhiteSpace("\t"));
}

TEST(EnumHelper, FindsMembersByName) {
    EXPECT_EQ(EnumHelper::GetEnum<SkinName>("Dunmarra2"), SkinName::Dunmarra2);
    EXPECT_EQ(EnumHelper::GetEnum<PurchasedItem>("None"), PurchasedItem::None);
    EXPECT_EQ(EnumHelper::GetEnum<PurchasedItem>("Nothing"), std::nullopt);
    EXPECT_EQ(EnumHelper::GetEnumStr(Language::Korean), "Korean");
}

TEST(RegexHelper, Patterns) {
    EXPECT_TRUE(RegexHelper::IsChineseCh("二十"));
    EXPECT_FALSE(RegexHelper::IsChineseCh("二十a"));
    EXPECT_TRUE(RegexHelper::IsPhone("(010) 12345678"));
    EXPECT_TRUE(RegexHelper::IsNumber("-1.5"));
    EXPECT_FALSE(RegexHelper::IsUint("000"));
    EXPECT_TRUE(RegexHelper::IsEmail("a.b-c@some.example.com"));
    EXPECT_FALSE(RegexHelper::IsEmail("a@b"));
    EXPECT_TRUE(RegexHelper::IsURL("https://www.example.com"));
    EXPECT_TRUE(RegexHelper::IsIPv4("192.168.0.255"));
    EXPECT_FALSE(RegexHelper::IsIPv4("192.168.0.256"));
    EXPECT_TRUE(RegexHelper::IsIPV6("1:2:3:4:5:6:7:abcd"));
    EXPECT_FALSE(RegexHelper::IsIPV6("1::2::3"));
    // Matches don't overlap: "aaaa" holds "aa" at 0 and 2, and the one at 1 isn't counted.
    EXPECT_EQ(RegexHelper::GetStringCount("aaaa", "aa"), 2);
    // Neither the 2 characters nor the 4 UTF-8 bytes of the text.
    EXPECT_EQ(RegexHelper::GetCount("二a"), 3);
    EXPECT_EQ(RegexHelper::Split("[0-9]", "a1b2c"), (std::vector<std::string>{"a", "b", "c"}));
    EXPECT_EQ(RegexHelper::Replace("[0-9]+", "a12b", "-"), "a-b");
}

TEST(GameAudio, ATrackAskedForInAPauseComesAfterIt) {
    GameAudio::PlayMusic("OfLevel");
    GameAudio::Pause(0);
    // Asked for during the pause, the new track must wait; the old one stays current until
    // UnPause.
    GameAudio::PlayMusic("OfMap");
    EXPECT_EQ(engine::Sound::CurrentMusic(), "OfLevel");
    GameAudio::UnPause(0);
    EXPECT_EQ(engine::Sound::CurrentMusic(), "OfMap");
    GameAudio::StopMusic(0);
}
