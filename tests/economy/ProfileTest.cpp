/*
 * Checks that the player's profile survives bad data, restarts, changes to the number of stages
 * and the meeting with a cloud record. Most tests write raw keys through DB or change LocalUser,
 * call Start to read everything back, and then look at the values. StoredValue is the common base
 * that lets some of them go over the stored values without knowing their types. The rest check
 * rules that depend on the day or on counters, such as daily rewards, VIP months and likes.
 */
#include <array>
#include <functional>
#include <limits>
#include <set>

#include "core/ServerFlag.h"
#include "core/TextValues.h"
#include "economy/PlayerFixture.h"
#include "engine/services/Json.h"

namespace {

using ProfileTest = PlayerFixture;

// Tells the kind of value by its dynamic type. What is neither a number nor a text must be a list,
// or the cast to a reference throws.
std::string TextOf(const StoredValue& value) {
    if (const auto* number = dynamic_cast<const Stored<int>*>(&value)) return std::to_string(number->Get());
    if (const auto* text = dynamic_cast<const Stored<std::string>*>(&value)) return text->Get();
    return Join(dynamic_cast<const StoredList&>(value), ",");
}

}  // namespace

TEST_F(ProfileTest, OneUnreadableKeyTakesItsDefaultAlone) {
    // One bad entry spoils the whole list: even the readable 3 in front is given up and the stars
    // are 0 again, at full length. StageAvailableCount next to it keeps its 7.
    DB::SetString("StageStars", "3|x|2");
    DB::SetString("FreeItems", "1|many");
    DB::SetString("PurchaseTime", "today");
    DB::SetString("GetHeartTime1", "soon");
    DB::SetString("FreeHeartEndTime", "never");
    DB::SetInt("StageAvailableCount", 7);
    DB::SetInt("Coins", -5);
    DB::SetString("LocalHead", "9");
    Start();
    const LocalUser& user = LocalUser::Current;
    EXPECT_EQ(user.StageStars.size(), static_cast<size_t>(CapsConfig::TotalStageCount));
    EXPECT_EQ(user.StageStars[0], 0);
    EXPECT_EQ(user.StageAvailableCount, 7);
    EXPECT_EQ(user.Coins, 0);
    EXPECT_EQ(user.LocalHead, "6");
    EXPECT_EQ(Items().GetNormalItemCount(), 0);
    EXPECT_FALSE(HeartManager::IsFreeHeart());
}

TEST_F(ProfileTest, NothingThatIsStoredKeepsThePlayerOut) {
    LocalUser& user = LocalUser::Current;
    HeartManager::UseHeart();
    HeartManager::StartFreeHeart(engine::TimeSpan::FromMinutes(5));
    user.ChangePayScore(PayScores::OpenMall);
    // The calls above come before the keys are gathered, so what they store is spoiled too. The
    // cloud values add keys that the profile may not have written yet.
    std::set<std::string> keys;
    for (const std::string& key : DB::GetStringArray("_GameKeys", ',')) keys.insert(key);
    for (const StoredValue* value : StoredValue::InCloud())
        if (!value->Key().empty()) keys.insert(value->Key());
    const std::function<void(const std::string&)> faults[] = {
        [](const std::string& key) { DB::SetString(key, "x|,-"); },
        [](const std::string& key) { DB::SetString(key, "-9223372036854775808"); },
        [](const std::string& key) { DB::SetInt(key, std::numeric_limits<int>::max()); },
        [](const std::string& key) { DB::SetInt(key, std::numeric_limits<int>::min()); },
        [](const std::string& key) { DB::SetFloat(key, std::numeric_limits<float>::quiet_NaN()); },
    };
    for (const auto& spoil : faults) {
        // Each fault overwrites every key, so a round doesn't depend on what the one before left
        // behind.
        for (const std::string& key : keys) spoil(key);
        ASSERT_NO_THROW(Start());
        EXPECT_GE(user.StageAvailableCount, 1);
        EXPECT_LE(user.StageAvailableCount, CapsConfig::TotalStageCount);
        int index = 0;
        EXPECT_NO_THROW(user.GetVipDays(); user.CanGetDailyReward(index); user.GetHardLevel(); user.GetPayLevel();
                        HeartManager::RefreshHeart(); Items().Update());
        EXPECT_GE(HeartManager::HeartCount, 0);
        EXPECT_LE(HeartManager::HeartCount, HeartManager::MaxHeartCount);
    }
}

