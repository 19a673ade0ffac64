// The game's settings, its tables and the fixed numbers and names of scoring and effects. There is one; it is made
// while the game loads, after the downloaded texts are there.
#pragma once

#include <array>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/OrderedMap.h"
#include "leveldata/GameRewards.h"
#include "leveldata/TableRecords.h"

class ConfigOperator;

class CapsConfig {
public:
    // The one configuration; null until the game has loaded it.
    static std::unique_ptr<CapsConfig> Instance;

    // Makes the one configuration and reads its settings; throws where there is one already.
    static CapsConfig& Create();
    // Drops the configuration and reads a new one. The tables of the instance are empty until they are loaded again.
    static void Reload();

    // Holds the values below, without reading anything. A test may use one as it is.
    CapsConfig();
    ~CapsConfig();

    // Settings of this instance; a key that is missing in "GameConfig" sets 0.
    float DropAcc = 5;     // cells per second squared
    float DropSpeed = 3;   // cells per second
    float SlideSpeed = 8;  // cells per second
    float GameSpeed = 1;   // 0 while the game is paused
    float EatTime = 0.4f;
    float EatAniTime = 0.2f;
    float MoveTime = 0.2f;
    float ExchangeItemMoveTimePerBlock = 0.3f;
    int OpenGiftBagState = 35;
    int ChallengePetOpenLevel = 0;
    int OpenMapStory = 0;
    int NewPlayerGiftReduceGetHeartTime = 300;
    std::vector<std::vector<int>> ChallengeLeve;
    std::vector<std::vector<int>> ChallengeStageNormal;
    std::vector<std::vector<int>> ChallengeStageNewUser;

    static constexpr int WatchVideoInterval = 1800;
    static constexpr int VipReduceGetHeartTime = 300;
    static constexpr int GetHeartInterval = 1800;  // seconds for one heart

    // What the size of a match and the length of a cascade multiply its score with.
    static constexpr int MaxKQuanlity = 10;
    static constexpr std::array<int, MaxKQuanlity> KQuanlityTable{1, 2, 3, 3, 3, 3, 3, 3, 3, 3};
    static constexpr int MaxKCombo = 9;
    static constexpr std::array<int, MaxKCombo> KComboTable{0, 1, 2, 3, 4, 5, 6, 6, 6};

    // Settings of all instances.
    inline static int TotalStageCount = 180;
    inline static int PetSpinNeedPoint = 0;
    inline static float EatLineEffectInterval = 0.035f;
    inline static float EatLineEffectStartDelay = 0.17f;
    inline static int MapStartPosZ = 0;
    inline static std::vector<float> MapAreaEndPoszArray;
    inline static std::vector<float> Map2FogColor;
    inline static std::vector<int> StageTypeArray;
    inline static std::vector<int> MapAreaEndStageArray;
    inline static std::vector<int> StagesWithoutColorBomb;  // where a colour bomb at the start would spoil the level
    inline static std::vector<int> ChallengeReputation;
    inline static std::vector<int> ChallengeGold499;
    inline static std::vector<int> ChallengeGold999;
    inline static std::vector<int> ChallengeGold9999;
    inline static std::vector<int> ChallengeGold99999;
    inline static std::vector<int> ChallengeStageRewards;
    inline static std::vector<int> ChallengeReward;
    inline static std::vector<int> ChallengeFirstReward;
    inline static std::vector<int> RiddleBoxOpenTime;  // hours

    // Tables.
    engine::OrderedMap<int, GameRewards> VipRewardsMap;
    engine::OrderedMap<std::string, LevelMapItem> LevelMap;
    engine::OrderedMap<HardScores, HardScoreItem> HardScoresMap;
    engine::OrderedMap<PayScores, PayScoreItem> PayScoresMap;
    engine::OrderedMap<int, float> FaiedTimesMap;
    engine::OrderedMap<PiggyType, PiggyData> PiggyConfigMap;
    engine::OrderedMap<int, BigGridData> m_bigGridDataMap;

