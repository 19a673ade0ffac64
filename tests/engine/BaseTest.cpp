/*
 * Checks the engine's basic tools: the ordered map, events and the owners of their calls, dates,
 * text and random numbers. The expected values are worked out by hand, so they also show the finer
 * rules, such as where a new key lands or what a broken byte becomes. The log sink and the random
 * seed are global. The event test silences the log and restores it at its end, and the random test
 * sets its seed before it draws.
 */
#include <gtest/gtest.h>

#include "engine/base/DateTime.h"
#include "engine/base/Event.h"
#include "engine/base/Log.h"
#include "engine/base/OrderedMap.h"
#include "engine/base/Random.h"
#include "engine/base/Text.h"

using namespace engine;

namespace {

std::string Keys(const OrderedMap<int, std::string>& map) {
    std::string keys;
    for (const auto& [key, value] : map) keys += std::to_string(key) + " ";
    return keys;
}

}  // namespace

TEST(OrderedMap, NewKeysTakeTheLastFreedPlace) {
    OrderedMap<int, std::string> map{{1, "a"}, {2, "b"}, {3, "c"}, {4, "d"}};
    map.Set(2, "replaced");
    EXPECT_EQ(Keys(map), "1 2 3 4 ");
    // Removing 2 and then 4 frees the second and the fourth place. The last one freed is filled
    // first, so 50 goes fourth, 60 goes second, and 70 finds no gap and is appended.
    map.Remove(2);
    map.Remove(4);
    map.Add(50, "e");
    map.Add(60, "f");
    map.Add(70, "g");
    EXPECT_EQ(Keys(map), "1 60 3 50 70 ");
    EXPECT_EQ(map.Count(), 5);
}

TEST(OrderedMap, ThrowsOnMissingAndDoubledKeys) {
    OrderedMap<int, std::string> map{{1, "a"}};
    EXPECT_THROW(map.At(2), Error);
    EXPECT_THROW(map.Add(1, "b"), Error);
    EXPECT_EQ(map.At(1), "a");
    EXPECT_EQ(map.GetOr(2, "none"), "none");
}

TEST(OrderedMap, FindsEverythingAfterManyChanges) {
    OrderedMap<int, int> map;
    for (int i = 0; i < 1000; ++i) map[i * 7] = i;
    for (int i = 0; i < 1000; i += 2) EXPECT_TRUE(map.Remove(i * 7));
    // The even i were removed, so 500 of the 1000 keys are left, among them 7, which belongs to i
    // = 1.
    for (int i = 0; i < 1000; ++i) EXPECT_EQ(map.Contains(i * 7), i % 2 == 1);
    OrderedMap<int, int> copy;
    copy = map;
    EXPECT_EQ(copy.Count(), 500);
    EXPECT_EQ(copy.At(7), 1);
}

TEST(Event, HandlersMayComeGoAndFailWhileItFires) {
    Log::SetSink([](Log::Level, std::string_view) {});
    std::string seen;
    auto event = std::make_unique<Event<int>>();
    // Declared before the first handler, which catches it by reference and reads it only when the
    // event fires, after it has been assigned.
    int second = 0;
    // In the first firing this handler writes 1, removes the second before its turn, adds one that
    // must wait for the next firing, and throws. The third still runs, which gives 17.
    const int first = event->Add(Free([&](int) {
        seen += "1";
        event->Remove(second);
        event->Add(Free([&](int) { seen += "n"; }));
        throw Error("broken");
    }));
    second = event->Add(Free([&](int) { seen += "2"; }));
    event->Add(Free([&](int value) { seen += std::to_string(value); }));
    (*event)(7);
    EXPECT_EQ(seen, "17");
    event->Remove(first);
    // This handler destroys the event that is calling it. The firing still ends properly, with 8
    // and n added to the text.
    event->Add(Free([&](int) { event.reset(); }));
    (*event)(8);
    EXPECT_EQ(seen, "178n");
    EXPECT_EQ(event, nullptr);
    Log::SetSink({});
}

