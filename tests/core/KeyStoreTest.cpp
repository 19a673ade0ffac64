/*
 * Checks how DB turns values into texts in the key store and back, and what builds on it: a stored
 * queue and count-downs that outlast their manager. Tests write through DB and then look at the
 * raw text in the store, since saved games depend on that format. The store and the time source
 * are shared by all tests here, so the fixture empties the one before a test and resets the other
 * after it.
 */
#include <gtest/gtest.h>

#include "core/CountDownManager.h"
#include "core/DB.h"
#include "core/Stored.h"
#include "engine/base/Errors.h"
#include "engine/base/Time.h"
#include "engine/services/KeyStore.h"

namespace {

using Ints = std::vector<int>;
using Texts = std::vector<std::string>;

class KeyStoreTest : public testing::Test {
protected:
    void SetUp() override { DB::DeleteAll(); }
    // The count-down test installs a clock that refers to a local variable; it must not stay in
    // place once that test has returned.
    void TearDown() override { engine::Time::SetSource({}); }
    // Reads past DB, so that a test sees the text as it lies in the store.
    static std::string Stored(const std::string& key) { return engine::KeyStore::Current().GetString(key); }
};

}  // namespace

TEST_F(KeyStoreTest, ArraysAreStoredAsTextsAndFilledUp) {
    EXPECT_TRUE(DB::SetIntArray("ints", {3, 0, 12}));
    EXPECT_EQ(Stored("ints"), "3|0|12");
    // An empty array is refused and the former value stays.
    EXPECT_FALSE(DB::SetIntArray("ints", {}));
    EXPECT_EQ(DB::GetIntArray("ints"), (Ints{3, 0, 12}));
    EXPECT_EQ(DB::GetIntArray("none"), Ints{});
    EXPECT_EQ(DB::GetIntArray("none", 7, 5), (Ints{7, 7, 7, 7, 7}));
    // A missing key gives at least one default, even for length 0.
    EXPECT_EQ(DB::GetIntArray("none", 7, 0), Ints{7});
    // The default 7 serves a missing key only; a stored array that is too short is filled up with
    // 0. One that is longer than asked for isn't cut.
    EXPECT_EQ(DB::GetIntArray("ints", 7, 5), (Ints{3, 0, 12, 0, 0}));
    EXPECT_EQ(DB::GetIntArray("ints", 7, 2), (Ints{3, 0, 12}));

    DB::SetFloatArray("floats", {0.5f, 1, 0.00001f});
    EXPECT_EQ(Stored("floats"), "0.5|1|1E-05");
    // Float arrays aren't filled up: 4 are asked for and the 3 stored ones come back.
    EXPECT_EQ(DB::GetFloatArray("floats", 1.5f, 4), (std::vector<float>{0.5f, 1, 0.00001f}));
    DB::SetBoolArray("bools", {true, false});
    EXPECT_EQ(Stored("bools"), "True|False");
    EXPECT_EQ(DB::GetBoolArray("bools"), (std::vector<bool>{true, false}));
    DB::SetVector3("place", {1, 0.5f, 0});
    EXPECT_EQ(DB::GetVector3("place"), (engine::Vector3{1, 0.5f, 0}));
    DB::SetString("place", "1|2");
    // Two numbers don't make a vector, so the zero vector comes back.
    EXPECT_EQ(DB::GetVector3("place"), engine::Vector3());

    DB::SetString("texts", "a,,b");
    EXPECT_EQ(DB::GetStringArray("texts", ','), (Texts{"a", "", "b"}));
    DB::SetString("texts", "");
    // An empty text splits into one empty entry, not into none.
    EXPECT_EQ(DB::GetStringArray("texts", ','), Texts{""});
    DB::SetStringArray("texts", {"x", "y"});
    EXPECT_EQ(Stored("texts"), "x\ny");
    EXPECT_EQ(DB::GetStringArray("texts"), (Texts{"x", "y"}));
}

// Whoever has got an older game back must not miss the present that waits for him.
TEST_F(KeyStoreTest, OlderGamesKnowAQueueOfOne) {
    StoredQueue queue{"queue"};
    queue.Add(12);
    EXPECT_EQ(DB::GetInt("queue"), 12);
    queue.Add(16);
    queue.Remove(12);
    // With one entry left, its plain number lies under the key, where GetInt can read it.
    EXPECT_EQ(DB::GetInt("queue"), 16);
    // A game that knows just the number clears it with 0, and the queue must take that for empty.
    DB::SetInt("queue", 0);
    StoredValue::ReadAnew();
    EXPECT_EQ(queue.Get(), Ints{});
}

