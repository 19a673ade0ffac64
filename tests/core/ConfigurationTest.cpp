
/*
 * Checks how settings and texts get from files into the game: parsing and saving items, the order
 * in which folders are searched, reading in the background, text tables, packing, and the settings
 * of a title. Tests on the fixture write their files into a temporary folder with Write and then
 * make it known with Open, after which ResourceManager and ConfigOperator find them by bare name.
 * GameEnviroment::Instance, the text folders and CustomConfig are shared by the whole process, so
 * the fixture, or the test itself, sets the first two back.
 */
#include <gtest/gtest.h>

#include "core/ConfigFileItem.h"
#include "core/ConfigRecord.h"
#include "core/GameEnviroment.h"
#include "core/ResourceManager.h"
#include "core/TestFacts.h"
#include "core/TextTable.h"
#include "core/ZipHelper.h"
#include "engine/base/Log.h"
#include "engine/base/TemporaryFolder.h"
#include "engine/services/Device.h"
#include "engine/services/Files.h"
#include "engine/services/Jobs.h"
#include "engine/services/Resources.h"
#include "leveldata/CustomConfig.h"

namespace {

using Texts = std::vector<std::string>;

// Configuration files of its own, in a folder that goes with it.
class ConfigurationTest : public testing::Test {
protected:
    // English is set for each test because the language decides which of the language folders is
    // searched.
    ConfigurationTest() {
        std::filesystem::create_directories(m_assets / "levels");
        GameEnviroment::Instance().CurLanguage = Language::English;
    }
    // This body runs before m_assets is destroyed, so the folders are unregistered while they
    // still exist.
    ~ConfigurationTest() override {
        engine::Resources::RemoveFolders();
        GameEnviroment::Instance() = {};
    }

    void Write(const std::string& file, std::string_view text) { engine::Files::Write(m_assets / file, text); }
    void Open() { ResourceManager::AddTextFolders(m_assets.Path()); }

    engine::TemporaryFolder m_assets;
};

}  // namespace

TEST_F(ConfigurationTest, ReadsItemsAndWritesThemBack) {
    const std::string text =
        "\xEF\xBB\xBF// speeds\r\n"
        "Speed 5 // cells a second\n"
        "\n"
        "  // no item\n"
        "Speed 6\n"
        "Three 5 6\n"
        "Link\thttp://there\n"
        "On TRUE\n"
        "// end";
    Write("config/Motion.txt", text);
    Open();
    ConfigOperator config("Motion");
    ASSERT_TRUE(config.Read());
    EXPECT_EQ(config.GetIntValue("Speed"), 5);
    // The comment mark cuts the value even inside an address; "//there" becomes the item's
    // description.
    EXPECT_EQ(config.GetStringValue("Link"), "http:");
    EXPECT_TRUE(config.GetBoolValue("On"));
    // A comment line is kept as an item so that saving can write it back. Its key is "//" and its
    // line number.
    EXPECT_EQ(config.Items().At("//8").Description, "// end");
    EXPECT_EQ(config.GetIntValue("Three"), 0);
    int value = 7;
    EXPECT_FALSE(config.GetIntValue("Missing", value));
    // A failed lookup still writes to the output: the 7 from before is overwritten with 0.
    EXPECT_EQ(value, 0);
    // A missing item gives 0, but one whose text cannot be read as the wanted type throws.
    EXPECT_THROW(config.GetIntValue("Link"), engine::Error);
    EXPECT_THROW(config.GetBoolValue("Speed"), engine::Error);

    // With false as second argument the text is merged in: Speed keeps its 5 and only More is new.
    config.Read("Speed 9\nMore 1.5", false);
    EXPECT_EQ(config.GetIntValue("Speed"), 5);
    EXPECT_FLOAT_EQ(config.GetFloatValue("More"), 1.5f);

    // Only a developer's machine writes.
    config.Write("Speed", "8");
    config.Save();
    EXPECT_EQ(engine::Files::Read(m_assets / "config/Motion.txt"), text);
    engine::Device::SetDevelopmentEditor(true);
    config.Save();
    // Even where saving is allowed, a configuration without a file throws.
    EXPECT_THROW(ConfigOperator("Missing").Save(), engine::Error);
    engine::Device::SetDevelopmentEditor(false);
    // Items come back in the order they were read, with the later More last. The byte order mark
    // stays, CRLF becomes LF, and the lines that gave no item are gone.
    EXPECT_EQ(engine::Files::Read(m_assets / "config/Motion.txt"),
              "\xEF\xBB\xBF// speeds\n"
              "Speed\t\t\t8\t\t\t\t// cells a second\n"
              "Link\t\t\thttp:\t\t\t\t//there\n"
              "On\t\t\tTRUE\t\t\t\t\n"
              "// end\n"
              "More\t\t\t1.5\t\t\t\t\n");
    ConfigOperator again("Motion");
    ASSERT_TRUE(again.Read());
    EXPECT_EQ(again.GetIntValue("Speed"), 8);
    // The byte order mark is not part of the first line; otherwise that line would not start with
    // "//" and would not be kept as a comment.
    EXPECT_EQ(again.Items().At("//0").Description, "// speeds");
}