TEST_F(ProfileTest, NoTwoValuesMeetInTheCloud) {
    std::set<std::string_view> keys, cloudKeys;
    for (const StoredValue* value : StoredValue::InCloud()) {
        // The second member of what insert returns is false for a key that is already in the set.
        EXPECT_TRUE(keys.insert(value->Key()).second) << value->Key();
        EXPECT_TRUE(cloudKeys.insert(value->Cloud().Key).second) << value->Cloud().Key;
    }
    // Without this the test would also pass if the loop had nothing to go over.
    EXPECT_FALSE(cloudKeys.empty());
}

TEST_F(ProfileTest, BehindAStageAllBeforeItAreWonAndThoseAfterItKeepTheirPoints) {
    LocalUser& user = LocalUser::Current;
    const int last = CapsConfig::TotalStageCount;
    // Each row holds the stage, the finished count and the open one. A stage past the end is cut
    // to the last, which has no next to open. Behind stage 2 the stars are 3, 3, 0 and the scores
    // 500, 500, 10: later stages lose their stars but keep their points.
    for (const auto& [stage, finished, open] : {std::array{last + 5, last, last}, {2, 2, 3}, {0, 0, 1}}) {
        user.StageStars = {1, 1, 1};
        user.StageScores = {10, 10, 10};
        user.JumpBehind(stage, 3, 500);
        EXPECT_EQ(user.FinishedStageCount, finished);
        EXPECT_EQ(user.StageAvailableCount, open);
        for (size_t i = 0; i < 3; ++i) {
            const bool isWon = static_cast<int>(i) < finished;
            EXPECT_EQ(user.StageStars[i], isWon ? 3 : 0) << stage;
            EXPECT_EQ(user.StageScores[i], isWon ? 500 : 10) << stage;
        }
    }
}

TEST_F(ProfileTest, MergedWithTheCloudNothingThatWasWonIsLost) {
    LocalUser& user = LocalUser::Current;
    user.FinishedStageCount = 7;
    user.StageStars = {3, 1, 2};
    user.Coins = 40;
    user.DisplayName = "Ann";
    user.NeedMoveHeadToNextStage = 0;
    user.DailyGetRewardDay = 261221;
    user.VipGetRewardDay = 400101;
    struct Case {
        // A reference, so the rows build on each other. The record's 9 in the second row raises
        // the finished count from 7, and the two rows after it expect that 9.
        StoredValue& value;
        engine::Json kept;                  // in the record
        // Empty means that the device has nothing to send.
        std::optional<engine::Json> cloud;  // what the record gets
        std::string stored;                 // what the device has afterwards
    };
    // Stars merge place by place, the larger one winning: 3,1,2 on the device and 1,3 in the
    // record give 3,3,2 and then zeros. The longer list has one stage more than the game knows,
    // and that entry must be kept.
    std::vector<int> stars(static_cast<size_t>(CapsConfig::TotalStageCount));
    stars[0] = stars[1] = 3, stars[2] = 2;
    std::vector<int> moreStars = stars;
    moreStars.push_back(2);
    const std::string both = Join(stars, ","), withNewer = Join(moreStars, ",");
    const Case cases[] = {
        {user.FinishedStageCount, 5, 7, "7"},
        {user.FinishedStageCount, 9, {}, "9"},
        {user.FinishedStageCount, "many", 9, "9"},
        {user.FinishedStageCount, nullptr, 9, "9"},
        {user.StageStars, "1,3", both, both},
        {user.StageStars, "3|x", both, both},
        {user.StageStars, withNewer, {}, withNewer},
        {user.Coins, 900, 40, "40"},
        {user.DisplayName, "Ben", "Ann", "Ben"},
        {user.DisplayName, nullptr, "Ben", "Ben"},
        {user.DisplayName, "", "Ben", "Ben"},
        {user.NeedMoveHeadToNextStage, 1, 0, "0"},
        {user.DailyGetRewardDay, 300101, 261221, "261221"},
        {user.VipGetRewardDay, 261220, {}, "261220"},
        {user.LocalHead, "5", {}, "1"},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.value.Key() + " " + c.kept.dump());
        // Asked before the merge, which changes the value. So the record is offered "Ann" even
        // though the device takes over "Ben" afterwards.
        EXPECT_EQ(c.value.ForCloud(c.kept), c.cloud);
        // The result isn't checked here, since some rows change nothing even the first time.
        c.value.MergeFromCloud(c.kept);
        EXPECT_FALSE(c.value.MergeFromCloud(c.kept)) << "a second time it is no news";
        EXPECT_EQ(TextOf(c.value), c.stored);
    }
}

