#include <gtest/gtest.h>

#include "core/Analytics.h"
#include "core/Attribution.h"
#include "core/CrashTracker.h"
#include "core/DB.h"
#include "core/EventJournal.h"
#include "core/FireBaseDimension.h"
#include "core/GA.h"
#include "core/GameEnviroment.h"
#include "core/GlobalVars.h"
#include "core/RiddleFacts.h"
#include "core/StatisticsData.h"
#include "core/TestFacts.h"
#include "core/TypeExtend.h"
#include "engine/base/Errors.h"
#include "engine/base/Log.h"
#include "engine/base/TemporaryFolder.h"
#include "engine/base/Time.h"
#include "engine/services/Files.h"

namespace {

// What the services were told.
std::vector<std::string> s_told;

std::vector<std::string> TakeTold() {
    return std::exchange(s_told, {});
}

struct TestEvents : EventAnalytics {
    void DesignEvent(const std::string& name) override { s_told.push_back("design " + name); }
    void DesignEvent(const std::string& name, float value) override {
        s_told.push_back("design " + name + " " + TypeExtend::ToString(value));
    }
    void SetCustomDimension(int number, const std::string& value) override {
        s_told.push_back(std::to_string(number) + " " + value);
    }
};

struct TestApp : AppAnalytics {
    void LogEvent(const std::string& name, const std::vector<Parameter>& parameters) override {
        std::string text = name;
        for (const Parameter& parameter : parameters) {
            text += " " + parameter.Name + "=";
            std::visit(
                [&](const auto& value) {
                    if constexpr (std::is_same_v<std::decay_t<decltype(value)>, std::string>)
                        text += value;
                    else
                        text += std::to_string(value);
                },
                parameter.Value);
        }
        s_told.push_back(text);
    }
    void SetUserProperty(const std::string& name, const std::string& value) override {
        s_told.push_back(name + "=" + value);
    }
    void SetCrashKey(const std::string& key, const std::string& value) override {
        if (key.ends_with("broken")) throw engine::Error("broken service");
        s_told.push_back(key + "=" + value);
    }
};

struct TestEngine : EngineAnalytics {
    void CustomEvent(const std::string& name, const Parameters& parameters) override {
        s_told.push_back("engine " + name + (parameters.empty() ? "" : " " + parameters[0].second));
    }
};

struct TestInstalls : InstallAnalytics {
    void TrackEvent(const std::string& token) override { s_told.push_back("install " + token); }
    void TrackRevenue(const std::string& token, float price, const std::string& currency) override {
        s_told.push_back("install " + token + " " + TypeExtend::ToString(price) + " " + currency);
    }
};

class AnalyticsTest : public testing::Test {
protected:
    void SetUp() override {
        DB::DeleteAll();
        TakeTold();
        engine::Time::Reset();
        FireBaseDimension::Reset();
        Analytics::Events = std::make_unique<TestEvents>();
        Analytics::App = std::make_unique<TestApp>();
        Analytics::Engine = std::make_unique<TestEngine>();
        Analytics::Installs = std::make_unique<TestInstalls>();
        engine::Log::SetSink([this](engine::Log::Level, std::string_view message) { m_log.emplace_back(message); });
    }
    void TearDown() override {
        engine::Log::SetSink({});
        engine::Time::SetSource({});
        GameEnviroment::Instance() = {};
        GlobalVars::ABTest = 0;
    }

    std::vector<std::string> m_log;
    TestPlayer m_player;
    TestPurchases m_purchases;
};

struct TwoRiddles : RiddleFacts {
    TwoRiddles() { Take(); }
    int Count() const override { return 2; }
};

}  // namespace

