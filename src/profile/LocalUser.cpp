#include "profile/LocalUser.h"

#include <algorithm>

#include "core/BaseApplication.h"
#include "core/DB.h"
#include "core/GA.h"
#include "core/GameEnviroment.h"
#include "core/GlobalVars.h"
#include "core/StringHelper.h"
#include "core/TypeExtend.h"
#include "engine/base/Log.h"
#include "leveldata/CapsConfig.h"
#include "leveldata/LevelFacts.h"
#include "profile/ServerFlag.h"

LocalUser LocalUser::Current;

namespace {

constexpr int BagCount = 100;
constexpr int ScoreReasons = 25;
constexpr int ChallengeStages = 5;
// Beyond these stages the signals of single moves, and then the whole score, say nothing any more.
constexpr int LastStageOfMoveSignals = 12;
constexpr int LastStageOfHardScore = 100;
constexpr float HighestHardScore = 100;
constexpr float SkilledHardScore = 30;
constexpr int LongestVip = 30;

constexpr const char* LikedAccounts = "HasSetSentiment";
constexpr const char* DayFlags = "EveryDayFlag";

// Reads the fields of a profile, each under its key.
struct Reader {
    template <typename Read>
    void Guarded(const char* key, Read&& read) const {
        try {
            read();
        } catch (const std::exception& error) {
            engine::Log::Error(std::string("stored profile, ") + key + ": " + error.what());
        }
    }
    void operator()(const char* key, int& field, int otherwise = 0) const {
        field = otherwise;
        Guarded(key, [&] { field = DB::GetInt(key, otherwise); });
    }
    void operator()(const char* key, int64_t& field) const {
        field = 0;
        Guarded(key, [&] { field = DB::GetLong(key, 0); });
    }
    void operator()(const char* key, float& field, float otherwise) const {
        field = otherwise;
        Guarded(key, [&] { field = DB::GetFloat(key, otherwise); });
    }
    void operator()(const char* key, std::string& field, const char* otherwise = "") const {
        field = otherwise;
        Guarded(key, [&] { field = DB::GetString(key, otherwise); });
    }
    void operator()(const char* key, std::vector<int>& field, int size) const {
        field.assign(static_cast<size_t>(size), 0);
        Guarded(key, [&] { field = DB::GetIntArray(key, 0, size); });
    }
};

// Adds what a signal gives: less when it came before. Answers the points.
template <typename Reason, typename Table>
float CountSignal(Reason reason, const Table& table, std::vector<int>& counts, const std::string& key) {
    const ScoreItem& item = table.At(reason);
    int& count = counts.at(static_cast<size_t>(ToNumber(reason)));
    const float points = count > 0 ? item.valWhenRepeat : item.val;
    ++count;
    DB::SetIntArray(key, counts);
    return points;
}

std::vector<std::string> SplitAccounts(const std::string& text) {
    std::vector<std::string> accounts;
    for (std::string_view account : StringHelper::Split(text, ",")) accounts.emplace_back(account);
    return accounts;
}

engine::DateTime StartOfDay(int dayNumber) {
    return engine::DateTime::From(2000 + dayNumber / 10000, dayNumber / 100 % 100, dayNumber % 100);
}

}  // namespace

