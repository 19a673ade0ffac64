// The settings of one build: which title it is, its language, its sales channel, its versions, which features exist in
// it, and the accounts of outside services. They come from the title's settings file; what the file leaves out keeps
// the value written here. A few are changed while the game runs.
#pragma once

#include <filesystem>
#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "core/BuildEnums.h"
#include "engine/base/OrderedMap.h"

class GameEnviroment {
public:
    // One ad network of the build.
    struct AdParameters {
        AdPlatform platform = AdPlatform::none;
        std::string appId = {};
        std::string appKey = {};
        std::vector<std::string> bannerIds = {};
        std::vector<std::string> naviteIds = {};
        std::vector<std::string> insertIds = {};
        std::vector<std::string> videoIds = {};
        std::vector<std::string> downloadAndWatchids = {};
        bool openRule = false;  // the network's placements follow the rules of the mediation service

        // Each adds an id to its list, unless it is there already.
        void SetBannerId(const std::string& id);
        void SetNaviteId(const std::string& id);
        void SetVideoId(const std::string& id);
        void SetInsertId(const std::string& id);
        void SetDownloadAndWatch(const std::string& id);

        template <typename Fields>
        void DescribeJson(Fields& fields) {
            fields("platform", platform);
            fields("appId", appId);
            fields("appKey", appKey);
            fields("bannerIds", bannerIds);
            fields("naviteIds", naviteIds);
            fields("insertIds", insertIds);
            fields("videoIds", videoIds);
            fields("downloadAndWatchids", downloadAndWatchids);
            fields("openRule", openRule);
        }
    };

    // One project of the engine's analytics.
    struct AnalyticsItem {
        std::string Id;
        std::string Team;
        std::string Name;
    };

    // The settings of the running game. There always are some: without a settings file, the ones below.
    static GameEnviroment& Instance();
    // Puts the settings of a title in their place. Throws where the assets have no such title.
    static void LoadTitle(const std::filesystem::path& assets, const std::string& title);

    // Reads a settings file: a JSON object with the fields below by name, enums by the names of their members, and "//"
    // comments. An unknown field or a value of the wrong kind throws, and changes nothing.
    void Load(const std::string& text);
    // Changes one setting, given as text ("OpenPiggy", "true"). Throws where there is no such setting or no such value.
    void Set(const std::string& name, const std::string& value);

    // Title and language.
    SkinName CurSkin = SkinName::Ambertide;
    Language CurLanguage = Language::Chinese;
    // The language's name, which is also the name of its folder. Once read or set, it stays.
    const std::string& LanguageStr();
    void SetLanguageStr(const std::string& name) { m_languageStr = name; }

    // Channel and store.
    std::string ChannelName;  // the start replaces it with GetChannelName()
    Channel EditorChannel = Channel::None;
    std::string Currency = "CNY";
    int HideStore = 0;                                  // 1 hides every way into the store
    std::string StorePayload;                           // goes with each purchase to the platform's store
    std::string CloudMoolahAppKey, CloudMoolahHashKey;  // the game's account with that store

    // Versions and content.
    int clientVersionNumber = 0;
    std::string VersionString = "0";
    std::string GAVersion = "0.0.0";
    int TotalStageCount = 0;

    // Features. On means that the feature exists in this build.
    bool useLoginUI = true;
    bool useComic = true;
    bool useMiniMap = true;
    bool OpenGift = true;
    bool OpenPet = true;
    bool UseChallenge = true;
    bool UseNewChallenge = false;
    bool EnableRiddleStage = false;
    bool OpenAddOneStep = false;
    bool OpenGiftGuide = false;
    bool OpenTimeStage = false;
    bool OpenPlaneBomb = false;
    bool OpenPiggy = false;
    bool OpenSubscribe = false;
    bool OpenHalloween = false;
    bool OpenChristmas = false;
    bool OpenCollection = false;
    bool OpenChasing = false;
    bool OpenWinningStreak = false;
    bool OpenEasyPlay = false;
    bool OpenDoubleCoins = false;
    bool OpenDailyTasks = false;
    bool OpenWelcomeBack = false;
    bool UseRewardCode = false;
    bool OffLineMode = false;           // no back end
    bool NetReachAble = false;          // a network is there from the start; else ask BackEnd::IsReachable
    bool FastEnter = false;             // loading leaves out the back end and most features
    bool EnableAsyncOperation = true;   // off: background jobs run at once, in place
    bool BirdFlyAnimation = true;       // the intro bird, after stage 1
    bool EnableMoveWhenDroping = true;  // swaps while pieces still fall
    bool UseShaderEffects = true;       // for a new player, who can switch them off and on
    int EffectLevel = 1;                // 0: every device counts as too small for the effects
    bool ABTestIncreaseIAP = false;
    bool PurchaseExtraHeart = true;   // coin packs may raise the number of hearts
    float PurchaseRemoveAds = 4.99f;  // purchases of so much remove ads; below 0.1 they never do
    int AdsCoins = 5;
    int AdsPopStage = 15;
    int ChallengeModeStepReduce = 4;
    int OpenChallengeStageNum = 30;
    int OpenDailyTaskNum = 12;
    int OpenDailyRewardsStageNum = 8;
    int OpenLuckyDrawStage = 15;
    float ShowTimeDuration = 1.2f;  // seconds that a level's end waits before it goes on
    int BlockerSelectorWidth = 0;