    inline static std::vector<StoryData> BlockerTips;
    inline static std::vector<StoryData> AreaTips;
    inline static std::vector<GiftBag> GiftBags;
    inline static std::vector<GameItem> GameItems;  // by the item's number
    inline static std::vector<GameItemPack> GameItemPacks;
    inline static std::vector<HardStage> HardStages;
    inline static std::vector<GameDifficulty> GameDifficultys;
    inline static std::vector<BlockerData> Blockers;
    inline static engine::OrderedMap<int, std::vector<BlockerData>> MapBlockers;

    // Word replacements for tutorial texts.
    inline static engine::OrderedMap<std::string, std::string> TranslateMap;
    inline static engine::OrderedMap<std::string, std::string> CNTranslateMap;

    // Score points.
    static constexpr int SugarDevirStepReward = 1500;
    static constexpr int SugarDevirStepIncrease = 100;
    static constexpr int FruitDropDown = 1000;
    static constexpr int EatJelly = 200;
    static constexpr int EatJellyDouble = 200;
    static constexpr int EatCagePoint = 400;
    static constexpr int EatStonePoint = 400;
    static constexpr int EatChocolate = 100;
    static constexpr int EatWenXiang = 50;
    static constexpr int EatPaintBucket = 0;

    // Effect timings, in seconds.
    static constexpr float EffectAllDirBigTime = 0.9f;
    static constexpr float EffectResortTime = 0.45f;
    static constexpr float EffectResortInterval = 0.015f;
    static constexpr float EffectStartInterval = 0.01f;
    static constexpr float Line_Bomb_EffectInterval = 0.05f;
    static constexpr float Line_Bomb_EffectStartDelay = 0;
    static constexpr float BombEffectInterval = 0.1f;
    static constexpr float EatBombEffectStartDelay = 0.05f;
    static constexpr float EatBigBombEffectStartDelay = 0.05f;
    static constexpr float Rainbow_EffectStartDelay = 0.2f;
    static constexpr float Rainbow_EffectFlyDuration = 0.25f;
    static constexpr float Rainbow_Rainbow_StartDelay = 0.3f;
    static constexpr float Rainbow_Rainbow_EffectFlyDuration = 0.3f;
    static constexpr float Rainbow_Eat_Duration = 0.5f;
    static constexpr float Flame_EffectStartDelay = 0.2f;
    static constexpr float Flame_StartDelay = 0.3f;
    static constexpr float Flame_EffectFlyDuration = 0.3f;
    static constexpr float Flame_Eat_Duration = 0.5f;
    static constexpr float Flame_SpreadTime = 0.05f;  // for each cell of distance
    static constexpr float Rainbow_Bomb_EffectAddItemInterval = 0.15f;
    static constexpr float GridFlashTime = 1;

    // Names of effects and animations.
    static constexpr const char* EatEffect = "EatEffect";
    static constexpr const char* BubbleEatEffect = "BubbleEatEffect";
    static constexpr const char* BombEatEffect = "LineEatEffect";
    static constexpr const char* RainbowEatEffect = "RainbowEatEffect";
    static constexpr const char* ResortInEffect = "ResortIn";
    static constexpr const char* ResortOutEffect = "ResortOut";
    static constexpr const char* AddSpecialEffect = "AddSpecialEffect";
    static constexpr const char* BombEffect = "BombEffect";
    static constexpr const char* PlaneBomb = "PlaneBomb";
    static constexpr const char* WenXingEatEffect = "WenXiangEatEffect";
    static constexpr const char* VirusL1EatEffect = "VirusL1EatEffect";
    static constexpr const char* VirusL2EatEffect = "VirusL2EatEffect";
    static constexpr const char* VirusL3EatEffect = "VirusL3EatEffect";
    static constexpr const char* LineDir0BombEffect = "Dir0Effect";
    static constexpr const char* LineDir1BombEffect = "Dir1Effect";
    static constexpr const char* LineXBombEffect = "XBombEffect";
    static constexpr const char* SquareBombEffect = "SquareBombEffect";

