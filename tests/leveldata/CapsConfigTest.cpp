#include <set>

#include "ConfigFixture.h"
#include "LevelFixture.h"
#include "core/ResourceManager.h"
#include "engine/base/Errors.h"
#include "engine/base/Place.h"
#include "engine/services/Resources.h"

using Rewards = std::vector<GameRewards::RewardValue>;

TEST_F(ConfigTest, RewardsFromTheirText) {
    const auto item = [](int id, int value, double hours) {
        return GameRewards::RewardValue{GameRewardType::Item, value, static_cast<PurchasedItem>(id),
                                        engine::TimeSpan::FromHours(hours)};
    };
    const auto plain = [](GameRewardType type, int value) {
        return GameRewards::RewardValue{.Type = type, .Value = value};
    };
    const std::map<std::string, Rewards> online{
        {"", {}},
        {"Gold:100,item:5-2,item:12-1-24,", {plain(GameRewardType::Gold, 100), item(5, 2, 0), item(12, 1, 24)}},
        {"diamond:5,star:1,gift:11", {plain(GameRewardType::Star, 1), plain(GameRewardType::Gift, 11)}},
        {"item:29-1-2,item:29-1-30,item:1-1-6", {item(29, 1, 2), item(29, 1, 0.5), item(1, 1, 0.1)}},
        {"item:7,item:7-1-2-3", {item(7, 0, 0), item(7, 0, 0)}},
        {"petpoint:10,item:24-3", {plain(GameRewardType::PetPoint, 10), item(24, 3, 0)}},
    };
    for (const auto& [text, rewards] : online)
        EXPECT_EQ(CapsConfig::TranslateStrToRewards(text).Items, rewards) << text;
    for (const char* text : {"gold", "gold:", "gold:x", "item:x", "item:5-x"})
        EXPECT_ANY_THROW(CapsConfig::TranslateStrToRewards(text)) << text;

    GameEnviroment::Instance().OffLineMode = true;
    Rewards coins{plain(GameRewardType::Gold, 3), plain(GameRewardType::Gold, 6)};
    coins[1].ItemId = PurchasedItem::None;
    EXPECT_EQ(CapsConfig::TranslateStrToRewards("petpoint:10,item:24-3").Items, coins);
}

TEST_F(ConfigTest, ARewardThatNobodyGetsIsTold) {
    LogWatch log;
    for (const char* text : {"", "gold:0,", "star:1"}) CapsConfig::TranslateStrToRewards(text);
    EXPECT_TRUE(log.Errors.empty());
    const std::vector<std::string> slips{"itm:5-1", "5-1", "item:5", "item:5-1-24-2", "item:99-1"};
    for (const std::string& slip : slips) CapsConfig::TranslateStrToRewards("gold:5," + slip);
    CapsConfig::TranslateStrToRewards("star:1", RewardTexts::OfEvents);
    ASSERT_EQ(log.Errors.size(), slips.size() + 1);
    for (size_t i = 0; i < slips.size(); ++i) EXPECT_TRUE(log.Errors[i].ends_with(": " + slips[i])) << log.Errors[i];
}

TEST_F(ConfigTest, SettingsAndWhatTheyBecomeWithoutTheirKeys) {
    Texts["GameConfig"] =
        "DropAccelarate 12.5\nMap2FogColor 255,128,0\nStageTypeArray 1|2|3\nChallengeReward 10,,20,\n"
        "ChallengeProgress2 7,8\nChallengeRewardGolds1to499 5\nMapAreaEndStage 20,40\n";
    Texts["Translate"] = "En Gold_Coin-coins,coins-money,Hi-Hello-x";
    CapsConfig::MapAreaEndStageArray.clear();
    CapsConfig::ChallengeGold499.clear();
    const CapsConfig& config = CapsConfig::Create();
    EXPECT_FLOAT_EQ(config.DropAcc, 12.5f);
    EXPECT_EQ(config.DropSpeed, 0);
    EXPECT_EQ(CapsConfig::Map2FogColor, (std::vector{1.0f, 128 / 255.0f, 0.0f}));
    EXPECT_EQ(CapsConfig::StageTypeArray, (std::vector{1, 2, 3}));
    EXPECT_EQ(CapsConfig::ChallengeReward, (std::vector{10, 20}));
    EXPECT_EQ(config.ChallengeLeve, (std::vector<std::vector<int>>{{}, {}, {7, 8}, {}, {}}));
    EXPECT_TRUE(CapsConfig::ChallengeGold499.empty()) << "nothing counts without the points";
    EXPECT_EQ(CapsConfig::GetTranslateStr("Hi, a Gold Coin"), "Hello, a money");

    EXPECT_THROW(CapsConfig::Create(), engine::Error);
    EXPECT_EQ(&config, CapsConfig::Instance.get());

    Texts["GameConfig"] = "CoinBase 10,20";
    CapsConfig::Reload();
    EXPECT_EQ(CapsConfig::MapAreaEndStageArray, (std::vector{20, 40})) << "a missing list keeps its values";
}

