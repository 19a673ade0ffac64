#include "economy/LocalData.h"

#include <algorithm>

#include "core/DB.h"
#include "core/GameEnviroment.h"
#include "core/GlobalVars.h"
#include "core/TypeExtend.h"
#include "economy/HeartManager.h"
#include "economy/PaymentManager.h"
#include "engine/base/Log.h"
#include "leveldata/CapsConfig.h"
#include "profile/LocalUser.h"
#include "profile/ServerFlag.h"

namespace {

constexpr int Heads = 6;
constexpr int FirstMaxHearts = 5;
constexpr int PoorCoins = 99;

struct DefaultNumber {
    const char* key;
    int value;
};
constexpr DefaultNumber DefaultNumbers[] = {
    {"HasBuyStartPack", 0},
    {"HasBuySalePackage", 0},
    {"LastShowSalePackageDay", 0},
    {"LastConfigDownloadDay", 0},
    {"UsePush", 1},
    {"HasGiveFacebookGold", 0},
    {"StageAvailableCount", 1},
    {"HasPay5MoreStepWithMoney", 0},
    {"ChallengeDay", 0},
    {"Reputation", 0},
    {"PetPoint", 0},
    {"Sentiment", 0},
    {"ChallengeTakePetCount", 1},
    {"NeedSaveUserInfo", 0},
    {"SentimentChance", 3},
    {"GuideRewardLevel", 0},
};

void WriteDefaults() {
    for (const auto& [key, value] : DefaultNumbers)
        if (!DB::HasKey(key)) DB::SetInt(key, value);
    if (!DB::HasKey("DisplayName")) DB::SetString("DisplayName", "User");
    if (!DB::HasKey("LocalHead")) DB::SetString("LocalHead", "1");
    if (!DB::HasKey("GameStatistics")) DB::SetString("GameStatistics", "");
    if (!DB::HasKey("RollbackVersion")) DB::SetInt("RollbackVersion", GameEnviroment::Instance().clientVersionNumber);
}

// A list of levels may have become shorter or longer since the last version.
void FitProgress(LocalUser& user) {
    const int stages = CapsConfig::TotalStageCount;
    user.StageAvailableCount = std::clamp(user.StageAvailableCount, 1, std::max(stages, 1));
    user.FinishedStageCount = std::min(user.FinishedStageCount, stages);
    GlobalVars::LocalTotalStageCount = DB::GetInt("LocalTotalStageCount", GameEnviroment::Instance().TotalStageCount);
    if (GlobalVars::LocalTotalStageCount == user.FinishedStageCount && user.FinishedStageCount < stages)
        GlobalVars::VersionUp = true;
    DB::SetInt("LocalTotalStageCount", stages);
    user.CurStageNum = user.StageAvailableCount;
    GlobalVars::CurStageNum = user.StageAvailableCount;
}

// Profiles from before the key existed know the finished stages by their scores.
void CountFinishedStages(LocalUser& user) {
    if (DB::HasKey("FinishedStageCount")) return;
    const auto last =
        std::find_if(user.StageScores.rbegin(), user.StageScores.rend(), [](int score) { return score > 0; });
    user.FinishedStageCount = static_cast<int>(user.StageScores.rend() - last);
    DB::SetInt("FinishedStageCount", user.FinishedStageCount);
    DB::SetInt("NeedSaveUserInfo", ++GlobalVars::NeedSaveUserInfo);
}

void FitHead(LocalUser& user) {
    if (user.LocalHead.find("http") != std::string::npos) return;
    engine::Guard("3", [&] { user.LocalHead = std::to_string(std::min(Heads, TypeExtend::ToInt(user.LocalHead))); });
}

void ReadSwitches() {
    GameEnviroment::Instance().UseShaderEffects = DB::GetInt("MoreEffect") > 0;
    GlobalVars::NeedPlayArearTip = DB::GetInt("NeedPlayArearTip");
    GlobalVars::UsePush = DB::GetInt("UsePush");
    GlobalVars::NeedSaveUserInfo = DB::GetInt("NeedSaveUserInfo");
    GlobalVars::HasComment = DB::GetInt("HasComment");
    GlobalVars::ABTest = DB::GetInt("ABTest");
    GlobalVars::UserCode = DB::GetInt("UserCode");
    GlobalVars::JoinChallengeDays = DB::GetInt("JoinChallengeDays");
    GlobalVars::JoinChallengeTimes = DB::GetInt("JoinChallengeTimes");
    GlobalVars::TotalFailedCount = DB::GetInt("TotalFailedCount");
}

void UseShaderEffects(bool on) {
    engine::Log::Info(on ? "Open Shader Effects" : "Close Shader Effects");
    GameEnviroment::Instance().UseShaderEffects = on;
    DB::SetInt("MoreEffect", on ? 1 : 0);
}

// Every device that the game runs on draws the effects; one too small for them says so by its effect level.
void ChooseEffects() {
    const bool canShowEffects = GameEnviroment::Instance().EffectLevel == 1;
    if (!DB::HasKey("PlayTime")) {
        DB::SetString("StartDate", GlobalVars::TimeNow().ToIso());
        UseShaderEffects(canShowEffects);
        DB::SetFloat("PlayTime", 0);
    } else if (DB::GetInt("ReOpenMoreEffect") == 0 && canShowEffects) {
        UseShaderEffects(true);
        DB::SetInt("ReOpenMoreEffect", 1);
    }
}

}  // namespace

// The log knows the steps that may fail by their numbers.
void LocalData::Load() {
    engine::Guard("1", [] { ServerFlag::Instance(); });
    WriteDefaults();
    LocalUser& user = LocalUser::Current;
    user.Load();
    PaymentManager::LoadTotals();
    ReadSwitches();
    FitProgress(user);
    CountFinishedStages(user);
    user.SumStars();
    FitHead(user);
    if (user.Coins < 0) DB::SetInt("Coins", user.Coins = 0);
    if (user.Coins <= PoorCoins && !DB::HasKey("LowCoinsTime"))
        DB::SetLong("LowCoinsTime", GlobalVars::TimeNow().Ticks);
    GlobalVars::RefreshADInterval();

    HeartManager::MaxHeartCount = DB::GetInt("MaxHeartCount", FirstMaxHearts);
    DB::SetInt("MaxHeartCount", HeartManager::MaxHeartCount);
    HeartManager::ReadHeart();
    GlobalVars::StartStageItem.fill(PurchasedItem::None);
}

void LocalData::CheckFirstRun() {
    engine::Guard("first run", ChooseEffects);
    if (!DB::HasKey("Music")) {
        DB::SetInt("Music", 1);
        DB::SetInt("SFX", 1);
    }
    GlobalVars::UseMusic = DB::GetInt("Music") == 1;
    GlobalVars::UseSFX = DB::GetInt("SFX") == 1;
    GlobalVars::UseLevelCommmet = DB::GetInt("UseLevelCommmet", 1) != 0;
}