TEST_F(AnalyticsTest, DimensionsNameThePlayersRanges) {
    const std::pair<int, const char*> coinRanges[] = {{0, "Coins0"},
                                                      {90, "Coins1-89"},
                                                      {91, "Coins90-150"},
                                                      {1000, "Coins901-1000"},
                                                      {1001, "Coins1001-1500"},
                                                      {3000, "Coins2501-3000"},
                                                      {3001, "Coins3001-99999"},
                                                      {-5, "Coins3001-99999"}};
    for (const auto& [number, name] : coinRanges) {
        m_player.CoinCount = number;
        GA::ResetCustomDimensions();
        EXPECT_EQ(TakeTold().at(1), std::string("2 ") + name);
    }
    const std::pair<int, const char*> stageRanges[] = {
        {20, "Stage1-20"},     {21, "Stage21-40"},    {41, "Stage41-80"},
        {640, "Stage601-640"}, {680, "Stage641-720"}, {681, "Stage721-760"},
        {760, "Stage721-760"}, {761, "Stage761-800"}, {1320, "Stage1281-1320"}};
    for (const auto& [number, name] : stageRanges) {
        m_player.Stage = number;
        GA::ResetCustomDimensions();
        EXPECT_EQ(TakeTold().at(2), std::string("3 ") + name);
    }
    GlobalVars::ABTest = 2;
    for (const int none : {0, 1321}) {
        m_player.Stage = none;
        GA::ResetCustomDimensions();
        EXPECT_EQ(TakeTold(), (std::vector<std::string>{"1 UserB", "2 Coins3001-99999"}));
    }
}

TEST_F(AnalyticsTest, QueuedEventsLeaveOneByOne) {
    const engine::DateTime now = engine::DateTime::From(2026, 12, 22, 10);
    engine::Time::SetSource({[=] { return now; }, [] { return engine::TimeSpan(); }, {}});
    DB::SetLong("RegDay", now.AddHours(-51).Ticks);
    m_purchases.Sum = 5;
    FireBaseDimension::state = 0;
    std::vector<std::pair<int, std::string>> sent;
    for (int tenth = 1; tenth <= 230; ++tenth) {
        engine::Time::Advance(0.1);
        if (tenth == 10) {
            FireBaseDimension::LogEvent("A:b:c", {{"Num", int64_t{3}}});
            FireBaseDimension::LogEvent("Second");
            FireBaseDimension::LogEvent("TooMany", std::vector<AppAnalytics::Parameter>(8));
            FireBaseDimension::LogEvent("Third");
        }
        FireBaseDimension::Update();
        for (const std::string& event : TakeTold()) sent.emplace_back((tenth + 5) / 10, event);
    }
    const std::string player = "dimension=0_2 playdays=3060 stage=0";
    EXPECT_EQ(sent, (std::vector<std::pair<int, std::string>>{{11, "AB=UserA_(P2)_(T0-5)"},
                                                              {11, "A_b_c Num=3 " + player},
                                                              {16, "Second " + player},
                                                              {21, "Third " + player}}));
    EXPECT_EQ(m_log, std::vector<std::string>{"firebase too many parameters!"});
}

TEST_F(AnalyticsTest, TheCatalogueKnowsWhoHearsAnEvent) {
    struct Case {
        EventName event;
        std::vector<std::string> always, whileReporting;
    };
    const Case cases[] = {
        {"Ads:GetLimitHeart", {}, {"design Ads:GetLimitHeart", "engine Ads:GetLimitHeart"}},
        {"Ads:GetHeart", {}, {"design Ads:GetHeart"}},
        {"Challenge_UI", {"engine Challenge_UI"}, {"design Challenge_UI", "engine Challenge_UI"}},
        {"Piggy:Login_emerge",
         {"design Piggy:Login_emerge", "engine Piggy:Main_emerge"},
         {"design Piggy:Login_emerge", "engine Piggy:Main_emerge"}},
        {{"NewGiftBag:", "Login", ":PopLimitNotBuy_", "a_1"}, {}, {"design NewGiftBag:Login:PopLimitNotBuy_a_1"}},
        {"Ads:GetHeartt", {}, {}},
    };
    for (const Case& one : cases) {
        GameEnviroment::Instance().EnableGA = false;
        GA::LogEvent(one.event);
        EXPECT_EQ(TakeTold(), one.always) << one.event.Text();
        GameEnviroment::Instance().EnableGA = true;
        GA::LogEvent(one.event);
        EXPECT_EQ(TakeTold(), one.whileReporting) << one.event.Text();
    }
    EXPECT_EQ(engine::Log::TakeMissing(), "no event is called Ads:GetHeartt\n");
    GA::LogEvent("christmas:christmas_coins:", 30);
    EXPECT_EQ(TakeTold(), (std::vector<std::string>{"design christmas:christmas_coins: 30",
                                                    "engine christmas:christmas_coins 30"}));
}