TEST_F(ConfigTest, AWordInPlaceOfANumberCostsThatNumberAlone) {
    const float usualSpeed = CapsConfig().DropSpeed;
    LogWatch log;
    Texts["GameConfig"] =
        "DropSpeed fast\nDropAccelarate 12.5\nCoinBase 10,,20\nCoinExtra 1,2\nOpenGiftStage soon\n"
        "ChallengeReward 10,many\nChallengeFirstReward 5\nGuideRewards gold:some|gold:5";
    CapsConfig::Create();
    EXPECT_EQ(CapsConfig::Instance->DropSpeed, usualSpeed);
    EXPECT_EQ(CapsConfig::Instance->DropAcc, 12.5f);
    EXPECT_EQ(CustomConfig::CoinExtra, (std::vector{1, 2}));
    EXPECT_EQ(CapsConfig::ChallengeFirstReward, std::vector{5});
    EXPECT_EQ(CustomConfig::GuideRewards.size(), 1u);
    ASSERT_EQ(log.Errors.size(), 5u);
    for (const std::string& error : log.Errors) EXPECT_NE(error.find("GameConfig"), std::string::npos) << error;
}

TEST_F(ConfigTest, TheNewChallengeNeedsAllItsSteps) {
    GameEnviroment::Instance().UseNewChallenge = true;
    std::string text;
    for (int step = 1; step <= 5; ++step) text += "ChallengeStageNormal" + std::to_string(step) + " 4\n";
    Texts["GameConfig"] = text;
    EXPECT_EQ(CapsConfig::Create().ChallengeStageNewUser.size(), 5u);
    Texts["GameConfig"] = text.replace(text.find("Normal3"), 7, "Normal6");
    CapsConfig::Reload();
    EXPECT_TRUE(CapsConfig::Instance->ChallengeStageNormal.empty());
    EXPECT_TRUE(CapsConfig::Instance->ChallengeStageNewUser.empty());
}

TEST_F(ConfigTest, VersionNumbers) {
    EXPECT_EQ(CapsConfig::GetVersionString(1203), "1.2.0.3");
    EXPECT_EQ(CapsConfig::GetVersionString(12345), "12.3.4.5");
    EXPECT_EQ(CapsConfig::GetVersionString(7), "0.0.0.7");
}