TEST_F(KeyStoreTest, LongsAreDecimalTexts) {
    DB::SetLong("long", -5'000'000'000);
    EXPECT_EQ(Stored("long"), "-5000000000");
    EXPECT_EQ(DB::GetLong("long", 9), -5'000'000'000);
    EXPECT_EQ(DB::GetLong("none", 9), 9);
    // Without a default a missing key is an error, as is a text that isn't a number.
    EXPECT_THROW(DB::GetLong("none"), engine::Error);
    DB::SetString("long", "3|x");
    EXPECT_THROW(DB::GetLong("long"), engine::Error);
    EXPECT_THROW(DB::GetIntArray("long"), engine::Error);
}

TEST_F(KeyStoreTest, ListsTheKeysWrittenSinceTheStart) {
    DB::SetInt("first", 1);
    DB::SetInt("second", 2);
    DB::DeleteKey("first");
    const Texts keys = DB::GetStringArray("_GameKeys", ',');
    // The list names itself too after several writes, though after a single one, as below, it
    // holds just the new key. A set is compared because the order doesn't matter.
    EXPECT_EQ(std::set<std::string>(keys.begin(), keys.end()), (std::set<std::string>{"_GameKeys", "second"}));
    DB::DeleteAll();
    EXPECT_FALSE(DB::HasKey("_GameKeys"));
    DB::SetInt("third", 3);
    EXPECT_EQ(Stored("_GameKeys"), "third");
}

TEST_F(KeyStoreTest, TokensStayOutOfTheStore) {
    for (const char* key : {"kiitoken", "savedtoken", "FBToken"}) {
        DB::SetString(key, "secret");
        // DB still answers for the token although the store hasn't got it, and DeleteAll must
        // forget it as well.
        EXPECT_EQ(DB::GetString(key), "secret");
        EXPECT_FALSE(engine::KeyStore::Current().Has(key)) << key;
        DB::DeleteAll();
        EXPECT_FALSE(DB::HasKey(key)) << key;
    }
}

TEST_F(KeyStoreTest, CountDownsGoOnWhileTheGameIsClosed) {
    using Clock = CountDownManager::CountDownType;
    // The clock below captures this by reference, so each assignment to it moves the time for the
    // managers.
    engine::DateTime now = engine::DateTime::From(2026, 12, 22, 10);
    engine::Time::SetSource(
        {.UtcNow = [&] { return now; }, .LocalOffset = [] { return engine::TimeSpan(); }, .RealTime = {}});
    {
        // A second manager is refused while this one lives, so the block ends it before the next
        // is made.
        CountDownManager manager;
        EXPECT_THROW(CountDownManager(), engine::Error);
        // Nothing can be started before Load.
        EXPECT_FALSE(manager.StartCountDown("Draw", 3600, Clock::Local));
        // Stored entries join name and clock with an underscore, as in Odd_Local below, so a name
        // can't contain one.
        EXPECT_THROW(manager.StartCountDown("Lucky_Draw", 3600, Clock::Local), engine::Error);
        EXPECT_EQ(manager.GetCountDownStr("Draw", Clock::Local), "00:00:00");
        manager.Load();
        EXPECT_TRUE(manager.StartCountDown("Draw", 86401, Clock::Local));
        EXPECT_TRUE(manager.StartCountDown("Short", 60, Clock::Server));
        EXPECT_EQ(manager.GetCountDownStr("Draw", Clock::Local), "24:00:01");
        // The clock belongs to the identity of a count-down: the same name on another clock is
        // unknown.
        EXPECT_FALSE(manager.CountDown("Draw", Clock::LocalUTC));
    }
    // Entries that can't be read are skipped, and the others load.
    DB::SetString("CountDownString", "broken,noclock|5,Odd_Local|x," + DB::GetString("CountDownString"));
    // The server clock gains 30 s on top of the 40 that pass, so Short, with its 60 s, is over at
    // 70. Draw follows the local clock and has 86401 - 40 = 86361 s left, which is 23:59:21.
    CountDownManager::ServerAhead = 30;
    now = now.AddSeconds(40);
    CountDownManager manager;
    manager.Load();
    EXPECT_EQ(manager.GetCountDownStr("Draw", Clock::Local), "23:59:21");
    EXPECT_TRUE(manager.CountDown("Draw", Clock::Local));
    EXPECT_FALSE(manager.CountDown("Short", Clock::Server));
    EXPECT_FALSE(manager.CountDown("Odd", Clock::Local));
    now = now.AddSeconds(1);
    manager.Update();
    EXPECT_EQ(manager.GetCountDownStr("Draw", Clock::Local), "23:59:20");
    // A start that now lies in the future would make the wait 30 days longer. Load begins the full
    // time anew instead, and the next Load counts from that new beginning.
    now = now.AddDays(-30);
    manager.Load();
    EXPECT_EQ(manager.GetCountDownStr("Draw", Clock::Local), "24:00:01") << "the clock was put right";
    now = now.AddSeconds(1);
    manager.Load();
    EXPECT_EQ(manager.GetCountDownStr("Draw", Clock::Local), "24:00:00") << "a new start doesn't begin it again";
}
