#include "leveldata/CapsConfig.h"

#include <algorithm>
#include <cmath>

#include "core/BackEnd.h"
#include "core/ConfigOperator.h"
#include "core/GameEnviroment.h"
#include "core/GlobalVars.h"
#include "core/ResourceManager.h"
#include "core/TextValues.h"
#include "core/TypeExtend.h"
#include "engine/base/Errors.h"
#include "leveldata/CustomConfig.h"

std::unique_ptr<CapsConfig> CapsConfig::Instance;

namespace {

constexpr int ChallengeSteps = 5;
constexpr const char *StageCount = "TotalStageCount", *AreaEnds = "MapAreaEndStage";
// The form of the map, which is that of its pictures.
constexpr std::string_view FormOfMap[] = {AreaEnds, "MapStartPosZ", "MapAreaEndPosZ"};

struct FloatSetting {
    const char* key;
    float CapsConfig::*field;
};
constexpr std::array MotionSettings{
    FloatSetting{"DropAccelarate", &CapsConfig::DropAcc}, FloatSetting{"DropSpeed", &CapsConfig::DropSpeed},
    FloatSetting{"SlideSpeed", &CapsConfig::SlideSpeed},  FloatSetting{"GameSpeed", &CapsConfig::GameSpeed},
    FloatSetting{"EatTime", &CapsConfig::EatTime},        FloatSetting{"EatAniTime", &CapsConfig::EatAniTime},
    FloatSetting{"MoveTime", &CapsConfig::MoveTime},
};

// "Gold_Coin-coins,Hi-Hello": words and what replaces them.
void ReadReplacements(const std::string& text, engine::OrderedMap<std::string, std::string>& words) {
    words.Clear();
    for (std::string_view entry : Split(text, ",", Pieces::Filled))
        engine::Guard("an entry of Translate", [&] {
            const std::vector<std::string_view> parts = Split(entry, "-", Pieces::All);
            if (parts.size() < 2 || parts[0].empty())
                throw engine::Error("a word without its replacement: " + std::string(entry));
            words.Add(WithBlanks(std::string(parts[0])), std::string(parts[1]));
        });
}

// A list that the settings leave out, or that holds more than numbers, stays as it is.
template <typename Number>
void ReadList(const ConfigOperator& config, const std::string& key,
              std::vector<Number> (*read)(std::string_view, std::string_view, Pieces), std::vector<Number>& numbers) {
    if (const std::string text = config.GetStringValue(key); !text.empty())
        engine::Guard("GameConfig " + key, [&] { numbers = read(text, ",|", Pieces::All); });
}

// Numbers that the road needs: without speed nothing moves, and without stages there is no map.
bool IsNeeded(const std::string& key) {
    return key == StageCount || std::ranges::count(MotionSettings, key, &FloatSetting::key) > 0;
}

bool IsWholeNumbers(const std::string& key, const std::string& own) {
    return own.find('.') == std::string::npos && key != "Map2FogColor" &&
           std::ranges::count(MotionSettings, key, &FloatSetting::key) == 0;
}

// In most lists each number has its place, such as one for each area. These are drawn from.
bool MayBeShorter(const std::string& key) {
    return key.starts_with("ChallengeProgress");
}

// Throws where a setting can't take the place of the game's own: numbers must be numbers, and all else is rewards.
void CheckSetting(const std::string& key, const std::string& value, const std::string& own) {
    if (own.find(':') != std::string::npos) {
        for (const std::string_view entry : Split(value, "|", Pieces::Filled)) CapsConfig::TranslateStrToRewards(entry);
        return;
    }
    const std::vector<float> numbers = ReadFloats(value, ",|", Pieces::All), ours = ReadFloats(own, ",|", Pieces::All);
    if (!std::ranges::all_of(numbers, [](float number) { return std::isfinite(number); }))
        throw engine::Error("that is no number: " + value);
    if (!MayBeShorter(key) && numbers.size() < ours.size()) throw engine::Error("some numbers are missing");
    if (std::ranges::min(numbers) < 0 && std::ranges::min(ours) >= 0) throw engine::Error("it is less than 0");
    // With a time or a speed that is far from ours, no move would end.
    constexpr float Farthest = 20;
    if (IsNeeded(key) && numbers[0] * Farthest < ours[0]) throw engine::Error("it is too small");
    if (IsWholeNumbers(key, own))
        ReadInts(value, ",|", Pieces::All);
    else if (numbers[0] > ours[0] * Farthest)
        throw engine::Error("it is too large");
}

// What a text of the back end lacks or spoils comes from the game's own one, and so does the form of the map, beyond
// which there can be no stages.
void CompleteSettings(ConfigOperator& config) {
    const auto text = ResourceManager::FindBuiltInText("GameConfig", ResourceManager::LanguageFolder());
    if (!text) return;
    ConfigOperator own;
    own.Read(*text, true);
    const std::vector<int> areaEnds = ReadInts(own.GetStringValue(AreaEnds), ",|", Pieces::All);
    const auto isSound = [&](const std::string& key, const std::string& value, const std::string& ownValue) {
        return engine::Guard("GameConfig " + key, [&] {
            CheckSetting(key, value, ownValue);
            if (key == StageCount && ReadInt(value) > areaEnds.back()) throw engine::Error("the map ends before that");
        });
    };
    for (const auto& [key, item] : own.Items()) {
        const ConfigOperator::ConfigItem* sent = config.Items().TryGet(key);
        if (item.Value.empty()) continue;
        const bool isOwn = sent == nullptr || std::ranges::count(FormOfMap, key) > 0;
        if (isOwn || !isSound(key, sent->Value, item.Value)) config.Write(key, item.Value);
    }
}

std::string Replace(std::string content, const engine::OrderedMap<std::string, std::string>& words) {
    for (const auto& [word, replacement] : words)
        for (size_t at = content.find(word); at != std::string::npos; at = content.find(word, at + replacement.size()))
            content.replace(at, word.size(), replacement);
    return content;
}

}  // namespace