template <typename Visitor>
void LocalUser::VisitStored(Visitor& visit) {
    const int stages = CapsConfig::TotalStageCount;
    visit("StageAvailableCount", StageAvailableCount);
    visit("FinishedStageCount", FinishedStageCount);
    visit("StageStars", StageStars, stages);
    visit("StageScores", StageScores, stages);
    visit("RiddleStars", RiddleStars, RiddleStages);
    visit("RiddleScores", RiddleScores, RiddleStages);
    visit("HasBuyGiftBags", HasBuyGiftBags, BagCount);
    visit("HasBuyNewGiftBags", HasBuyNewGiftBags, BagCount);
    visit("NeedMoveHeadToNextStage", NeedMoveHeadToNextStage);
    visit("StageFTUEFinished", StageFTUEFinished);
    visit("Reputation", Reputation);
    visit("Sentiment", Sentiment);
    visit("PetPoint", PetPoint);
    visit("DisplayName", DisplayName);
    visit("LocalHead", LocalHead, "1");
    visit("LastWatchChallengeVideoTickL", LastWatchChallengeVideoTick);
    visit("LastWatchGiftTickL", LastWatchGiftTick);
    visit("LastWatchFreeCoinsVideoTickL", LastWatchFreeCoinsVideoTick);
    visit("LastWatchHeartVideoTickL", LastWatchHeartVideoTick);
    visit("RemoveAD", RemoveADS);
    visit("ChallengeTakePetCount", ChallengeTakePetCount);
    visit("SentimentChance", SentimentChance);
    visit("Coins", Coins);
    visit("FreeItems", FreeItems);
    visit("VipStartDay", VipStartDay);
    visit("VipRewardedDay", VipRewardedDay);
    visit("VipGetRewardDay", VipGetRewardDay);
    visit("DailyGetRewardDay", DailyGetRewardDay);
    visit("DailyRewardedDay", DailyRewardedDay);
    visit("HardScore", HardScore, 15.0f);
    visit("TotalStep", TotalStep);
    visit("HardScoresCountArray", HardScoresCountArray, ScoreReasons);
    visit("PayScore", PayScore, 15.0f);
    visit("PayScoresCountArray", PayScoresCountArray, ScoreReasons);
    visit("HasPassedChallenge", HasPassedChallenge, ChallengeStages);
    visit("LastLoginToServerDay", LastLoginToServerDay);
    visit("LastOpenChallengeUIDay", LastOpenChallengeUIDay, -1);
    visit("LastClickChallengeStartDay", LastClickChallengeStartDay, -1);
    visit("LukyDrawWithGoldCount", LukyDrawWithGoldCount);
    if (!GameEnviroment::Instance().ABTestIncreaseIAP) return;
    visit("IAPTest_UseCoinsIn1_15", IAPTest_UseCoinsIn1_15);
    visit("IAPTest_UseCoinsIn16_30", IAPTest_UseCoinsIn16_30);
    visit("IAPTest_UseCoinsIn31_40", IAPTest_UseCoinsIn31_40);
    visit("IAPTest_FailedCount1_15", IAPTest_FailedCount1_15);
    visit("IAPTest_FailedCount16_30", IAPTest_FailedCount16_30);
    visit("IAPTest_StepChange", IAPTest_StepChange);
    int hideAd = 0;
    visit("IAPTest_HideAd", hideAd);
    IAPTest_HideAd = hideAd == 1;
}

void LocalUser::Load() {
    Reader reader;
    VisitStored(reader);
}

void LocalUser::InitStatisticsData(const std::string& json) {
    GameStatistics = std::make_unique<StatisticsData>(StatisticsData::FromJson(json));
    GameStatistics->Init();
    if (GameStatistics->FinishedStage == 0) GameStatistics->FinishedStage = FinishedStageCount;
}

void LocalUser::SumStars() {
    TotalStar = TypeExtend::Sum(StageStars) + TypeExtend::Sum(RiddleStars);
}

// --- Scores ---

void LocalUser::ChangeHardScore(HardScores reason) {
    const bool fromMoves = reason >= HardScores::WrongCollectColor && reason <= HardScores::FastAct2;
    if (fromMoves && StageAvailableCount > LastStageOfMoveSignals) return;
    try {
        const float points =
            CountSignal(reason, CapsConfig::Instance->HardScoresMap, HardScoresCountArray, "HardScoresCountArray");
        HardScore += points;
        if (points == 0) return;
        if (GameEnviroment::Instance().EnableGA) GA::LogEvent("HardScore:" + std::string(NameOf(reason)), points);
        HardScore = std::clamp(HardScore, 0.0f, HighestHardScore);
        DB::SetFloat("HardScore", HardScore);
    } catch (const std::exception& error) {
        engine::Log::Error("hard score reason = " + std::string(NameOf(reason)) + "  " + error.what());
    }
}

int LocalUser::GetHardLevel() const {
    if (StageAvailableCount > LastStageOfHardScore) return 1;
    if (HardScore < CapsConfig::Instance->HardScoresMap.GetOr(HardScores::EasyScore).val) return 0;
    if (HardScore >= SkilledHardScore) return 3;
    return HardScore >= CapsConfig::Instance->HardScoresMap.GetOr(HardScores::HardScore).val ? 2 : 1;
}

void LocalUser::ChangePayScore(PayScores reason, int points) {
    try {
        const float own =
            CountSignal(reason, CapsConfig::Instance->PayScoresMap, PayScoresCountArray, "PayScoresCountArray");
        const float change = points != 0 ? static_cast<float>(points) : own;
        PayScore += change;
        if (change == 0) return;
        if (GameEnviroment::Instance().EnableGA) GA::LogEvent("PayScore:" + std::string(NameOf(reason)), change);
        PayScore = std::max(PayScore, 0.0f);
        DB::SetFloat("PayScore", PayScore);
    } catch (const std::exception& error) {
        engine::Log::Error(error.what());
    }
}