TEST_F(AnalyticsTest, ADeveloperReadsWhatIsReported) {
    const engine::TemporaryFolder folder;
    const std::string file = (folder.Path() / "events").string();
    EventJournal::Open(file);
    GA::LogEvent("level_up", {{"character", "NormalStage7"}, {"level", int64_t{7}}});
    Attribution::Track("CoinSpend");
    const std::string text = engine::Files::Read(file).value_or("");
    EXPECT_NE(text.find("\tapp\tlevel_up\tcharacter=NormalStage7 level=7\n"), std::string::npos) << text;
    EXPECT_NE(text.find("\tinstalls\tCoinSpend\n"), std::string::npos) << text;
}

TEST_F(AnalyticsTest, BreadcrumbsAreNumberedWithoutGaps) {
    CrashTracker::Track("first");
    const int number = std::stoi(TakeTold().at(0));
    CrashTracker::Track(" \t");
    CrashTracker::Track("broken");
    CrashTracker::Track("next");
    const std::string next = std::to_string(number + 1);
    EXPECT_EQ(TakeTold(), std::vector<std::string>{next + "_next=" + next});
    EXPECT_EQ(m_log.at(0), "Please call track Begin!");
}

TEST_F(AnalyticsTest, StepsOfTheFirstRunCountOnceAndInOrder) {
    GameEnviroment::Instance().EnableGA = true;
    GameEnviroment::Instance().clientVersionNumber = 42;
    Attribution::Organic = 0;
    GlobalVars::InvokeStarterStep(StarterStep::GameInited);
    const std::string group = "Starter:ABTest" + std::to_string(GlobalVars::ABTest);
    EXPECT_EQ(TakeTold(), (std::vector<std::string>{"design UserType:thirdParty", "design " + group, "engine " + group,
                                                    "engine Version 42", "design Starter:Starter_000_GameInited",
                                                    "engine Starter_000_GameInited"}));
    EXPECT_EQ(DB::GetInt("ABTest", -1), GlobalVars::ABTest);
    EXPECT_FALSE(DB::HasKey("StarterStep"));
    // A run that ends before the next step draws no second group.
    GlobalVars::InvokeStarterStep(StarterStep::GameInited);
    EXPECT_EQ(TakeTold(), std::vector<std::string>{});
    GlobalVars::InvokeStarterStep(StarterStep::ClickPlayBtn);
    EXPECT_EQ(TakeTold(), std::vector<std::string>{});
    GlobalVars::InvokeStarterStep(StarterStep::ShowLogin);
    GlobalVars::InvokeStarterStep(StarterStep::ShowLogin);
    EXPECT_EQ(TakeTold(), (std::vector<std::string>{"design Starter:Starter_001_ShowLogin",
                                                    "engine Starter:Starter_001_ShowLogin"}));
    EXPECT_EQ(DB::GetInt("StarterStep"), 1);
    GlobalVars::InvokeStarterStep(StarterStep::GameInited);
    EXPECT_EQ(TakeTold(), std::vector<std::string>{});
    GlobalVars::FinishAllStarterStep();
    GlobalVars::InvokeStarterStep(StarterStep::ClickNoticeBtn);
    EXPECT_EQ(GlobalVars::CurStarterStep(), StarterStep::ClickNoticeBtn);
}

TEST_F(AnalyticsTest, ATitleCountsTheInstallEventsThatItHasTokensFor) {
    GameEnviroment::Instance().Load(R"({"AttributionTokens": {"ContinuousLogin3": "abc123", "Buy": "def456"}})");
    Attribution::Track("ContinuousLogin3");
    Attribution::Track("ContinuousLogin4");
    Attribution::TrackRevenue("Buy", 2);
    EXPECT_EQ(TakeTold(), (std::vector<std::string>{"install abc123", "install def456 2 USD"}));
}