CapsConfig::CapsConfig()
    : _config(std::make_unique<ConfigOperator>("GameConfig")),
      _translate(std::make_unique<ConfigOperator>("Translate")) {}
CapsConfig::~CapsConfig() = default;

CapsConfig& CapsConfig::Create() {
    if (Instance) throw engine::Error("重复的实例");
    Instance = std::make_unique<CapsConfig>();
    Instance->InitData();
    return *Instance;
}

void CapsConfig::Reload() {
    Instance.reset();
    Create();
}

void CapsConfig::InitData() {
    _config->Read();
    if (BackEnd::Current().DownloadedText("GameConfig")) CompleteSettings(*_config);
    CustomConfig::Init(*_config);

    _config->ReadSetting(StageCount, TotalStageCount);
    for (const FloatSetting& setting : MotionSettings) _config->ReadSetting(setting.key, this->*setting.field);
    _config->ReadSetting("ExchangeItemMoveTimePerBlock", ExchangeItemMoveTimePerBlock);
    _config->ReadSetting("PetSpinNeedPoint", PetSpinNeedPoint);
    _config->ReadSetting("GiftBagOpenStage", OpenGiftBagState);
    _config->ReadSetting("ChallengePetOpenLevel", ChallengePetOpenLevel);
    _config->ReadSetting("OpenMapStory", OpenMapStory);
    _config->ReadSetting("EatLineEffectInterval", EatLineEffectInterval);
    _config->ReadSetting("EatLineEffectStartDelay", EatLineEffectStartDelay);
    _config->ReadSetting("NewPlayerGiftReduceGetHeartTime", NewPlayerGiftReduceGetHeartTime);

    _translate->Read();
    ReadReplacements(_translate->GetStringValue("En"), TranslateMap);
    ReadReplacements(_translate->GetStringValue("Ch"), CNTranslateMap);

    ReadMapSettings();
    ReadChallengeSettings();
    _config->ReadSetting("ShowFullScreenADInterval", GlobalVars::ConfiguredADInterval);
}

void CapsConfig::ReadMapSettings() {
    ReadList(*_config, "CoinBase", &ReadInts, CustomConfig::CoinBase);
    ReadList(*_config, "CoinExtra", &ReadInts, CustomConfig::CoinExtra);
    ReadList(*_config, "MapAreaEndPosZ", &ReadFloats, MapAreaEndPoszArray);
    StageTypeArray.clear();
    ReadList(*_config, "StageTypeArray", &ReadInts, StageTypeArray);
    ReadList(*_config, AreaEnds, &ReadInts, MapAreaEndStageArray);
    StagesWithoutColorBomb.clear();
    ReadList(*_config, "StagesWithoutColorBomb", &ReadInts, StagesWithoutColorBomb);
    std::vector<float> color;
    ReadList(*_config, "Map2FogColor", &ReadFloats, color);
    if (!color.empty()) {
        for (float& part : color) part /= 255;
        Map2FogColor = std::move(color);
    }
    _config->ReadSetting("MapStartPosZ", MapStartPosZ);
}

