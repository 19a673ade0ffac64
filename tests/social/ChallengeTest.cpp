// A day's result in the challenge and its reward, between this game and a real back end that may lose answers.
#include "anim/AnimComponents.h"
#include "cloud/OnlineGame.h"
#include "core/GlobalVars.h"
#include "core/TypeExtend.h"
#include "economy/PaymentManager.h"
#include "server/Backend.h"
#include "server/Database.h"
#include "server/RecordTable.h"
#include "social/ChallengeResults.h"
#include "social/ChallengeRewards.h"
#include "social/RankManager.h"
#include "social/WeekRanking.h"
#include "ui/WindowFixture.h"

namespace {

// Scores in the challenge carry their level: level 2 with 54'321 points is stored as 2 * Unit +
// 54'321. A higher level therefore ranks before a lower one.
constexpr int Unit = CloudChallenge::LevelUnit;

// Joins a real back end, a game that talks to it, and the parts of the challenge under test. The
// fixture is the ChallengeOffer too, so the tests decide what a reward is worth. Most tests book a
// result, disturb the line or the record, and compare what the player, his record and the server
// hold afterwards.
class ChallengeResultTest : public WindowTest, public ChallengeOffer {
protected:
    ChallengeResultTest() {
        ChallengeOffer::Take();
        RegisterAnimComponents();
        // The connection has begun the scene anew.
        Windows = nullptr;
        engine::Scene::CreateRoots();
        Windows = std::make_unique<UIWindowManager>();
        EXPECT_TRUE(Game.LogIn());
        // The same player as the game's, but sending plain requests. Tests use it to act as his
        // other device or to see what the server has stored; it needs the token of the login
        // above.
        me = {Server.Address(), CloudInitializing::Instance->Token, Record().UserId()};
        // A result needs a room, so the player gets one before each test starts.
        EXPECT_TRUE(Ends([&](auto good, auto bad) { Results.AutoJoinRoom(good, bad); }));
    }

    // As the challenge tells it on the next day.
    bool CanGetChallengeReward() const override { return Record().ChallengeLevel >= 0; }
    // The same 25 coins and 30 reputation whatever the rank, so a second payment would show at
    // once as 50 or 60.
    Reward GetChallengeReward(int, int) const override { return {25, 30}; }

    CloudGameUser& Record() const { return *Game.login->CurrentUser(); }

    // Whether it ended with the good one of its two actions.
    template <typename Start>
    bool Ends(Start start) {
        // Runs the game until one of the two actions is called. Calling both, or one of them
        // twice, by then is a failure as well, since a caller would act on it twice.
        int good = 0, bad = 0;
        start(engine::Call(engine::Free([&] { ++good; })), engine::Call(engine::Free([&] { ++bad; })));
        EXPECT_TRUE(Game.Until([&] { return good + bad > 0; }));
        EXPECT_EQ(good + bad, 1);
        return good == 1;
    }
    bool Claims() {
        // The reward itself is dropped here; whether it was paid shows in the coins and the
        // reputation.
        return Ends([&](auto good, auto bad) {
            Rewards.GetChallengeReward(engine::Free([good](const Reward&) { good(); }), bad);
        });
    }
    bool LoadsRanks() {
        return Ends([&](auto good, auto bad) { Ranks.InitChallengeData(good, bad); });
    }
    // Sends a result directly and waits for the answer, without keeping it first as KeepResult and
    // SendKeptResult do.
    void Book(int score, int level) {
        Results.UploadChallengeData(score, level);
        EXPECT_TRUE(Game.Settle());
    }
    // Takes a part of the request's address. One answer is lost, so the next try of the same
    // request gets through.
    void LoseNext(const char* request) { engine::Http::SetLine({.Loses = request}); }

    // Must be declared before Game, which takes its address. Members are destroyed in the reverse
    // order, so the server also outlives the game.
    Backend Server;
    OnlineGame Game{Server.Address()};
    ChallengeResults Results;
    ChallengeRewards Rewards;
    WeekRanking Week;
    RankManager Ranks;
    Backend::Player me;
};

}  // namespace