TEST_F(ConfigTest, TablesOnTheMainThread) {
    LogWatch log;
    CapsConfig& config = CapsConfig::Create();
    Texts["LevelMap"] = "12\tLevel12\n12 Other\n13 Level13 -2\n14 Level14 x\n";
    config.LoadLevelMap();
    EXPECT_EQ(config.LevelMap.Count(), 2);
    EXPECT_EQ(config.LevelMap.At("12").fileName, "Level12");
    EXPECT_EQ(config.LevelMap.At("13").stepChange, -2);
    EXPECT_EQ(log.Errors, (std::vector<std::string>{"LevelMap Error:12 Other ", "LevelMap Error:14 Level14 "}));
    Texts.erase("LevelMap");
    config.LoadLevelMap();
    EXPECT_EQ(config.LevelMap.Count(), 2) << "without a file the last list stays";

    Texts["Blocker"] = "Map3 50 3 100\nMap1 20 1 30\nMap3 60 3 120\n";
    CapsConfig::LoadBlockerDatas();
    CapsConfig::LoadBlockerDatas();
    EXPECT_EQ(CapsConfig::Blockers.size(), 3u);
    EXPECT_EQ(CapsConfig::MapBlockers.At(2).size(), 2u);
    EXPECT_TRUE(CapsConfig::IsNextToBlocker(20));
    EXPECT_FALSE(CapsConfig::IsNextToBlocker(21));

    Texts["GameDifficulty"] = "10-30 3,10|5,20";
    CapsConfig::LoadGameDifficultys();
    ASSERT_EQ(CapsConfig::GameDifficultys.size(), 2u);
    EXPECT_EQ(CapsConfig::GameDifficultys[1].EndLevel, 30);
    EXPECT_EQ(CapsConfig::GameDifficultys[1].DropAmplification, 20);

    Texts["HardScores"] = "3 IceLabel -1\n4 NutLabel 2.5 0.5";
    config.LoadHardScores();
    EXPECT_EQ(config.HardScoresMap.At(HardScores::WrongCollectIce).valWhenRepeat, 0);
    EXPECT_EQ(config.HardScoresMap.At(HardScores::WrongCollectNut).val, 2.5f);

    Texts["PiggyConfig"] = "2 20 150 400 5:2/12:1 5:3 5 5.99 7";
    config.LoadPiggyConfig();
    const PiggyData& piggy = config.PiggyConfigMap.At(PiggyType::Level1);
    EXPECT_EQ(piggy.unFullReward.At(PurchasedItem::ItemPreGame_AddBomb), 1);
    EXPECT_EQ(piggy.timeLimit, 7);

    Texts["AreaTip"] = "1 Head1 Go_to_the_castle";
    CapsConfig::LoadAreaTips();
    EXPECT_EQ(CapsConfig::AreaTips.at(0).Content, "Go to the castle");
}

TEST_F(ConfigTest, ABadRowCostsThatRowAlone) {
    CapsConfig& config = CapsConfig::Create();
    const auto expect = [&](const char* table, const std::string& rows, const auto& load, const auto& count) {
        LogWatch log;
        Texts[table] = rows;
        load();
        EXPECT_EQ(count(), 2) << table;
        ASSERT_EQ(log.Errors.size(), 1u) << table;
        EXPECT_NE(log.Errors[0].find(table), std::string::npos) << log.Errors[0];
    };
    expect(
        "FailedTimesMap", "1 0.5\n2 x\n3 0.7", [&] { config.LoadFailedTime(); },
        [&] { return config.FaiedTimesMap.Count(); });
    expect(
        "HardScores", "3 a 1\n4 b\n5 c 1", [&] { config.LoadHardScores(); },
        [&] { return config.HardScoresMap.Count(); });
    expect(
        "VipRewards", "1 gold:5\n2 gold:x\n3 gold:7", [&] { config.LoadVIPRewardsMap(); },
        [&] { return config.VipRewardsMap.Count(); });
    expect(
        "PiggyConfig", "1 20 150 400 5:2 5:3 5 5.99 7\n2 20 150 400 5 5:3 5 5.99 7\n3 20 150 400 5:2 5:3 5 5.99 7",
        [&] { config.LoadPiggyConfig(); }, [&] { return config.PiggyConfigMap.Count(); });
    expect("Blocker", "Map3 50 3 100\nMap1 20 1\nMap3 60 3 120", &CapsConfig::LoadBlockerDatas,
           [] { return static_cast<int>(CapsConfig::Blockers.size()); });
    expect("GameDifficulty", "10-30 3,10\n40 3,10\n50-60 3,10", &CapsConfig::LoadGameDifficultys,
           [] { return static_cast<int>(CapsConfig::GameDifficultys.size()); });
    expect("HardLevel", "15 gold:5\nx gold:5\n17 gold:5", &CapsConfig::LoadHardLevel,
           [] { return static_cast<int>(CapsConfig::HardStages.size()); });
    expect("AreaTip", "1 Head1 Go\n2 Head2\n3 Head3 Stay", &CapsConfig::LoadAreaTips,
           [] { return static_cast<int>(CapsConfig::AreaTips.size()); });
    expect("BigGrids", "3 0,0 A 1 1,1 0,0 a\n4 0,0 A 1 1 0,0 a\n5 0,0 A 1 1,1 0,0 a", &CapsConfig::LoadBigGridsData,
           [&] { return config.m_bigGridDataMap.Count(); });
}