    static constexpr const char* EatAnim = "EatAnim";
    static constexpr const char* LineEatDir0Anim = "LineEatDir0Anim";
    static constexpr const char* LineEatDir1Anim = "LineEatDir1Anim";
    static constexpr const char* BombEatAnim = "BombEatAnim";
    static constexpr const char* RainbowEatAnim = "RainbowEatAnim";
    static constexpr const char* ResortInAnim = "ResortInAnim";
    static constexpr const char* ResortOutAnim = "ResortOutAnim";
    static constexpr const char* Bomb_Bomb_EatAnim = "Bomb_Bomb_EatAnim";
    static constexpr const char* Line_Line_EatAnim = "Line_Line_EatAnim";
    static constexpr const char* Line_Bomb_EatAnim = "Line_Bomb_EatAnim";
    static constexpr const char* Line_Rainbow_EatAnim = "Line_Rainbow_EatAnim";
    static constexpr const char* Rainbow_Bomb_EatAnim = "Rainbow_Bomb_EatAnim";
    static constexpr const char* Rainbow_Rainbow_EatAnim = "Rainbow_Rainbow_EatAnim";

    // Reads the settings and the word replacements. A setting that can't be read is logged and stays as it is.
    void InitData();
    // Writes the motion settings and the stage types back into the settings file.
    void Save();

    // Each reads the table of its name. A row that can't be read is logged and left out; of the items, that leaves the
    // last good table. What is parsed in the background is put in place on the main thread.
    void LoadLevelMap();
    void LoadFailedTime();
    void LoadHardScores();
    void LoadPayScores();
    void LoadVIPRewardsMap();
    void LoadPiggyConfig();
    static void LoadBlockerDatas();
    static void LoadGameDifficultys();
    static void LoadHardLevel();
    static void LoadAreaTips();
    static void LoadItemPacks();

    static void LoadOldGiftBag(std::function<void()> completed = {});
    static void LoadItems();
    static void LoadBigGridsData();
    // Whether one of these is still on its way. A table that can't be read isn't.
    static bool IsLoading();

    // Reads a table line by line: lines that begin with "//" go to `comment`, the fields of all others to `row`.
    using RowAction = std::function<void(const std::vector<std::string>&)>;
    using CommentAction = std::function<void(const std::string&)>;
    static void LoadConfigFile(const std::string& name, const RowAction& row, const CommentAction& comment = {});

    // Whether a gate of the map follows the stage.
    static bool IsNextToBlocker(int curStageNum);
    // The stage's row of the hard levels, or null; never one in a riddle level.
    static const HardStage* GetHardStage(int stageNum);
    static const StoryData* GetBlockData(int stage);
    // A fresh copy of a big grid's template, ready to be placed.
    static std::optional<BigGridData> GetBigGridData(int num);
    static std::optional<BigGridData> GetNextBigGridData(int num);
    static std::optional<BigGridData> GetPreBigGridData(int num);
    // In coins; 0 for no item.
    static int GetItemPrice(PurchasedItem item);
    // Whether the booster may be brought into the stage.
    static bool AllowsBooster(PurchasedItem item, int stage);

    // "1203" as "1.2.0.3".
    static std::string GetVersionString(int version);
    // A text with the English, or the Chinese, word replacements.
    static std::string GetTranslateStr(std::string content);
    static std::string GetCNTranslateStr(std::string content);

    // Rewards from their text: "gold:100,item:5-2,item:12-1-24" (a count, or a count and hours).
    static GameRewards TranslateStrToRewards(std::string_view text, RewardTexts texts = RewardTexts::Common);
    // The coins that stand for pet points while the game is offline.
    static int OfflineModePetpointToGold(int points);

    static std::vector<int> ParseStringToIntArray(std::string_view text);
    // A setting that isn't a list of numbers is logged and reads as empty.
    static std::vector<int> LoadConfigArray(const ConfigOperator& config, const std::string& key);

private:
    void ReadMapSettings();
    void ReadChallengeSettings();

    std::unique_ptr<ConfigOperator> _config;
    std::unique_ptr<ConfigOperator> _translate;
};