TEST_F(ConfigurationTest, RowsLoseEmptyFieldsAndComments) {
    // A row holding a comment is dropped whole, so 4 is missing too. A lone carriage return ends a
    // row, and a row of nothing but separators gives none.
    const auto rows = ConfigOperator::ReadTextTable("1\t2  3\n\n4 // note\n \t\n5\r6", {"\t", " "});
    EXPECT_EQ(rows, (std::vector<Texts>{{"1", "2", "3"}, {"5"}, {"6"}}));
    EXPECT_EQ(ConfigOperator::ReadTextTable("a b\tc", {"\t"}), (std::vector<Texts>{{"a b", "c"}}));
    EXPECT_TRUE(ConfigOperator::ReadTextTable("", {"\t"}).empty());
}

TEST_F(ConfigurationTest, TheDownloadedTextComesFirstThenTheBuiltInThenTheLanguage) {
    Write("config/Items.txt", "built-in");
    Write("config/En_Config/Items.txt", "hidden");
    Write("config/En_Config/Tips.txt", "English");
    Write("config/Th_Config/Tips.txt", "Thai");
    Write("config/Thailand_Config/Tips.txt", "Thailand");
    Write("levels/7.txt", "level");
    Open();
    // The built-in file hides the one of the same name in the language folder, which is only asked
    // when the first is missing.
    EXPECT_EQ(ResourceManager::LoadTextFile("Items"), "built-in");
    EXPECT_EQ(ResourceManager::LoadTextFile("Tips"), "English");
    EXPECT_EQ(ResourceManager::LoadTextFile("7"), "level");
    EXPECT_EQ(ResourceManager::LoadTextFile("None"), "");
    // A name cannot climb out of its folder, although this path would lead to an existing file.
    EXPECT_EQ(ResourceManager::LoadTextFile("../config/Items"), "");
    auto backEnd = std::make_unique<TestTexts>();
    // An empty downloaded text is still an answer: it hides the built-in file, and Read reports
    // success.
    backEnd->Texts["Items"] = "";
    EXPECT_EQ(ResourceManager::LoadTextFile("Items"), "");
    EXPECT_TRUE(ConfigOperator("Items").Read());
    backEnd = nullptr;

    GameEnviroment::Instance() = {};
    GameEnviroment::Instance().CurLanguage = Language::Thailand;
    // The two ways of reading use different folders for the same language: LoadTextFile looks in
    // Th_Config, FindText in Thailand_Config.
    EXPECT_EQ(ResourceManager::LoadTextFile("Tips"), "Thai");
    EXPECT_EQ(ConfigOperator("Tips").FindText(), "Thailand");
}