TEST_F(ConfigTest, HardStagesCountOutsideRiddlesOnly) {
    Texts["HardLevel"] = "15 gold:5\n";
    CapsConfig::LoadHardLevel();
    ASSERT_NE(CapsConfig::GetHardStage(15), nullptr);
    EXPECT_EQ(CapsConfig::GetHardStage(16), nullptr);
    GlobalVars::SetCurAppFlow(TAppFlow::GameMode_Riddle);
    EXPECT_EQ(CapsConfig::GetHardStage(15), nullptr);
    GlobalVars::SetCurAppFlow(TAppFlow::Map);
    Texts.erase("HardLevel");
    CapsConfig::LoadHardLevel();
    EXPECT_TRUE(CapsConfig::HardStages.empty());
}

TEST_F(ConfigTest, BackgroundTablesSurviveBadRows) {
    LogWatch log;
    CapsConfig::Create();
    Texts["GiftBag"] =
        "1 7 Starter_Pack 2 4.99 0.99 gold:5 1 -1 3 1 0 Blue\n"
        "2 7 No_Price 1 x 0.99 gold:5 1 -1 3 1 0 Blue\n"
        "3 7 Last 0 5 0.99 gold:5 1 -1 3 1 2 Blue\n";
    int completed = 0;
    CapsConfig::LoadOldGiftBag([&] { ++completed; });
    ASSERT_EQ(CapsConfig::GiftBags.size(), 2u);
    EXPECT_EQ(CapsConfig::GiftBags[0].Name, "Starter Pack");
    EXPECT_TRUE(CapsConfig::GiftBags[0].IsOpen);
    EXPECT_FALSE(CapsConfig::GiftBags[1].IsOpen);
    EXPECT_TRUE(CapsConfig::GiftBags[1].ShowInStore);
    EXPECT_EQ(completed, 1);
    EXPECT_EQ(log.Errors.size(), 1u);

    // Items are found by their row, so a bad row must not move the others.
    std::string items;
    for (int item = 0; item < PurchasedItemCount; ++item) items += std::to_string(item) + " a 1 1 1 1 60 5 3\n";
    Texts["Items"] = items;
    CapsConfig::LoadItems();
    EXPECT_EQ(CapsConfig::GetItemPrice(PurchasedItem::ItemPreGame_AddEatColor), 60);
    const std::string last = std::to_string(PurchasedItemCount - 1) + " a 1 1 1 1 ";
    const std::string allButLast = items.substr(0, items.rfind(last));
    for (const std::string& bad : {allButLast, allButLast + last + "x 5 3", last + "70 5 3\n" + allButLast}) {
        Texts["Items"] = bad;
        CapsConfig::LoadItems();
        EXPECT_EQ(CapsConfig::GetItemPrice(PurchasedItem::ItemPreGame_AddEatColor), 60);
    }
    EXPECT_EQ(CapsConfig::GetItemPrice(PurchasedItem::None), 0);
    Texts["Items"] = "";
    CapsConfig::LoadItems();
    EXPECT_TRUE(CapsConfig::GameItems.empty());
}

TEST_F(ConfigTest, BigGridsAreCopiedFromTheirTemplates) {
    CapsConfig::Create();
    Texts["BigGrids"] = "3 0,0 A 1 1,1 0,0 a\n7 0,0|1,0|0,1 Grass 2 2,2 0,-10 grassEdit\n9 0,0 B 1 1,1 0,0 b\n";
    CapsConfig::LoadBigGridsData();
    Texts["BigGrids"] = "";
    CapsConfig::LoadBigGridsData();
    const std::optional<BigGridData> grid = CapsConfig::GetBigGridData(7);
    ASSERT_TRUE(grid);
    EXPECT_EQ(grid->PositionArray, (std::vector<Position>{{0, 0}, {1, 0}, {0, 1}}));
    EXPECT_EQ(grid->SpriteOffset, Position(0, -10));
    EXPECT_EQ(grid->GenObj, 1);
    EXPECT_EQ(CapsConfig::Instance->m_bigGridDataMap.At(7).GenObj, 0);
    EXPECT_FALSE(CapsConfig::GetBigGridData(8));
    EXPECT_EQ(CapsConfig::GetNextBigGridData(7)->ID, 9);
    EXPECT_EQ(CapsConfig::GetPreBigGridData(7)->ID, 3);
    EXPECT_FALSE(CapsConfig::GetNextBigGridData(9));
    EXPECT_FALSE(CapsConfig::GetPreBigGridData(3));
}