TEST(Life, CallsEndWithTheirOwner) {
    std::string seen;
    Event<int> event;
    auto owner = std::make_unique<Living>();
    const std::function<int()> answer = owner->Tied([] { return 5; });
    event.Add(owner->Tied([&](int value) { seen += std::to_string(value); }));
    event(1);
    EXPECT_EQ(answer(), 5);
    // Ends the calls tied so far but not the owner: the handler tied afterwards still hears the 2,
    // and falls silent when the owner is gone.
    owner->EndCalls();
    event.Add(owner->Tied([&](int value) { seen += "n" + std::to_string(value); }));
    event(2);
    owner = nullptr;
    event(3);
    EXPECT_EQ(seen, "1n2");
    // A call whose owner has ended gives the default value of its result, here 0 instead of 5.
    EXPECT_EQ(answer(), 0);
    EXPECT_TRUE(event.Empty());
}

TEST(DateTime, CountsTicksFromYearOne) {
    EXPECT_EQ(DateTime::From(1970, 1, 1).Ticks, DateTime::UnixEpochTicks);
    const DateTime date = DateTime::Parse("2026-12-22T10:05:07.25");
    EXPECT_EQ(date.Format("yyyy_MM_dd HH:mm:ss.fff"), "2026_12_22 10:05:07.250");
    EXPECT_EQ(date.ToIso(), "2026-12-22T10:05:07.25");
    EXPECT_EQ(date.DayOfWeek(), 2);
    EXPECT_EQ(date.LatestDayOfWeek(2), date.Date());
    // 7 stands for Sunday: from Tuesday the 22nd, the latest Sunday is the 20th. Asking for the
    // day itself gives the same date.
    EXPECT_EQ(date.LatestDayOfWeek(7), DateTime::From(2026, 12, 20));
    EXPECT_EQ(date.LatestDayOfWeek(3), DateTime::From(2026, 12, 16));
    EXPECT_EQ(date.DayOfYear(), 356);
    // February has no 31st, so the day is cut to the last of the month, the 29th in the leap year
    // 2028.
    EXPECT_EQ(DateTime::From(2028, 1, 31).AddMonths(1).ToIso(), "2028-02-29T00:00:00");
    EXPECT_THROW(DateTime::Parse("2026-02-30"), Error);
    EXPECT_THROW(DateTime::Parse("tomorrow"), Error);
}

TEST(Text, BrokenBytesAreLettersOfTheirOwn) {
    // The four bytes after the third letter make one emoji. The next two begin a letter that the
    // exclamation mark cuts short, so each becomes U+FFFD and the mark itself survives; so does
    // the stray last byte.
    const std::string_view text = "aü你\xF0\x9F\x98\x80\xE4\xBD!\x80";
    std::u32string letters;
    for (size_t place = 0; place < text.size();) letters += ReadLetter(text, place);
    EXPECT_EQ(letters, U"aü你\U0001F600\uFFFD\uFFFD!\uFFFD");
}

TEST(Text, OnlyWholeNumbersAreNumbers) {
    EXPECT_EQ(ParseNumber<int>(" +12\n"), 12);
    EXPECT_EQ(ParseNumber<float>("-2.5"), -2.5f);
    // The last one is a proper number but exceeds the largest 32-bit int, 2147483647.
    for (const char* text : {"", " ", "+", "+-1", "12a", "1 2", "3000000000"})
        EXPECT_FALSE(ParseNumber<int>(text)) << text;
}

TEST(Random, ItsSeedIsItsWholeState) {
    Random::SetSeed(7);
    Random::Range(0, 10);
    // The seed read after one draw is enough to repeat the next draw exactly.
    const int32_t seed = Random::Seed();
    const int first = Random::Range(0, 1'000'000);
    Random::SetSeed(seed);
    EXPECT_EQ(Random::Range(0, 1'000'000), first);
    // An empty range gives its lower bound.
    EXPECT_EQ(Random::Range(3, 3), 3);
}