TEST_F(ConfigurationTest, ReadsListsAndRecordsInTheBackground) {
    Write("config/Words.txt", "\none\n\n\ntwo\n");
    Write("config/File.txt", R"({"filename": "Items", "ConfigVersion": 3})");
    Write("config/Broken.txt", "{");
    Open();
    Texts words;
    ConfigOperator("Words").ReadToList([&](auto list) { words = list.value(); });
    bool isMissing = false;
    ConfigOperator("None").ReadToList([&](auto list) { isMissing = !list; });
    // The callbacks write to locals of this test, so the jobs must have ended before these are
    // read or go out of scope. No Pump is needed for them.
    ASSERT_TRUE(engine::Jobs::Wait(5));
    EXPECT_EQ(words, (Texts{"one", "two"}));
    EXPECT_TRUE(isMissing);

    EXPECT_EQ(ReadAs<ConfigFileItem>(ConfigOperator("File"))->FileName, "Items");
    // A missing file gives an empty result, while one that is there but cannot be parsed throws.
    EXPECT_FALSE(ReadAs<ConfigFileItem>(ConfigOperator("None")));
    EXPECT_ANY_THROW(ReadAs<ConfigFileItem>(ConfigOperator("Broken")));

    std::string answers;
    const auto note = engine::Free(
        [&](std::optional<ConfigFileItem> item) { answers += item ? std::to_string(item->ConfigVersion) : "none"; });
    ReadAsyncAs<ConfigFileItem>(ConfigOperator("None"), note);
    // For a missing file the answer comes within the call, before any job is waited for.
    EXPECT_EQ(answers, "none");
    engine::Log::SetSink([](engine::Log::Level, std::string_view) {});
    ReadAsyncAs<ConfigFileItem>(ConfigOperator("File"), note);
    ReadAsyncAs<ConfigFileItem>(ConfigOperator("Broken"), note);
    ASSERT_TRUE(engine::Jobs::Wait(5));
    // Here the answers come as completions on the main thread, so it takes both Pump and
    // RunCompletions to get them.
    engine::Jobs::Pump();
    BaseApplication::RunCompletions();
    engine::Log::SetSink({});
    // Completions run newest first: after the early "none" comes the one for Broken, then the 3
    // for File. A text that cannot be parsed is logged and answered like a missing one.
    EXPECT_EQ(answers, "nonenone3");
}

TEST_F(ConfigurationTest, TheFirstTextOfAKeyWins) {
    Write("config/A.txt", "Hello first");
    Write("config/B.txt", "Hello second\nBye later");
    Open();
    TextTable table;
    // Only one table may exist at a time, and the one above is still alive.
    EXPECT_THROW(TextTable(), engine::Error);
    table.AddTextMap("A");
    table.AddTextMap("B");
    // A is added first, so its "first" stays and B only contributes Bye. An unknown key gives an
    // empty text.
    EXPECT_EQ(table.GetString("Hello") + table.GetString("Bye") + table.GetString("None"), "firstlater");
    table.Write("Hello", "changed");
    EXPECT_EQ(table.GetString("Hello"), "changed");
    // GetList returns the rows of the file itself, so neither the key taken by A nor the changed
    // value shows here.
    EXPECT_EQ(table.GetList("B"), (std::vector<Texts>{{"Hello", "second"}, {"Bye", "later"}}));
}

TEST(ZipHelper, PacksTextsAndRefusesOthers) {
    EXPECT_EQ(ZipHelper::GZipCompressString(""), "");
    EXPECT_EQ(ZipHelper::GZipDecompressString(ZipHelper::GZipCompressString("二十 levels")), "二十 levels");
    // Input that GZipCompressString did not produce throws instead of coming back as some text.
    EXPECT_THROW(ZipHelper::GZipDecompressString("?"), engine::Error);
    EXPECT_THROW(ZipHelper::GZipDecompressString("AAAA"), engine::Error);
}

TEST(GameEnviroment, ReadsATitlesSettings) {
    GameEnviroment build;
    // Comments are allowed in the settings, and a setting that is left out keeps its default, such
    // as the 30 checked below.
    build.Load(R"({
        // The title.
        "CurSkin": "Elmshade",
        "CurLanguage": "Thailand",
        "EditorChannel": "应用宝",
        "PurchaseRemoveAds": 0.5,
        "OpenPiggy": true,
        "AdsPlatform": [{"platform": 3, "appId": "id"}]
    })");
    EXPECT_EQ(build.CurSkin, SkinName::Elmshade);
    EXPECT_EQ(build.EditorChannel, Channel::应用宝);
    EXPECT_FLOAT_EQ(build.PurchaseRemoveAds, 0.5f);
    EXPECT_TRUE(build.OpenPiggy);
    EXPECT_EQ(build.OpenChallengeStageNum, 30);
    // Platform 3 is admob: the id from the settings beats the one passed in. The call for fb finds
    // no entry and takes "other".
    EXPECT_EQ(build.SetAdParameters(AdPlatform::admob, "other", "key").appId, "id");
    EXPECT_EQ(build.SetAdParameters(AdPlatform::fb, "other", "key").appId, "other");
    // Loading is all or nothing. OpenPiggy stands before the bad value but must not be applied; it
    // is still true below.
    EXPECT_THROW(build.Load(R"({"OpenPiggy": false, "CurSkin": "Nobody"})"), engine::Error);
    EXPECT_THROW(build.Set("NoSuchSetting", "1"), engine::Error);
    EXPECT_TRUE(build.OpenPiggy);

    EXPECT_EQ(build.LanguageStr(), "Thailand");
    build.SetLanguageStr("Thai");
    build.CurLanguage = Language::German;
    // A language text that was set explicitly wins over CurLanguage, even when that changes
    // afterwards.
    EXPECT_EQ(build.LanguageStr(), "Thai");

    EXPECT_EQ(build.GetAdsId(PlacementID::freeCoins), "");
    build.OpenCaldrixCloud = true;
    EXPECT_EQ(build.GetAdsId(PlacementID::levelEnd), "Interstitial0");
    EXPECT_EQ(build.GetAdsId(PlacementID::freeCoins), "Morvath_rewardvideo");
    // A placement without an id of its own falls back to its name; after the change of title this
    // also holds for freeCoins.
    EXPECT_EQ(build.GetAdsId(PlacementID::OnShop), "OnShop");
    build.CurSkin = SkinName::Dunmarra;
    EXPECT_EQ(build.GetAdsId(PlacementID::freeCoins), "freeCoins");
}