TEST_F(ProfileTest, ARollBackTakesEverythingOver) {
    LocalUser& user = LocalUser::Current;
    user.StageAvailableCount = 12;
    user.StageStars = {3, 3};
    user.Coins = 900;
    user.FreeItems = "1|2";
    // Unlike a merge, this lowers values too: null brings back the default of 1, and 50 coins
    // replace 900. The stars 1,0,2 add up to 3, where keeping the best of both would give 8.
    user.StageAvailableCount.TakeFromCloud(nullptr);
    user.StageStars.TakeFromCloud("1,0,2");
    user.Coins.TakeFromCloud(50);
    user.FreeItems.TakeFromCloud("4|5");
    StoredValue::ReadAnew();
    EXPECT_EQ(user.StageAvailableCount, 1);
    EXPECT_EQ(user.StageStars[0] + user.StageStars[1] + user.StageStars[2], 3);
    EXPECT_EQ(user.Coins, 50);
    EXPECT_EQ(user.FreeItems, "4|5");
}

TEST_F(ProfileTest, WhatChangesIsStored) {
    LocalUser& user = LocalUser::Current;
    user.Coins += 7;
    user.StageStars.Set(4, 3);
    user.HardScore = 20;
    // Assume changes the value without storing it, so the restart finds 1 again, while the three
    // changes above it last.
    user.StageAvailableCount.Assume(9);
    Start();
    EXPECT_EQ(user.Coins, 7);
    EXPECT_EQ(user.StageStars[4], 3);
    EXPECT_EQ(user.HardScore, 20);
    EXPECT_EQ(user.StageAvailableCount, 1);
}

TEST_F(ProfileTest, ProgressOutlivesAListOfLevelsThatIsMissing) {
    LocalUser::Current.StageAvailableCount = 12;
    LocalUser::Current.FinishedStageCount = 11;
    // With no stages known, the count must not serve as an upper limit, or the progress would be
    // cut to nothing.
    const int stages = std::exchange(CapsConfig::TotalStageCount, 0);
    Start();
    EXPECT_EQ(LocalUser::Current.StageAvailableCount, 12);
    EXPECT_EQ(LocalUser::Current.FinishedStageCount, 11);
    CapsConfig::TotalStageCount = stages;
}

TEST_F(ProfileTest, NothingLowersTheProgressWhileTheRoadIsShorter) {
    LocalUser::Current.StageAvailableCount = 26;
    LocalUser::Current.FinishedStageCount = 25;
    const int stages = std::exchange(CapsConfig::TotalStageCount, 10);
    Start();
    // Both calls run while the stored progress is beyond the shorter road. The count reads as 10
    // meanwhile, but the 26 and 25 underneath must not be overwritten, as the second restart
    // shows.
    LocalData::OpenNextStage();
    LocalUser::Current.FinishStage(10);
    EXPECT_EQ(LocalUser::Current.StageAvailableCount, 10);
    CapsConfig::TotalStageCount = stages;
    Start();
    EXPECT_EQ(LocalUser::Current.StageAvailableCount, 26);
    EXPECT_EQ(LocalUser::Current.FinishedStageCount, 25);
}