TEST_F(AnalyticsTest, AdsComeFasterInLateStages) {
    GlobalVars::ConfiguredADInterval = 30;
    const auto intervalAt = [](int stage) {
        GlobalVars::CurStageNum = stage;
        GlobalVars::RefreshADInterval();
        return GlobalVars::ShowFullScreenADInterval;
    };
    EXPECT_EQ(intervalAt(60), 30);
    EXPECT_EQ(intervalAt(61), 29);
    EXPECT_EQ(intervalAt(119), 0);
    EXPECT_EQ(intervalAt(121), 0);
    GameEnviroment::Instance().CurSkin = SkinName::Marisquo;
    EXPECT_EQ(intervalAt(121), 30);
    GameEnviroment::Instance().OpenCaldrixCloud = true;
    EXPECT_EQ(intervalAt(121), 5);
    GlobalVars::ConfiguredADInterval = 0;
    GlobalVars::CurStageNum = 1;
}

TEST_F(AnalyticsTest, StatisticsKeepTheirStoredForm) {
    StatisticsData statistics = StatisticsData::FromJson("");
    const TwoRiddles riddles;
    statistics.Init();
    EXPECT_EQ(statistics.UnLockBoxHelpCount.size(), 8u);
    statistics.AddEatBlock(TBlockColor::Purple, 3);
    statistics.AddEatBlock(static_cast<TBlockColor>(ToNumber(TBlockColor::MaxCount) - 1), 1);
    statistics.AddUsedItem(PurchasedItemCount, 1);
    statistics.PayGetGolds(14, -5);
    statistics.FinishedChallengeStage(5);
    EXPECT_EQ(m_log.size(), 1u);
    statistics.TotalusePetPoint = 4;

    GlobalVars::SetCurAppFlow(TAppFlow::RiddleScreen);
    for (int i = 0; i < 109; ++i) engine::Time::Advance(0.1);
    statistics.GetStageStatistics().StartPlay();
    for (int i = 0; i < 743; ++i) engine::Time::Advance(0.1);
    statistics.GetStageStatistics().EndPlay();
    GlobalVars::SetCurAppFlow(TAppFlow::Map);
    EXPECT_EQ(statistics.RiddleStage.PlayTime, 75);
    statistics.GetStageStatistics().CostItem = 2;
    statistics.GetStageStatistics().FaileCount5 = 1;

    m_player.Counters = &statistics;
    StatisticsData::Save();
    const std::string stored = DB::GetString("GameStatistics");
    EXPECT_TRUE(stored.starts_with(R"({"MaxCombo":0,"MaxOneStepEatIce":0,)")) << stored;
    EXPECT_NE(stored.find(
                  R"("Stage":{"w":0,"f":0,"f1":0,"f2":0,"f3":0,"f4":0,"q":0,"p":0,"u":0,"q1":0,"c1":0,"c2":2,"f5":1})"),
              std::string::npos);
    StatisticsData read = StatisticsData::FromJson(stored);
    EXPECT_EQ(read.ToJson(), stored);
    EXPECT_EQ(read.TotalEatSomeBlocks[0], 3);
    read.Stage.Reset();
    EXPECT_EQ(read.Stage.CostItem + read.Stage.FaileCount5, 2);
    EXPECT_THROW(StatisticsData::FromJson("[1"), std::exception);
}

TEST_F(AnalyticsTest, ServicesLearnTheDigestOfTheInstallOnly) {
    const std::string id = GlobalVars::GetDeviceId();
    EXPECT_FALSE(id.empty());
    EXPECT_EQ(GlobalVars::GetDeviceId(), id);
    EXPECT_EQ(GlobalVars::GetDeviceDigest().size(), 64u);
    EXPECT_EQ(GlobalVars::GetDeviceDigest().find(id), std::string::npos);
}