TEST(GameEnviroment, APhonesPackageNamesTheChannel) {
    GameEnviroment build;
    build.ChannelName = "GooglePlay";
    EXPECT_EQ(build.GetChannelName(), "GooglePlay");
    EXPECT_EQ(build.GetSDKName(), "");
    std::string channel = "Bazaar";
    // The package reads channel by reference, so assigning to it changes the next answer.
    // PhonePackage outlives this test and has to be reset before channel is gone.
    GameEnviroment::PhonePackage = {.MetaString = [&](const std::string& key) -> std::optional<std::string> {
                                        if (channel == "fails") throw engine::Error("no such package");
                                        return key == "Hestor_Channel" ? std::optional(channel) : std::nullopt;
                                    },
                                    .GoToMarket = {}};
    EXPECT_EQ(build.GetChannelName(), "Bazaar");
    // With a package present the channel comes from the package, while the SDK name is what
    // ChannelName holds.
    EXPECT_EQ(build.GetSDKName(), "GooglePlay");
    EXPECT_FALSE(build.IsSmsMode());
    channel = "";
    EXPECT_EQ(build.GetChannelName(), "GooglePlay");
    channel = "fails";
    build.ChannelName = "";
    // A lookup that throws does not reach the caller; with ChannelName empty as well, this fixed
    // text is the answer.
    EXPECT_EQ(build.GetChannelName(), "error channel");
    GameEnviroment::PhonePackage.reset();
}

TEST(CustomConfig, TakesItsPartOfTheGameConfiguration) {
    ConfigOperator config;
    config.Read("OpenGiftStage 12\nGuideRewards gold:10||item:5-2", true);
    CustomConfig::Init(config);
    EXPECT_EQ(CustomConfig::OpenGiftStage, 12);
    EXPECT_EQ(CustomConfig::OpenLuckyDrawStage, 0);
    // "||" separates the rewards, so the text gives two, the first with the value 10.
    ASSERT_EQ(CustomConfig::GuideRewards.size(), 2u);
    EXPECT_EQ(CustomConfig::GuideRewards[0].Items.at(0).Value, 10);

    GameEnviroment& build = GameEnviroment::Instance();
    // InitVersionCode takes no arguments: it reads title and channel from the shared settings and
    // leaves its three results there.
    const auto versionOf = [&](SkinName title, Channel channel) {
        build.CurSkin = title;
        build.EditorChannel = channel;
        CustomConfig::InitVersionCode();
        return std::to_string(build.clientVersionNumber) + " " + build.VersionString + " " + build.GAVersion;
    };
    EXPECT_EQ(versionOf(SkinName::Marisquo, Channel::None), "2140 1.4.0 1.4.0");
    // GAVersion shows the digits of the number in groups, 9|00|0004. For IOS the middle group
    // loses its padding: 1|00|3115 becomes 1.0.3115.
    EXPECT_EQ(versionOf(SkinName::Belvista, Channel::GooglePlay), "9000004 9000004 9.00.0004");
    EXPECT_EQ(versionOf(SkinName::Belvista, Channel::IOS), "1003115 1003115 1.0.3115");
    build = {};
}