TEST_F(ConfigTest, TheLineReaderKeepsSlashesInsideALine) {
    Texts["List"] = "//first\n\n5 url //x\n  \n";
    std::vector<std::vector<std::string>> rows;
    std::vector<std::string> comments;
    CapsConfig::LoadConfigFile(
        "List", [&](const std::vector<std::string>& row) { rows.push_back(row); },
        [&](const std::string& comment) { comments.push_back(comment); });
    EXPECT_EQ(rows, (std::vector<std::vector<std::string>>{{"5", "url", "//x"}}));
    EXPECT_EQ(comments, std::vector<std::string>{"//first"});
}

TEST_F(ConfigTest, WhatTheBackEndSendsNeverClosesTheRoad) {
    ResourceManager::AddTextFolders(engine::InProject("assets"));
    const CapsConfig& builtIn = CapsConfig::Create();
    const float speed = builtIn.DropSpeed, time = builtIn.MoveTime;
    const std::vector<int> ends = CapsConfig::MapAreaEndStageArray;
    const int stages = CapsConfig::TotalStageCount;
    LogWatch log;
    for (const char* sent : {"OpenGiftStage 3", "TotalStageCount many\nDropSpeed fast\nMapAreaEndStage 20,x",
                             "TotalStageCount 0\nDropSpeed 0\nMoveTime -1\nDropAccelarate nan",
                             "TotalStageCount 999999999\nMapAreaEndStage 20,999999999", "TotalStageCount 99.5",
                             "TotalStageCount 99999999999999999999\nMapAreaEndStage 20"}) {
        Texts["GameConfig"] = sent;
        CapsConfig::Reload();
        EXPECT_EQ(CapsConfig::TotalStageCount, stages) << sent;
        EXPECT_EQ(CapsConfig::Instance->DropSpeed, speed) << sent;
        EXPECT_EQ(CapsConfig::Instance->MoveTime, time) << sent;
        EXPECT_GT(CapsConfig::Instance->DropAcc, 0) << sent;
        EXPECT_EQ(CapsConfig::MapAreaEndStageArray, ends) << sent;
    }
    const std::vector<float> cameraEnds = CapsConfig::MapAreaEndPoszArray;
    const std::vector<int> coins = CustomConfig::CoinExtra;
    Texts["GameConfig"] =
        "OpenMapStory 0\nTotalStageCount 60\nMapAreaEndPosZ 9,9,9,9,9\nCoinExtra 0,1,,2,3,4,5\n"
        "EatTime 28\nEatLineEffectInterval -1";
    CapsConfig::Reload();
    EXPECT_EQ(CapsConfig::TotalStageCount, 60) << "the end of the road can still be closed";
    EXPECT_EQ(CapsConfig::MapAreaEndPoszArray, cameraEnds);
    EXPECT_EQ(CustomConfig::CoinExtra, coins);
    EXPECT_LT(CapsConfig::Instance->EatTime, 1) << "the point was lost";
    EXPECT_GT(CapsConfig::EatLineEffectInterval, 0);
    EXPECT_EQ(CapsConfig::Instance->OpenMapStory, 0) << "a switch can be turned off";

    Texts["Blocker"] = "Map1 30 1 10\nMap5 40 5 50\nMap3 60\n";
    CapsConfig::LoadBlockerDatas();
    const auto& gates = CapsConfig::Blockers;
    ASSERT_EQ(gates.size(), ends.size());
    for (size_t area = 0; area < gates.size(); ++area) EXPECT_EQ(gates[area].Stage, ends[area]);
    EXPECT_EQ(gates[1].UnLockStar, 50);
    EXPECT_EQ(gates[1].UnLockUser, 5);
    EXPECT_EQ(CapsConfig::MapBlockers.At(1).at(0).UnLockStar, 50);

    Texts["PiggyConfig"] = "4 20 150 400 5:2 5:3 5 5.99 7";
    CapsConfig::Instance->LoadPiggyConfig();
    EXPECT_EQ(CapsConfig::Instance->PiggyConfigMap.Count(), 4);
    EXPECT_EQ(CapsConfig::Instance->PiggyConfigMap.At(static_cast<PiggyType>(4)).timeLimit, 7);

    Texts["LevelMap"] = "";
    CapsConfig::Instance->LoadLevelMap();
    EXPECT_GE(CapsConfig::Instance->LevelMap.Count(), stages);
    Texts["LevelMap"] = "1 Level1\n2\n3 NoSuchLevel\n4 Level5\n4B Level6\n";
    CapsConfig::Instance->LoadLevelMap();
    const auto& levels = CapsConfig::Instance->LevelMap;
    for (int stage = 1; stage <= stages; ++stage) EXPECT_TRUE(levels.Contains(std::to_string(stage))) << stage;
    EXPECT_EQ(levels.At("4").fileName, "Level5");
    EXPECT_EQ(levels.At("3").fileName, "Level3");

    Texts["Level7"] = "StepLimit 20";
    const auto level = StageData::CreateStageData();
    ASSERT_NO_THROW(level->LoadStageData(7, false));
    EXPECT_TRUE(level->IsPlayable());
    engine::Resources::RemoveFolders();
}

