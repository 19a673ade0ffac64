/*
 * Turns text into the settings of one build, held in a single shared instance, and answers
 * questions that depend on them. A table pairs the name of each one-value setting with a pointer
 * to its member; Set looks the name up and hands the text to the Parse overload for the member's
 * type. Load sends the fields of a settings file the same way, except three that hold lists or
 * maps. LoadTitle goes back to the defaults before it loads, so nothing carries over from one
 * title to the next.
 */
#include "core/GameEnviroment.h"

#include <algorithm>
#include <variant>

#include "core/EnumHelper.h"
#include "core/TypeExtend.h"
#include "engine/base/Errors.h"
#include "engine/services/Files.h"
#include "engine/services/JsonRecord.h"

namespace {

using Build = GameEnviroment;
using Member = std::variant<bool Build::*, int Build::*, float Build::*, std::string Build::*, SkinName Build::*,
                            Language Build::*, Channel Build::*, CloudServerType Build::*>;

// One word gives both the key and the member, so the two can't drift apart. A one-value field
// needs its line here, or Set and Load throw at its name.
#define SETTING(name) \
    { #name, &Build::name }
// Every setting that is one value, by its name.
const engine::OrderedMap<std::string, Member> Settings{
    SETTING(CurSkin),
    SETTING(CurLanguage),
    SETTING(ChannelName),
    SETTING(EditorChannel),
    SETTING(Currency),
    SETTING(HideStore),
    SETTING(StorePayload),
    SETTING(CloudMoolahAppKey),
    SETTING(CloudMoolahHashKey),
    SETTING(clientVersionNumber),
    SETTING(VersionString),
    SETTING(GAVersion),
    SETTING(TotalStageCount),
    SETTING(useLoginUI),
    SETTING(useComic),
    SETTING(useMiniMap),
    SETTING(OpenGift),
    SETTING(OpenPet),
    SETTING(UseChallenge),
    SETTING(UseNewChallenge),
    SETTING(EnableRiddleStage),
    SETTING(OpenAddOneStep),
    SETTING(OpenGiftGuide),
    SETTING(OpenTimeStage),
    SETTING(OpenPlaneBomb),
    SETTING(OpenPiggy),
    SETTING(OpenSubscribe),
    SETTING(OpenHalloween),
    SETTING(OpenChristmas),
    SETTING(OpenCollection),
    SETTING(OpenChasing),
    SETTING(OpenWinningStreak),
    SETTING(OpenEasyPlay),
    SETTING(OpenDoubleCoins),
    SETTING(OpenDailyTasks),
    SETTING(OpenWelcomeBack),
    SETTING(UseRewardCode),
    SETTING(OffLineMode),
    SETTING(FastEnter),
    SETTING(EnableAsyncOperation),
    SETTING(BirdFlyAnimation),
    SETTING(EnableMoveWhenDroping),
    SETTING(UseShaderEffects),
    SETTING(EffectLevel),
    SETTING(ABTestIncreaseIAP),
    SETTING(PurchaseExtraHeart),
    SETTING(PurchaseRemoveAds),
    SETTING(AdsCoins),
    SETTING(AdsPopStage),
    SETTING(ChallengeModeStepReduce),
    SETTING(OpenChallengeStageNum),
    SETTING(OpenDailyTaskNum),
    SETTING(OpenDailyRewardsStageNum),
    SETTING(OpenLuckyDrawStage),
    SETTING(ShowTimeDuration),
    SETTING(BlockerSelectorWidth),
    SETTING(CloudServerType),
    SETTING(CloudAppID),
    SETTING(CloudAppKey),
    SETTING(CloudSite),
    SETTING(CloudNumberDomain),
    SETTING(CloudDefaultPassword),
    SETTING(CloudIsDebug),
    SETTING(person),
    SETTING(ads),
    SETTING(AttributionAppToken),
    SETTING(AttributionProductionMode),
    SETTING(Url_TermsofUse),
    SETTING(Url_PrivacyPolicy),
    SETTING(RateUrl),
    SETTING(AsksForTerms),
    SETTING(HelpDesk),
    SETTING(HelpDeskTitle),
    SETTING(HelpDeskUser),
    SETTING(HelpDeskPassword),
    SETTING(AddressLookup),
    SETTING(CountryLookup),
    SETTING(ProbeAddresses),
    SETTING(EnableGA),
    SETTING(OpenCaldrixCloud),
    SETTING(DisableRewardedVideoIntervalControll),
    SETTING(HoldingBannerInGame),
    SETTING(HoldingBannerHeightReduce),
    SETTING(TestAD),
    SETTING(OpenDevModeOnMobile),
    SETTING(TestTimeStage),
    SETTING(OpenAITest),
    SETTING(OpenCheckFuuu),
    SETTING(AgileTestMode),
    SETTING(TakeViedoMode),
    SETTING(NetReachAble),
};
#undef SETTING

// Set picks among these overloads by the member's type: a new type in Member needs its own here,
// unless it is an enum, which the template takes.
void Parse(const std::string& text, bool& value) {
    value = TypeExtend::ToBool(text);
}
void Parse(const std::string& text, int& value) {
    value = TypeExtend::ToInt(text);
}
void Parse(const std::string& text, float& value) {
    value = TypeExtend::ToSingle(text);
}
void Parse(const std::string& text, std::string& value) {
    value = text;
}
template <typename Enum>
requires std::is_enum_v<Enum>
void Parse(const std::string& text, Enum& value) {
    const std::optional<Enum> member = EnumHelper::GetEnum<Enum>(text);
    // Checked before the assignment, so a wrong name leaves the field as it was.
    if (!member) throw engine::Error("no such value of a build setting: " + text);
    value = *member;
}

void AddOnce(std::vector<std::string>& ids, const std::string& id) {
    if (std::ranges::find(ids, id) == ids.end()) ids.push_back(id);
}

}  // namespace

GameEnviroment& GameEnviroment::Instance() {
    static GameEnviroment instance;
    return instance;
}

void GameEnviroment::LoadTitle(const std::filesystem::path& assets, const std::string& title) {
    const auto settings = engine::Files::Read(assets / "titles" / (title + ".json"));
    // Both checks come before the reset: with an unknown title or no file, the settings in use
    // stay.
    if (!EnumHelper::GetEnum<SkinName>(title) || !settings) throw engine::Error("there is no title " + title);
    // Assigned in place, so references from Instance() stay good. The kept language name goes too,
    // but PhonePackage is static and survives. If Load then throws, the defaults remain.
    Instance() = {};
    Instance().Load(*settings);
}

void GameEnviroment::Load(const std::string& text) {
    // Every change goes to a copy, which replaces the settings only after the last field: if the
    // tenth throws, the nine before it leave no trace.
    GameEnviroment changed = *this;
    const engine::Json file = engine::Json::parse(text, nullptr, true, /*ignore_comments=*/true);
    for (const auto& [name, value] : file.items()) {
        if (name == "AdsPlatform")
            engine::ReadJson(value, changed.AdsPlatform);
        else if (name == "AttributionTokens")
            engine::ReadJson(value, changed.AttributionTokens);
        else if (name == "CloudAddresses")
            engine::ReadJson(value, changed.CloudAddresses);
        else
            changed.Set(name, engine::JsonText(value));
    }
    *this = std::move(changed);
}

void GameEnviroment::Set(const std::string& name, const std::string& value) {
    const Member* member = Settings.TryGet(name);
    if (member == nullptr) throw engine::Error("no such build setting: " + name);
    // The table holds pointers to members, not addresses, so it serves this object as well as the
    // copy in Load.
    std::visit([&](auto field) { Parse(value, this->*field); }, *member);
}

const std::string& GameEnviroment::LanguageStr() {
    // Worked out at the first call; later changes of CurLanguage don't show here. After
    // SetLanguageStr with an empty name, the next call works it out again.
    if (m_languageStr.empty()) m_languageStr = NameOf(CurLanguage);
    return m_languageStr;
}

std::optional<std::string> GameEnviroment::GetMetaStringAndroid(const std::string& key) const {
    return PhonePackage && PhonePackage->IsAndroid ? PhonePackage->MetaString(key) : std::nullopt;
}

std::string GameEnviroment::GetChannelName() const {
    // MetaString is set from outside and may throw; an empty function throws as well. Only then
    // can "error channel" come out: where the key is just absent, an empty ChannelName is returned
    // empty.
    try {
        const std::string channel = GetMetaStringAndroid("Hestor_Channel").value_or("");
        return channel.empty() ? ChannelName : channel;
    } catch (const std::exception&) {
        return ChannelName.empty() ? "error channel" : ChannelName;
    }
}

std::string GameEnviroment::GetSDKName() const {
    // Without a package the answer is empty, not ChannelName. A package that isn't Android has no
    // meta-data here and gets ChannelName.
    if (!PhonePackage) return "";
    const std::string name = GetMetaStringAndroid("sdkName").value_or("");
    return name.empty() ? ChannelName : name;
}

bool GameEnviroment::IsSmsMode() const {
    // A missing text equals no string, so without a package, Android or the key this is false.
    return GetMetaStringAndroid("useSms") == "open";
}

void GameEnviroment::OpenMarket() const {
    if (PhonePackage && PhonePackage->IsAndroid) PhonePackage->GoToMarket();
}

std::string GameEnviroment::GetAdsId(PlacementID placement) const {
    if (!OpenCaldrixCloud) return "";
    if (CurSkin == SkinName::Elmshade) {
        // The order of the enum decides: placements up to discount share one name, those after it
        // up to chasingReward another, and later ones go by their own. A member inserted among
        // them joins the group around it.
        if (placement <= PlacementID::discount) return "Interstitial0";
        if (placement <= PlacementID::chasingReward) return "Morvath_rewardvideo";
    }
    return std::string(NameOf(placement));
}

GameEnviroment::AdParameters& GameEnviroment::SetAdParameters(::AdPlatform platform, const std::string& appId,
                                                              const std::string& appKey) {
    const auto known = std::ranges::find(AdsPlatform, platform, &AdParameters::platform);
    // The first entry wins: a second call for the same network returns it with its old id and key,
    // and drops the new ones.
    if (known != AdsPlatform.end()) return *known;
    AdParameters& added = AdsPlatform.emplace_back();
    added.platform = platform;
    added.appId = appId;
    added.appKey = appKey;
    return added;
}

void GameEnviroment::AdParameters::SetBannerId(const std::string& id) {
    AddOnce(bannerIds, id);
}
void GameEnviroment::AdParameters::SetNaviteId(const std::string& id) {
    AddOnce(naviteIds, id);
}
void GameEnviroment::AdParameters::SetVideoId(const std::string& id) {
    AddOnce(videoIds, id);
}
void GameEnviroment::AdParameters::SetInsertId(const std::string& id) {
    AddOnce(insertIds, id);
}
void GameEnviroment::AdParameters::SetDownloadAndWatch(const std::string& id) {
    AddOnce(downloadAndWatchids, id);
}

const GameEnviroment::AnalyticsProjects& GameEnviroment::InitAnalyticsProjects() {
    static const AnalyticsProjects projects = [] {
        // Ids belong to the accounts of whoever publishes a title.
        const auto project = [](SkinName title, const char* channel) {
            return AnalyticsItem{"", "", std::string(NameOf(title)) + "-Release-" + channel};
        };
        AnalyticsProjects made;
        // Counts on members numbered from 0 without gaps, with Max after the last title.
        for (int i = 0; i < static_cast<int>(SkinName::Max); ++i) {
            const auto title = static_cast<SkinName>(i);
            auto& channels = made[title];
            if (title == SkinName::Ivoryn) {
                channels.Add(Channel::Pontar, project(title, "PT"));
                continue;
            }
            channels.Add(Channel::GooglePlay, project(title, "GP"));
            channels.Add(Channel::IOS, project(title, "IOS"));
        }
        return made;
    }();
    return projects;
}