int LocalUser::GetPayLevel() const {
    constexpr PayScores Thresholds[] = {PayScores::MiserScore, PayScores::NormalScore, PayScores::PayTrendScore};
    int level = 0;
    for (const PayScores threshold : Thresholds) {
        if (PayScore < CapsConfig::Instance->PayScoresMap.GetOr(threshold).val) break;
        ++level;
    }
    return level;
}

// --- Days ---

int LocalUser::DayNumber(engine::DateTime date) {
    return date.Year() % 100 * 10000 + date.Month() * 100 + date.Day();
}

void LocalUser::StartVIP() {
    VipStartDay = DayNumber(GlobalVars::ServerTime());
    VipRewardedDay = 0;
    VipGetRewardDay = -1;
    DB::SetInt("VipStartDay", VipStartDay);
    DB::SetInt("VipRewardedDay", VipRewardedDay);
    DB::SetInt("VipGetRewardDay", VipGetRewardDay);
}

void LocalUser::EndVIP() {
    StartVIP();
    VipStartDay = 0;
    DB::SetInt("VipStartDay", VipStartDay);
}

void LocalUser::RestartVIP() {
    if (VipStartDay == 0) return;
    const engine::DateTime first = StartOfDay(VipStartDay);
    int months = 0;
    while (first.AddMonths(months) < GlobalVars::ServerTime()) ++months;
    VipStartDay = DayNumber(first.AddMonths(std::max(months - 1, 0)));
    DB::SetInt("VipStartDay", VipStartDay);
}

int LocalUser::GetVipDays() const {
    if (VipStartDay == 0) return -1;
    const int days = (GlobalVars::ServerTime() - StartOfDay(VipStartDay)).Days();
    return days > LongestVip ? -2 : days;
}

bool LocalUser::CanGetDailyReward(int& index) const {
    const engine::DateTime now =
        GameEnviroment::Instance().OffLineMode ? GlobalVars::TimeNow() : GlobalVars::ServerTime();
    const int yesterday = DayNumber(now.AddDays(-1));
    index = DailyRewardedDay;
    if (DailyGetRewardDay > yesterday) return false;
    index += DailyGetRewardDay == yesterday ? 1 : 7 - DailyRewardedDay % 7;
    return true;
}

// --- Names and likes ---

std::string LocalUser::GetDisplayName() {
    if (DisplayName == "User0" && DB::HasKey("UserShortId")) DisplayName = "User" + DB::GetString("UserShortId");
    if (DisplayName.empty()) DisplayName = "User0";
    return DisplayName;
}

bool LocalUser::IsDefaultName() const {
    return DisplayName.empty() || DisplayName.find("User") != std::string::npos;
}

bool LocalUser::CanSentiment(const std::string& account) const {
    if (SentimentChance == 0) return false;
    const std::vector<std::string> liked = SplitAccounts(DB::GetString(LikedAccounts));
    return std::find(liked.begin(), liked.end(), account) == liked.end();
}

bool LocalUser::SaveSentimentRecord(const std::string& account) {
    if (SentimentChance == 0) return false;
    const bool isNew = CanSentiment(account);
    DB::SetInt("SentimentChance", --SentimentChance);
    if (!isNew) return false;
    const std::string liked = DB::GetString(LikedAccounts);
    DB::SetString(LikedAccounts, liked.empty() ? account : liked + "," + account);
    return true;
}

bool LocalUser::CheckEveryDayFlag(const std::string& flag) {
    if (BaseApplication::LastLoginDay != GlobalVars::TimeNow().DayOfYear()) return false;
    std::vector<std::string> flags = DB::GetStringArray(DayFlags);
    if (std::find(flags.begin(), flags.end(), flag) != flags.end()) return false;
    flags.push_back(flag);
    DB::SetStringArray(DayFlags, flags);
    return true;
}

// --- Groups ---

bool LocalUser::IsHighRoiUser() {
    return LevelFacts::PurchaseCount() > 0 || DB::GetInt("organic") == 1;
}

int LocalUser::GetUserType() {
    if (m_usertype != UnknownType) return m_usertype;
    constexpr int Groups = 5;
    m_usertype = -1;
    const std::string campaign = DB::GetString("hestor_user_campaign");
    for (int group = 1; group <= Groups && m_usertype < 0 && !campaign.empty(); ++group) {
        const std::string campaigns = ServerFlag::Instance().GetStringFlag("UserLevel_" + std::to_string(group));
        for (std::string_view entry : StringHelper::Split(campaigns, "/"))
            if (entry.find(campaign) != std::string_view::npos) m_usertype = group;
    }
    return m_usertype;
}