TEST_F(ProfileTest, WhoeverHasFinishedTheRoadGoesOnWhenItGrows) {
    CapsConfig::LoadBlockerDatas();
    const auto startWith = [this](int stage) {
        // Equal counts mean that the newest open stage is already won. From 25 the first round
        // opens 26; the second must stop there, since 26 isn't finished. Stage 20 stays because of
        // the gates loaded above.
        LocalUser::Current.StageAvailableCount = LocalUser::Current.FinishedStageCount = stage;
        for (int i = 0; i < 2; ++i) {  // the first one may have ended at the title
            Start();
            LocalData::OpenNextStage();
        }
        return LocalUser::Current.StageAvailableCount.Get();
    };
    EXPECT_EQ(startWith(25), 26);
    EXPECT_EQ(LocalUser::Current.NeedMoveHeadToNextStage, 1);
    EXPECT_EQ(startWith(20), 20) << "a gate follows";
    EXPECT_EQ(startWith(60), 60);
}

TEST_F(ProfileTest, ProgressIsKnownByWhatCanStillBeRead) {
    const auto startWith = [this](const char* unreadable, int newest, int finished, int lastScored) {
        DB::SetInt("StageAvailableCount", newest);
        DB::SetInt("FinishedStageCount", finished);
        std::vector<int> scores(60, 0);
        if (lastScored > 0) scores[static_cast<size_t>(lastScored - 1)] = 500;
        DB::SetIntArray("StageScores", scores);
        // Has to come after the readable values, because it overwrites one of them. The lost count
        // follows from the other: 25 finished gives 26 open, and the reverse.
        DB::SetString(unreadable, "many");
        Start();
        return std::pair<int, int>(LocalUser::Current.StageAvailableCount, LocalUser::Current.FinishedStageCount);
    };
    EXPECT_EQ(startWith("StageAvailableCount", 26, 25, 25), std::pair(26, 25));
    EXPECT_EQ(startWith("FinishedStageCount", 26, 25, 25), std::pair(26, 25));
    // Here the open stage alone would suggest 19 finished. The score of stage 20 shows that it was
    // won.
    EXPECT_EQ(startWith("FinishedStageCount", 20, 20, 20), std::pair(20, 20)) << "it waits before the gate";
    DB::SetString("StageAvailableCount", "many");
    Start();
    EXPECT_EQ(LocalUser::Current.FinishedStageCount, 20) << "the scores alone tell it";
}

TEST_F(ProfileTest, EffectsThatWereSwitchedOffStayOff) {
    // Without this key CheckFirstRun acts as on a first run and turns the effects on. The second
    // call must respect the stored 0.
    DB::DeleteKey("PlayTime");
    LocalData::CheckFirstRun();
    EXPECT_TRUE(GlobalVars::UseShaderEffects);
    DB::SetInt("MoreEffect", 0);
    Start();
    LocalData::CheckFirstRun();
    EXPECT_FALSE(GlobalVars::UseShaderEffects);
}

TEST_F(ProfileTest, OldProfilesKnowTheirProgressByTheirScores) {
    DB::DeleteKey("FinishedStageCount");
    std::vector<int> scores(12, 0);
    // The last stage with points decides, not how many have some: index 11 is stage 12, although
    // just two scores are set. The open count of 100000 is cut to the number of stages.
    scores[3] = scores[11] = 500;
    DB::SetIntArray("StageScores", scores);
    DB::SetInt("StageAvailableCount", 100000);
    Start();
    EXPECT_EQ(LocalUser::Current.FinishedStageCount, 12);
    EXPECT_EQ(LocalUser::Current.StageAvailableCount, CapsConfig::TotalStageCount);
}

TEST_F(ProfileTest, DailyRewardsCountOnInWeeks) {
    struct Case {
        int lastIndex, daysAgo;
        bool can;
        int index;
    };
    // The day after index 9 gives 10. A missed day moves on to the start of the next week, 14, and
    // from index 0 to 7. Negative days lie in the future: two days ahead is refused like a reward
    // taken today, but 300 days ahead doesn't block the player.
    for (const Case& c : {Case{9, 1, true, 10}, Case{9, 2, true, 14}, Case{9, 0, false, 9}, Case{0, 400, true, 7},
                          Case{9, -2, false, 9}, Case{9, -300, true, 14}}) {
        LocalUser::Current.DailyRewardedDay = c.lastIndex;
        LocalUser::Current.DailyGetRewardDay = LocalUser::DayNumber(Now.AddDays(-c.daysAgo));
        int index = 0;
        EXPECT_EQ(LocalUser::Current.CanGetDailyReward(index), c.can) << c.daysAgo;
        EXPECT_EQ(index, c.index) << c.daysAgo;
    }
}