// The tables that come with the game load without a complaint and fit together.
TEST_F(ConfigTest, ShippedTablesAreSound) {
    ResourceManager::AddTextFolders(engine::InProject("assets"));
    LogWatch log;
    CapsConfig& config = CapsConfig::Create();
    config.LoadLevelMap();
    config.LoadHardScores();
    config.LoadPayScores();
    config.LoadFailedTime();
    config.LoadPiggyConfig();
    CapsConfig::LoadBlockerDatas();
    CapsConfig::LoadGameDifficultys();
    CapsConfig::LoadHardLevel();
    CapsConfig::LoadItems();
    CapsConfig::LoadOldGiftBag();
    CapsConfig::LoadBigGridsData();
    EXPECT_TRUE(log.Errors.empty()) << log.Errors[0];

    EXPECT_EQ(CapsConfig::GameItems.size(), static_cast<size_t>(PurchasedItemCount));
    EXPECT_EQ(config.HardScoresMap.Count(), 25);
    EXPECT_EQ(config.PayScoresMap.Count(), 15);
    EXPECT_EQ(config.PiggyConfigMap.Count(), 4);
    EXPECT_GT(config.m_bigGridDataMap.Count(), 0);
    EXPECT_EQ(CapsConfig::MapAreaEndStageArray.back(), CapsConfig::TotalStageCount);
    for (int stage = 1; stage <= CapsConfig::TotalStageCount; ++stage) {
        const LevelMapItem* level = config.LevelMap.TryGet(std::to_string(stage));
        ASSERT_NE(level, nullptr) << stage;
        EXPECT_TRUE(ConfigOperator(level->fileName).FindText()) << stage;
    }
    for (size_t run = 0; run < config.ChallengeLeve[0].size(); ++run) {
        std::set<int> stages;
        for (const std::vector<int>& step : config.ChallengeLeve) stages.insert(step.at(run));
        EXPECT_EQ(stages.size(), 5u) << "the stages of run " << run;
        EXPECT_LT(*stages.rbegin(), GameEnviroment::Instance().OpenChallengeStageNum) << "everybody has won them";
    }
    for (const std::vector<int>& step : config.ChallengeLeve) EXPECT_EQ(step.size(), config.ChallengeLeve[0].size());
    for (int id : {11, 12, 16, 17, 18})
        EXPECT_TRUE(std::any_of(CapsConfig::GiftBags.begin(), CapsConfig::GiftBags.end(), [&](const GiftBag& bag) {
            return bag.Id == id;
        })) << id;

    for (int language = 0; language <= ToNumber(Language::ChineseTraditional); ++language) {
        GameEnviroment::Instance() = {};
        GameEnviroment::Instance().CurLanguage = static_cast<Language>(language);
        CapsConfig::LoadAreaTips();
        for (int area = 1; area <= static_cast<int>(CapsConfig::MapAreaEndStageArray.size()); ++area)
            EXPECT_TRUE(std::any_of(CapsConfig::AreaTips.begin(), CapsConfig::AreaTips.end(),
                                    [&](const StoryData& tip) { return tip.BlockStage == area; }))
                << NameOf(static_cast<Language>(language)) << " " << area;
    }
    engine::Resources::RemoveFolders();
}