void CapsConfig::ReadChallengeSettings() {
    if (!_config->GetStringValue("ChallengeRewardPoints").empty()) {
        ChallengeReputation = LoadConfigArray(*_config, "ChallengeRewardPoints");
        ChallengeGold499 = LoadConfigArray(*_config, "ChallengeRewardGolds1to499");
        ChallengeGold999 = LoadConfigArray(*_config, "ChallengeRewardGolds500to999");
        ChallengeGold9999 = LoadConfigArray(*_config, "ChallengeRewardGolds1000to9999");
        ChallengeGold99999 = LoadConfigArray(*_config, "ChallengeRewardGolds10000");
        ChallengeStageRewards = LoadConfigArray(*_config, "ChallengeStageRewards");
    }
    ChallengeLeve.clear();
    for (int step = 0; step < ChallengeSteps; ++step)
        ChallengeLeve.push_back(LoadConfigArray(*_config, "ChallengeProgress" + std::to_string(step)));

    ChallengeStageNormal.clear();
    ChallengeStageNewUser.clear();
    if (GameEnviroment::Instance().UseNewChallenge)
        for (int step = 1; step <= ChallengeSteps; ++step) {
            std::vector<int> stages = LoadConfigArray(*_config, "ChallengeStageNormal" + std::to_string(step));
            if (stages.empty()) {
                ChallengeStageNormal.clear();
                ChallengeStageNewUser.clear();
                break;
            }
            ChallengeStageNormal.push_back(std::move(stages));
            ChallengeStageNewUser.push_back(LoadConfigArray(*_config, "ChallengeStageNewUser" + std::to_string(step)));
        }

    ChallengeReward = LoadConfigArray(*_config, "ChallengeReward");
    ChallengeFirstReward = LoadConfigArray(*_config, "ChallengeFirstReward");
    RiddleBoxOpenTime = LoadConfigArray(*_config, "RiddleBoxOpenTime");
}

void CapsConfig::Save() {
    _config->Write(StageCount, std::to_string(TotalStageCount));
    for (const FloatSetting& setting : MotionSettings)
        _config->Write(setting.key, TypeExtend::ToString(this->*setting.field));
    std::vector<int> stageTypes = StageTypeArray;
    if (static_cast<int>(stageTypes.size()) < TotalStageCount) stageTypes.resize(TotalStageCount);
    _config->Write("StageTypeArray", Join(stageTypes, "|"));
    _config->Save();
}

int CapsConfig::GetItemPrice(PurchasedItem item) {
    return item == PurchasedItem::None ? 0 : GameItems.at(static_cast<size_t>(item)).Price;
}

bool CapsConfig::AllowsBooster(PurchasedItem item, int stage) {
    return item != PurchasedItem::ItemPreGame_AddEatColor ||
           std::ranges::find(StagesWithoutColorBomb, stage) == StagesWithoutColorBomb.end();
}

std::string CapsConfig::GetVersionString(int version) {
    return std::to_string(version / 1000) + "." + std::to_string(version % 1000 / 100) + "." +
           std::to_string(version % 100 / 10) + "." + std::to_string(version % 10);
}

std::string CapsConfig::GetTranslateStr(std::string content) {
    return Replace(std::move(content), TranslateMap);
}
std::string CapsConfig::GetCNTranslateStr(std::string content) {
    return Replace(std::move(content), CNTranslateMap);
}

std::vector<int> CapsConfig::ParseStringToIntArray(std::string_view text) {
    return ReadInts(text, ",", Pieces::Filled);
}
std::vector<int> CapsConfig::LoadConfigArray(const ConfigOperator& config, const std::string& key) {
    std::vector<int> numbers;
    engine::Guard("GameConfig " + key, [&] { numbers = ParseStringToIntArray(config.GetStringValue(key)); });
    return numbers;
}