TEST_F(ProfileTest, ADailyRewardThatNeverWasCountsAsNone) {
    for (const int stored : {-9, std::numeric_limits<int>::min(), std::numeric_limits<int>::max()})
        for (const int daysAgo : {0, 1, 5}) {
            LocalUser::Current.DailyRewardedDay = stored;
            LocalUser::Current.DailyGetRewardDay = LocalUser::DayNumber(Now.AddDays(-daysAgo));
            // Starts below zero, so a call that leaves the index untouched fails as well. Adding
            // one to the largest int would overflow, which the stored limits try out.
            int index = -1;
            LocalUser::Current.CanGetDailyReward(index);
            EXPECT_GE(index, 0) << stored << ", " << daysAgo;
        }
}

TEST_F(ProfileTest, VipRunsByTheMonth) {
    LocalUser& user = LocalUser::Current;
    EXPECT_EQ(user.GetVipDays(), -1);
    // Day numbers hold year, month and day in two digits each. This month has run out, hence -2,
    // while -1 means no VIP at all. The restart goes one month on from the old start, not from
    // today, and the 31st becomes the 30th in the shorter month; 22 days have passed since.
    user.VipStartDay = 261031;
    EXPECT_EQ(user.GetVipDays(), -2);
    user.RestartVIP();
    EXPECT_EQ(user.VipStartDay, 261130);
    EXPECT_EQ(user.GetVipDays(), 22);
    user.EndVIP();
    EXPECT_EQ(user.GetVipDays(), -1);
}

TEST_F(ProfileTest, ASecondLikeIsRefusedAndCostsAChance) {
    LocalUser& user = LocalUser::Current;
    EXPECT_TRUE(user.SaveSentimentRecord("anna"));
    EXPECT_FALSE(user.CanSentiment("anna"));
    EXPECT_FALSE(user.SaveSentimentRecord("anna"));
    // The shorter name must not be taken for the "anna" already recorded. It uses the third
    // chance, as the refused like cost the second.
    EXPECT_TRUE(user.SaveSentimentRecord("ann"));
    EXPECT_FALSE(user.SaveSentimentRecord("ben")) << "three chances a day";
}

TEST_F(ProfileTest, SignalsOfSkillCountInTheFirstStages) {
    LocalUser& user = LocalUser::Current;
    // Sets its own numbers, so the result doesn't hang on the shipped table. From stage 13 on the
    // signal changes neither the score nor its counter, which stays at 2.
    CapsConfig::Instance->HardScoresMap.Set(HardScores::WrongMove, {-2, -1, true});
    user.ChangeHardScore(HardScores::WrongMove);
    user.ChangeHardScore(HardScores::WrongMove);
    EXPECT_EQ(user.HardScore, 12);
    user.StageAvailableCount = 13;
    user.ChangeHardScore(HardScores::WrongMove);
    EXPECT_EQ(user.HardScore, 12);
    EXPECT_EQ(user.HardScoresCountArray[ToNumber(HardScores::WrongMove)], 2);
}

TEST_F(ProfileTest, ServerFlagsAreReadLeniently) {
    ServerFlag& flags = ServerFlag::Instance();
    // The first of two equal names wins. A name without a value or with an unreadable one gives
    // the caller's default, further values are ignored, and a space in front belongs to the name.
    flags.LoadServerFlag("a,1|a,2|b|c,3,4| d,5|e,x");
    EXPECT_EQ(flags.GetIntFlag("a"), 1);
    EXPECT_EQ(flags.GetIntFlag("b", 9), 9);
    EXPECT_EQ(flags.GetIntFlag("c"), 3);
    EXPECT_TRUE(flags.ContainsKey(" d"));
    EXPECT_EQ(flags.GetIntFlag("e", 9), 9);
}