    // The back end. A site without an address means the server that runs beside the game.
    ::CloudServerType CloudServerType = ::CloudServerType::Hestor;
    std::string CloudAppID = "game";
    std::string CloudAppKey;
    std::string CloudSite = "us";
    engine::OrderedMap<std::string, std::string> CloudAddresses;  // by the names in CloudInitializing.cpp
    std::string CloudServer;                                      // an address that takes the place of all these
    std::string CloudNumberDomain = "@number.invalid";  // behind players' numbers, where these look like mail addresses
    std::string CloudDefaultPassword;                   // of every account; empty: each has one of its own
    bool CloudIsDebug = false;
    // Who holds the device, on the social platform that the back end plays; for play and tests.
    std::string person;

    // Outside services.
    std::string AttributionAppToken;
    bool AttributionProductionMode = true;
    engine::OrderedMap<std::string, std::string> AttributionTokens;  // of the events that this title counts, by name
    std::string Url_TermsofUse;
    std::string Url_PrivacyPolicy;
    std::string RateUrl;        // the game's page in a store; without one, nobody is asked to rate it
    bool AsksForTerms = false;  // whether the player accepts them, before the first level, where there is no comic
    std::string HelpDesk;       // "https://…"; without one, there is no contact form
    std::string HelpDeskTitle;  // how its tickets name the game
    // The account that writes the tickets. Every player's copy of the game holds its password: it must not be able to
    // do anything else.
    std::string HelpDeskUser, HelpDeskPassword;
    // Services that tell a device its public address, and the country of an address. With both, players in the European
    // Union decide in the settings what becomes of their data.
    std::string AddressLookup, CountryLookup;
    std::string ProbeAddresses;  // of well-known web sites, with blanks between them; one that answers proves a network
    bool EnableGA = false;       // most callers report an event only while this is on

    // Ads.
    std::string ads;  // "local": made-up ones, for play and tests; "consent": the same, and they ask for it
    std::vector<AdParameters> AdsPlatform;
    bool OpenCaldrixCloud = false;  // placements and their rules come from the mediation service
    bool DisableRewardedVideoIntervalControll = false;
    bool HoldingBannerInGame = false;
    float HoldingBannerHeightReduce = 0;

    // Tests and developers.
    bool TestAD = false;
    bool OpenDevModeOnMobile = false;
    bool TestTimeStage = false;
    bool OpenAITest = false;
    bool OpenCheckFuuu = false;
    bool AgileTestMode = false;
    bool TakeViedoMode = false;

    // What a phone tells of the game's own package. Only a phone sets it.
    struct Package {
        std::function<std::optional<std::string>(const std::string& key)> MetaString;
        std::function<void()> GoToMarket;
        bool IsAndroid = true;
    };
    static inline std::optional<Package> PhonePackage;

    // A text of the package's meta-data; none where the key is absent or there is no such package.
    std::optional<std::string> GetMetaStringAndroid(const std::string& key) const;
    // The sales channel, from the package's meta-data where it names one. Never fails.
    std::string GetChannelName() const;
    std::string GetSDKName() const;
    bool CheckIsSDK(const std::string& name) const { return GetSDKName() == name; }
    bool IsSmsMode() const;
    // Opens the game's page in the phone's store.
    void OpenMarket() const;
    bool IsNimbTouTiao() const { return false; }

    // The placement's name for the mediation service; empty while that is off.
    std::string GetAdsId(PlacementID placement) const;
    // The network's entry; a missing one is made with the id and key. Valid until the next call.
    AdParameters& SetAdParameters(::AdPlatform platform, const std::string& appId, const std::string& appKey);
    void ClearADParameters() { AdsPlatform.clear(); }

    using AnalyticsProjects = engine::OrderedMap<SkinName, engine::OrderedMap<Channel, AnalyticsItem>>;
    // The engine-analytics projects of every title, by store.
    static const AnalyticsProjects& InitAnalyticsProjects();

private:
    std::string m_languageStr;
};