// The first answer gets lost, so the record still says -1 and the result is kept. Sending it again
// must give one result and a count of 1, not 2, even if the server had taken the first.
TEST_F(ChallengeResultTest, AResultCountsOnceWhateverIsLost) {
    LoseNext("add_challengeData");
    Results.KeepResult(54'321, 2);
    Results.SendKeptResult();
    ASSERT_TRUE(Game.Settle());
    EXPECT_EQ(Record().ChallengeLevel, -1);
    Results.SendKeptResult();
    ASSERT_TRUE(Game.Settle());
    EXPECT_EQ(Record().ChallengeLevel, 2);
    EXPECT_EQ(Record().ChallengeScore, 54'321);
    EXPECT_EQ(Record().ChallengeCount(), 1);
    EXPECT_FALSE(Results.IsCommitingChallengeResult());

    // A worse one isn't sent, and nothing is left for the next start.
    Book(99'999, 1);
    Results.SendKeptResult();
    // No request is under way, so there was nothing left to send: level 1 doesn't beat level 2, in
    // spite of its higher points.
    EXPECT_EQ(engine::Http::Running(), 0);

    ASSERT_TRUE(LoadsRanks());
    EXPECT_TRUE(Ranks.IsCachedDataAvailable());
    const ChallengeRun& run = ChallengeRun::Current();
    EXPECT_EQ(run.MyRank, 1);
    EXPECT_EQ(run.CurrChallengeUserCount, 1);
    ASSERT_EQ(run.m_rankList.size(), 1);
    // The list has the level within the score, whereas the player's own record above keeps the
    // bare 54'321.
    EXPECT_EQ(run.m_rankList[0].ChallengeScore, 2 * Unit + 54'321);

    // The next player loads his own.
    CloudLoginManager::Instance->LogOut();
    EXPECT_FALSE(Ranks.IsCachedDataAvailable());
}

TEST_F(ChallengeResultTest, AResultWaitsForARoom) {
    // A room id of 0 means that he has none. SendKeptResult then has to get a room first, and the
    // result goes out only when that has worked.
    Record().ChallengeRoomId = 0;
    LoseNext("change_challengeRoom");
    Results.KeepResult(54'321, 2);
    Results.SendKeptResult();
    ASSERT_TRUE(Game.Settle());
    EXPECT_EQ(Record().ChallengeLevel, -1);
    // The failed try must not leave the result marked as being sent, or the second SendKeptResult
    // would have nothing to do.
    EXPECT_FALSE(Results.IsCommitingChallengeResult());
    Results.SendKeptResult();
    ASSERT_TRUE(Game.Settle());
    EXPECT_NE(Record().ChallengeRoomId, 0);
    EXPECT_EQ(Record().ChallengeLevel, 2);
    EXPECT_FALSE(Results.IsCommitingChallengeResult());
}

TEST_F(ChallengeResultTest, ARunOverMidnightIsForgottenWithTheDayItCountsFor) {
    // This has to be set before KeepResult, which ties the result to the day that the record names
    // at that moment.
    Record().ChallengeDay = "2020_01_05";
    Record().ChallengeLevel = 1;
    Results.KeepResult(54'321, 2);
    // The reward of that day is taken.
    Record().ChallengeDay = TypeExtend::ToChallengeDay(GlobalVars::ServerTime());
    Record().ChallengeLevel = -1;
    // The record now belongs to today and the result to 2020_01_05, so it is dropped instead of
    // counting for the wrong day.
    Results.SendKeptResult();
    EXPECT_EQ(engine::Http::Running(), 0);
}

// Ben has 5'000 points on level 1, and the player has booked 9'000 himself. Asking for the rank of
// 4'000 points must give 2, behind Ben alone; with his own earlier result counted it would be 3.
TEST_F(ChallengeResultTest, NobodyCompetesWithHimself) {
    const Backend::Player ben = Server.Join('b');
    ben.Call("change_challengeRoom", {{"gameuserid", ben.Id}, {"roomid", Record().ChallengeRoomId.Get()}});
    ben.Call("add_challengeData", {{"gameuserid", ben.Id}, {"challengelevel", 1}, {"challengescore", Unit + 5'000}});
    Book(9'000, 1);
    int ranks = 0;
    Results.GetMyChallengeRankByScore(1, 4'000, engine::Free([&] { ++ranks; }));
    ASSERT_TRUE(Game.Until([&] { return ranks == 1; }));
    EXPECT_EQ(ChallengeRun::Current().CurrChallengeRank, 2);
    // The list of rivals leaves the player out too, so Ben is its only entry.
    Results.GetChallengeLevelScoreRankList(1, 0, true);
    ASSERT_TRUE(Game.Settle());
    ASSERT_EQ(ChallengeRun::Current().CurrLevelChallengeRankList.size(), 1);
    EXPECT_EQ(ChallengeRun::Current().CurrLevelChallengeRankList[0].UserId, ben.Id);
}

TEST_F(ChallengeResultTest, TheRivalsOfTheLevelBeforeDontStay) {
    for (const int level : {1, 2}) {
        // Level 1 joins as 'b' and level 2 as 'c', one rival for each level.
        const Backend::Player other = Server.Join(static_cast<char>('a' + level));
        other.Call("change_challengeRoom", {{"gameuserid", other.Id}, {"roomid", Record().ChallengeRoomId.Get()}});
        other.Call("add_challengeData",
                   {{"gameuserid", other.Id}, {"challengelevel", level}, {"challengescore", level * Unit + 5'000}});
    }
    // A reference, so the checks see what later answers make of the list.
    const std::vector<CloudChallenge>& rivals = ChallengeRun::Current().CurrLevelChallengeRankList;
    // The first answer comes too late.
    Results.GetChallengeLevelScoreRankList(1, 0, true);
    Results.GetChallengeLevelScoreRankList(2, 0, true);
    ASSERT_TRUE(Game.Settle());
    // Both requests were under way together. Only the answer for the level asked for last may fill
    // the list, or the rival of level 1 would stand in it.
    ASSERT_EQ(rivals.size(), 1);
    EXPECT_EQ(rivals[0].ChallengeLevel, 2);
    // With this answer lost, the list must be empty. Keeping the rival of level 2 would show him
    // on level 3.
    LoseNext("GameChallenge/query");
    Results.GetChallengeLevelScoreRankList(3, 0, true);
    ASSERT_TRUE(Game.Settle());
    EXPECT_TRUE(rivals.empty());
}

// Ben, on level 2 with 5'000 points, is the only rival in the room. With 9'000 points the player
// stands second after level 1 and first after level 2, and on level 3 nobody is left to pass.
TEST_F(ChallengeResultTest, EachLevelTellsWhomItHasPassed) {
    const Backend::Player ben = Server.Join('b');
    ben.Call("change_challengeRoom", {{"gameuserid", ben.Id}, {"roomid", Record().ChallengeRoomId.Get()}});
    ben.Call("add_challengeData",
             {{"gameuserid", ben.Id}, {"challengelevel", 2}, {"challengescore", 2 * Unit + 5'000}});
    ChallengeRun& run = ChallengeRun::Current();
    run.CurrChallengeUserCount = 5;
    // No rank yet. The first change of 4 fits a start at place 6, behind the five players counted,
    // and a climb to place 2.
    run.CurrChallengeRank = 0;
    const auto passed = [&](int level) {
        // Counted anew for each call, as the rank that is read afterwards is there only when the
        // action has been called.
        int ranks = 0;
        Results.GetMyChallengeRankByScore(level, 9'000, engine::Free([&] { ++ranks; }));
        EXPECT_TRUE(Game.Until([&] { return ranks == 1; }));
        return run.CurrChallengeRankChange;
    };
    EXPECT_EQ(passed(1), 4);
    EXPECT_EQ(passed(2), 1);
    EXPECT_EQ(passed(3), 0);
}

// Pays only once the server's answer has come. When it is lost, neither coins nor record change,
// and a second claim pays; a third finds nothing more to claim.
TEST_F(ChallengeResultTest, ARewardIsPaidOnceWhateverIsLost) {
    Book(9'000, 1);
    const int coins = PaymentManager::GetInstance().Coins();
    LoseNext("users/");
    EXPECT_FALSE(Claims());
    EXPECT_EQ(PaymentManager::GetInstance().Coins(), coins);
    EXPECT_EQ(Record().ChallengeLevel, 1);
    EXPECT_TRUE(Claims());
    EXPECT_FALSE(Claims());
    EXPECT_EQ(PaymentManager::GetInstance().Coins(), coins + 25);
    EXPECT_EQ(LocalUser::Current.Reputation, 30);
    EXPECT_EQ(Record().PeriodRankScore, 30);
    // The new reputation must have reached the week's list before its rank is asked for.
    ASSERT_TRUE(Game.Settle());
    EXPECT_TRUE(Ends([&](auto good, auto bad) { Week.GetChallengeWeekRank(good, bad); }));
    EXPECT_EQ(Week.ChallengeWeekRank, 1);
}

// PeriodRankScore adds up the rewards of one week, and PeriodRankDay tells which week that is. The
// old 40 are from seven days ago, so the first reward replaces them and gives 30, not 70; the next
// one makes it 60.
TEST_F(ChallengeResultTest, AWeekBeginsWithItsFirstReward) {
    const auto dayBefore = [](int days) { return TypeExtend::ToChallengeDay(GlobalVars::ServerTime().AddDays(-days)); };
    // A run of this week, and the last reward was one of the week before.
    Book(9'000, 1);
    // The version read here goes back with the change. The game's own copy of the record is out of
    // date after that, and the claim has to cope with it.
    const engine::Json record = me.Ask("GET", "users/" + me.Id).Body;
    me.Ask("POST", "users/" + me.Id,
           {{"PeriodRankScore", 40}, {"PeriodRankDay", dayBefore(7)}, {"_version", record["_version"]}});
    EXPECT_TRUE(Claims());
    EXPECT_EQ(Record().PeriodRankScore, 30);
    Book(9'000, 1);
    // Moves the new run to the day before, so that it is no longer the one already claimed.
    Record().ChallengeDay = dayBefore(1);
    EXPECT_TRUE(Claims());
    EXPECT_EQ(Record().PeriodRankScore, 60);
    ASSERT_TRUE(Game.Settle());

    // What got lost on the way to the list goes there when the player looks at it.
    Record().PeriodRankScore = 90;
    EXPECT_TRUE(Ends([&](auto good, auto bad) { Week.GetChallengeWeekRank(good, bad); }));
    EXPECT_EQ(Week.ChallengeWeekRank, 1);
    ASSERT_TRUE(Game.Settle());
    // Asks the server itself, since the game's record would say 90 even if nothing had been sent.
    EXPECT_EQ(me.Find("ChallengeWeekRank", Equal("Week", TypeExtend::WeekOfYear(GlobalVars::ServerTime())))
                  .at(0)
                  .at("Reputation"),
              90);

    // Next year's week with the same number is another one.
    EXPECT_EQ(WeekRanking::Reputation(Record()), 90);
    // 364 days are exactly 52 weeks. The number of the week alone would therefore not tell the two
    // apart.
    Record().Set(WeekRanking::DayKey, dayBefore(364));
    EXPECT_EQ(WeekRanking::Reputation(Record()), 0);
}

TEST_F(ChallengeResultTest, WhoseRewardWaitsKeepsHisPlaceInARoomThatHasClosed) {
    Book(9'000, 1);
    // Closes all rooms directly in the table. The loop takes each room by value, because it
    // changes it before storing it again.
    server::Database(Server.Place()).Write([](server::Connection& connection) {
        server::RecordTable table(connection);
        const server::Bucket& rooms = server::OneBucket("GameChallengeRooms");
        for (server::Record room : table.Select({.Buckets = {&rooms}})) {
            room.Keys["State"] = 0;
            table.Store(rooms, room, {.Now = engine::Time::UtcNow()});
        }
    });
    // His result is still unclaimed, so he must see the ranks of his old room, where he is first.
    EXPECT_TRUE(LoadsRanks());
    EXPECT_EQ(ChallengeRun::Current().MyRank, 1);
}

// The claim reached the server but its answer was lost, so the day is closed there and nothing has
// been paid. After a restart the device must recognize the claim as its own, and pay once though
// it is asked twice.
TEST_F(ChallengeResultTest, TheDeviceThatClosedTheDayPaysAlsoAfterARestart) {
    Book(9'000, 1);
    const int coins = PaymentManager::GetInstance().Coins();
    LoseNext("users/");
    EXPECT_FALSE(Claims());
    Game.Begin();
    ASSERT_TRUE(Game.LogIn());
    Rewards.PayLateReward();
    Rewards.PayLateReward();
    EXPECT_EQ(PaymentManager::GetInstance().Coins(), coins + 25);
    EXPECT_EQ(LocalUser::Current.Reputation, 30);
}

TEST_F(ChallengeResultTest, AClaimThatArrivesAfterTheNextLogInIsPaid) {
    Book(9'000, 1);
    const int coins = PaymentManager::GetInstance().Coins();
    // Cuts the line altogether instead of losing one answer, so that the claim doesn't get to the
    // server during this test.
    engine::Http::SetLine({.IsCut = true, .Loses = {}});
    EXPECT_FALSE(Claims());
    engine::Http::SetLine({});
    Game.Begin();
    ASSERT_TRUE(Game.LogIn());
    Rewards.PayLateReward();
    // For the server the day is still open, so there is nothing to pay yet.
    EXPECT_EQ(PaymentManager::GetInstance().Coins(), coins);

    // Plays the delayed claim by hand, with the mark that the device had stored when it tried.
    // That mark is what later shows the reward to be this device's.
    const engine::Json claim{{"ChallengeLevel", -1},
                             {"ChallengeClosedBy", DB::GetString("ChallengeRewardMark")},
                             {"_version", me.Ask("GET", "users/" + me.Id).Body.at("_version")}};
    EXPECT_EQ(me.Ask("POST", "users/" + me.Id, claim).Code, 200);
    // A change of its own gives the game something to upload. On the way it learns that the record
    // has been closed, and PayLateReward can then pay.
    LocalUser::Current.FinishedStageCount += 1;
    CloudLoginManager::Instance->UploadUserData();
    ASSERT_TRUE(Game.Settle());
    Rewards.PayLateReward();
    Rewards.PayLateReward();
    EXPECT_EQ(PaymentManager::GetInstance().Coins(), coins + 25);
}

TEST_F(ChallengeResultTest, OnlyOneOfTwoDevicesIsPaid) {
    Book(9'000, 1);
    const engine::Json record = me.Ask("GET", "users/" + me.Id).Body;
    // Another device closes the day first and leaves its own mark. The claim of this device then
    // comes with an older state and must fail.
    EXPECT_EQ(me.Ask("POST", "users/" + me.Id,
                     {{"ChallengeLevel", -1}, {"ChallengeClosedBy", "tablet"}, {"_version", record["_version"]}})
                  .Code,
              200);
    const int coins = PaymentManager::GetInstance().Coins();
    EXPECT_FALSE(Claims());
    EXPECT_EQ(PaymentManager::GetInstance().Coins(), coins);
    // The game has taken over the server's record, with the day closed and the other device's
    // mark, so it won't take the reward for its own later.
    EXPECT_EQ(Record().ChallengeLevel, -1);
    EXPECT_EQ(Record().Get<std::string>("ChallengeClosedBy"), "tablet");
}

TEST_F(ChallengeResultTest, WithoutALogInOnePlaysAgainstCreaturesWhoLeaveWithIt) {
    CloudLoginManager::Instance->LogOut();
    std::vector<std::string> names;
    std::vector<std::pair<int, int>> results;
    CapsConfig::LoadConfigFile("LocalChallengeUser", [&](const std::vector<std::string>& fields) {
        names.push_back(fields.at(0));
        results.emplace_back(TypeExtend::ToInt(fields.at(1)), TypeExtend::ToInt(fields.at(2)));
    });
    ASSERT_EQ(names.size(), 40);
    const auto listed = [&] {
        // Without a login the list comes at once, within the call, so nothing has to be waited
        // for.
        int answers = 0;
        Ranks.InitChallengeLocalData(engine::Free([&] { ++answers; }));
        EXPECT_EQ(answers, 1);
        std::vector<std::string> list;
        for (const CloudChallenge& one : Ranks.GetRankList()) list.push_back(one.ChallengeName);
        return list;
    };
    ChallengeRun& run = ChallengeRun::Current();
    // A player without a result gets the first twenty of the forty creatures and rank 0.
    EXPECT_EQ(listed(), std::vector(names.begin(), names.begin() + 20));
    EXPECT_EQ(run.MyRank, 0);

    // Whoever has as many points as the 25th stands before him.
    std::tie(run.CurrChallengeScore, run.CurrChallengeProgress) = results[24];
    // Stores the run as the day's result before it clears it, and the next list is made from what
    // was stored.
    Ranks.QuitLocalChallenge();
    EXPECT_EQ(run.CurrChallengeProgress, 0);
    LocalUser::Current.DisplayName = "Ann";
    // Twenty entries again: the first ten, then places 20 to 24, Ann at 25, and the four behind
    // her. The creature she ties with is the first of those four.
    std::vector<std::string> around(names.begin(), names.begin() + 10);
    around.insert(around.end(), names.begin() + 19, names.begin() + 24);
    around.push_back("Ann");
    around.insert(around.end(), names.begin() + 24, names.begin() + 28);
    EXPECT_EQ(listed(), around);
    EXPECT_EQ(run.MyRank, 25);
    EXPECT_TRUE(Ranks.IsCachedDataAvailable());

    // Yesterday's result has gone.
    DB::SetString("LocalChallengeDataDate", "2020_01_05");
    // Stored values are held in memory, so the date written past them has to be read again.
    StoredValue::ReadAnew();
    listed();
    // The default of -1 tells a level that was set back to 0 from one that is missing.
    EXPECT_EQ(DB::GetInt("LocalChallengeDataMyLevel", -1), 0);

    ASSERT_TRUE(Game.LogIn());
    // The creatures' list must not be taken for the ranks of the player who has just logged in.
    EXPECT_TRUE(Ranks.GetRankList().empty());
    EXPECT_FALSE(Ranks.IsCachedDataAvailable());
}
