// The rows of the game's tables.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "core/PurchasedItem.h"
#include "engine/base/OrderedMap.h"
#include "leveldata/GameRewards.h"
#include "leveldata/Position.h"

// The signals that raise or lower how skilled the game takes a player to be.
enum class HardScores : int {
    EasyScore,
    HardScore,
    WrongCollectColor,
    WrongCollectIce,
    WrongCollectNut,
    WrongMove,
    NoBomb,
    WrongClick,
    NoMoreMove,
    SlowAct1,
    SlowAct2,
    MissBomb,
    WrongMoves,
    SkipFTUE,
    FastPassLevel,
    FoundBombs,
    KeepGettingBombs,
    FastAct1,
    FastAct2,
    PassLevelUp,
    PassLevelDown,
    Challenge20,
    Challenge100,
    HaveyUser,
    LightUser,
};

// The signals that raise or lower how likely a player is to pay.
enum class PayScores : int {
    MiserScore,
    NormalScore,
    PayTrendScore,
    CloseMallIn2Sec,
    CloseGiftIn2Sec,
    WatchGiftVideo,
    WatchRewardedVideo,
    NoHeartQuit,
    StayInGift5Sec,
    ClickGiftInStore,
    OpenMall,
    TryToBuy,
    Challenger,
    PetUser,
    Buy,
};

std::string_view NameOf(HardScores signal);
std::string_view NameOf(PayScores signal);

enum class PiggyType : int { Null, Free, Level1, Level2, Level3, Finish };

struct LevelMapItem {
    std::string fileName;
    int stepChange = 0;  // of the level's move limit
};

// The points a signal gives, and what it gives when it repeats.
struct ScoreItem {
    float val = 0;
    float valWhenRepeat = 0;
    bool repeatAble = false;
};
using HardScoreItem = ScoreItem;
using PayScoreItem = ScoreItem;

// A gate of the map.
struct BlockerData {
    int MapIndex = 0;  // the map area, from 0
    int Stage = 0;
    int UnLockUser = 0;
    int UnLockStar = 0;
};

// How much more often helpful pieces drop after so many failures, in percent.
struct GameDifficulty {
    int StartLevel = 0;
    int EndLevel = 0;
    int FaileCount = 0;
    float DropAmplification = 0;
};

struct HardStage {
    int StageNum = 0;
    GameRewards Rewards;
};

struct StoryData {
    int BlockStage = 0;
    std::string Img;
    std::string Content;
};

struct PiggyData {
    int id = 0;
    int openLevel = 0;
    int minOpenCoin = 0;
    int maxCoin = 0;
    engine::OrderedMap<PurchasedItem, int> unFullReward;
    engine::OrderedMap<PurchasedItem, int> fullReward;
    int stars = 0;
    float price = 0;
    int timeLimit = 0;
};

struct GiftBag {
    int Id = 0;
    int PayIndex = 0;
    std::string Name;
    bool IsOpen = false;
    float Price = 0;
    float PayPrice = 0;
    GameRewards Rewards;
    int type = 0;
    int BuyCount = 0;
    int Order = 0;
    int PayType = 0;
    bool ShowInStore = false;
    std::string ImgBg;
    std::vector<float> Discount;
};

// What an item costs and where it is offered. The rows stand in the order of PurchasedItem.
struct GameItem {
    PurchasedItem Item = PurchasedItem::ItemPreGame_PlusStep;
    int Price = 0;
    int UnLockNum = 0;
    int UnLockStage = 0;
    bool IsStore = false;
    int StoreOrder = 0;
    int BagOrder = 0;
    bool UseInBag = false;
    int TimeLimit = 0;
};

struct GameItemPack {
    int PayIndex = 0;
    float Price = 0;
    int Coin = 0;
    GameRewards items;
};

// The template of a big grid: an obstacle that covers several cells and takes several hits.
struct BigGridData {
    std::vector<Position> PositionArray;  // the covered cells, from its anchor
    int ID = 0;
    int Strenth = 0;
    std::string SpriteName{};
    Position SpriteSize{};
    Position SpriteOffset{};
    int GenObj = 0;
    int GenType = 0;
    std::string EditImg{};
};
