#include "rewards/ArchivementManager.h"

#include <algorithm>
#include <numeric>

#include "core/BackEnd.h"
#include "core/BaseApplication.h"
#include "core/GameEnviroment.h"
#include "core/TextValues.h"
#include "economy/PaymentManager.h"
#include "engine/base/Errors.h"
#include "engine/scene/Localization.h"
#include "leveldata/ConfigTable.h"
#include "profile/LocalUser.h"
#include "ui/HudManager.h"
#include "ui/InGameNoticeManager.h"

namespace {

using enum ArchivementIDEnum;
using enum ArchivementState;

int HasPaid(const StatisticsData&) {
    return PaymentManager::PurchaseCount > 0 ? 1 : 0;
}
// Of all runs whose result has counted.
int ChallengeRuns(const StatisticsData& statistics) {
    const std::vector<int>& runs = statistics.ChallengeStageFinished;
    return std::accumulate(runs.begin(), runs.end(), 0);
}
int WonChallenges(const StatisticsData& statistics) {
    return statistics.ChallengeStageFinished.empty() ? 0 : statistics.ChallengeStageFinished.back();
}
int HighestScore(const StatisticsData&) {
    const StoredList& scores = LocalUser::Current.StageScores;
    return std::accumulate(scores.begin(), scores.end(), 0, [](int best, int score) { return std::max(best, score); });
}

// The player's record knows how many runs there were, not how far each has led.
void GoOnFromRuns(StatisticsData& statistics, int count) {
    std::vector<int>& runs = statistics.ChallengeStageFinished;
    if (!runs.empty()) runs.front() += std::max(0, count - ChallengeRuns(statistics));
}
void GoOnFromWonRuns(StatisticsData& statistics, int count) {
    std::vector<int>& runs = statistics.ChallengeStageFinished;
    const int more = count - WonChallenges(statistics);
    if (runs.empty() || more <= 0) return;
    runs.front() = std::max(0, runs.front() - more);
    runs.back() += more;
}

// What each of them counts, in the order in which the player is told. Only the device has the statistics, and a log-out
// forgets them: then they go on from what the player's record has counted.
struct Measure {
    ArchivementIDEnum id;
    int (*count)(const StatisticsData&);
    void (*goOnFrom)(StatisticsData&, int count) = [](StatisticsData&, int) {};
};
template <int StatisticsData::*Counter>
constexpr Measure Counted(ArchivementIDEnum id) {
    return {id, [](const StatisticsData& all) { return all.*Counter; },
            [](StatisticsData& all, int count) { all.*Counter = std::max(all.*Counter, count); }};
}
constexpr Measure Measures[] = {
    {PassLevelNum, [](const StatisticsData&) { return LocalUser::Current.FinishedStageCount.Get(); }},
    {GetStarNum, [](const StatisticsData&) { return LocalUser::Current.TotalStar.Get(); }},
    {LoginCount, [](const StatisticsData&) { return BaseApplication::ContinuousLoginCount; }},
    {PassChallengeCount, WonChallenges, GoOnFromWonRuns},
    Counted<&StatisticsData::PetTotalLevel>(PetTotalLevelUp),
    Counted<&StatisticsData::TotalSentiment>(SentimentCount),
    {StartChallengeCount, ChallengeRuns, GoOnFromRuns},
    {HighScore, HighestScore},
    Counted<&StatisticsData::MaxCombo>(HighCombo),
    {GiveMoneyToDevelopor, HasPaid},
    {FirstPayment, HasPaid},
    Counted<&StatisticsData::TotalCostGold>(RichMan),
    Counted<&StatisticsData::MaxUse5MoreStepInGame>(OnecGameUse5MoreStep),
    Counted<&StatisticsData::MaxOneStepEatBottle>(OneStepCollectBottle),
    Counted<&StatisticsData::MaxOneStepEatCage>(OneStepEatCage),
    Counted<&StatisticsData::MaxOneStepEatColorBomb>(OneStepEatColor),
    Counted<&StatisticsData::MaxOneStepEatCream>(OneStepEatCream),
    Counted<&StatisticsData::MaxOneStepEatIce>(OneStepEatIce),
    Counted<&StatisticsData::MaxOneStepEatTimeBomb>(OneStepEatTimeBomb),
    Counted<&StatisticsData::LeftZeroStepInGame>(ZeroStepPass),
};

// Null for one that counts no pieces.
int* PiecesOf(const ArchivementData& achievement, StatisticsData& statistics) {
    std::vector<int>& cleared = statistics.TotalEatSomeBlocks;
    const size_t place = static_cast<size_t>(achievement.Color) - 1;
    return achievement.Color != TBlockColor::None && place < cleared.size() ? &cleared[place] : nullptr;
}

void GoOnFrom(const ArchivementData& achievement, int count) {
    StatisticsData* const statistics = LocalUser::Current.GameStatistics.get();
    if (statistics == nullptr) return;
    if (int* pieces = PiecesOf(achievement, *statistics)) *pieces = std::max(*pieces, count);
    const Measure* const measure = std::ranges::find(Measures, achievement.id, &Measure::id);
    if (measure != std::end(Measures)) measure->goOnFrom(*statistics, count);
}

// True when its present tier has just been reached.
bool Take(ArchivementData& achievement, int count) {
    achievement.getNum = count;
    if (count < achievement.Target() || achievement.state != Collecting) return false;
    achievement.state = CanGetReward;
    return true;
}

}  // namespace

void ArchivementData::SetTier(int tier) {
    currentProgress = std::clamp(tier, 0, LastTier());
    if (tier > LastTier()) state = Finished;
}

std::string ArchivementData::Text() const {
    return engine::Localization::Get("Archivement" + std::to_string(static_cast<int>(id)), {std::to_string(Target())});
}

ArchivementManager::ArchivementManager() {
    ReadTable();
    Apply(LocalUser::Current.ArchivementData, [](ArchivementData& achievement, const Progress& stored) {
        const bool hasMoreTiers = stored.tier < achievement.LastTier();
        achievement.state = stored.state == Finished && hasMoreTiers ? Collecting : stored.state;
        achievement.SetTier(stored.tier);
        achievement.getNum = stored.count;
    });
}

void ArchivementManager::ReadTable() {
    ConfigTable("Archivement").Each([this](const TableRow& row) { AddRow(row); });
}

void ArchivementManager::AddRow(const TableRow& row) {
    const ArchivementData achievement{.id = row.Enum<ArchivementIDEnum>(1),
                                      .targets = row.Ints(2),
                                      .showProgress = row.Int(3) == 1,
                                      .rewards = row.Rewards(4),
                                      .targetImg = row.Text(5),
                                      .type = row.Enum<ArchivementType>(6),
                                      .Color = row.Enum<TBlockColor>(8)};
    // Without a back end there is nobody to compete with.
    const bool isOfOthers = achievement.id >= StartChallengeCount && achievement.id <= PetTotalLevelUp;
    if (isOfOthers && GameEnviroment::Instance().OffLineMode) return;
    if (achievement.id < PassLevelNum || achievement.id >= None) throw engine::Error("no such achievement");
    if (achievement.targets.empty() || achievement.rewards.Items.size() < achievement.targets.size())
        throw engine::Error("expected a reward for each tier");
    for (const ArchivementData& other : ArchivementList)
        if (other.id == achievement.id || (other.Color == achievement.Color && other.Color != TBlockColor::None))
            throw engine::Error("there is one for that already");
    ArchivementList.push_back(achievement);
}

void ArchivementManager::RefreshArchivement() {
    StatisticsData* const statistics = LocalUser::Current.GameStatistics.get();
    const bool isOnline = BackEnd::Current().CurrLoginState() == KiiLoginState::LoginSuccess;
    if (Instance == nullptr || statistics == nullptr || !(isOnline || GameEnviroment::Instance().OffLineMode)) return;
    std::vector<ArchivementData>& achievements = Instance->ArchivementList;
    bool isChanged = false;
    for (ArchivementData& achievement : achievements)
        if (const int* pieces = PiecesOf(achievement, *statistics)) isChanged |= Take(achievement, *pieces);
    for (const Measure& measure : Measures) {
        const auto found = std::ranges::find(achievements, measure.id, &ArchivementData::id);
        if (found == achievements.end() || !Take(*found, measure.count(*statistics))) continue;
        isChanged = true;
        InGameNoticeManager::Current().AddAchivement(static_cast<int>(measure.id));
    }
    if (isChanged) Instance->Save();
}

int ArchivementManager::CanGetRewardAchivementCount() const {
    return static_cast<int>(std::ranges::count(ArchivementList, CanGetReward, &ArchivementData::state));
}

const ArchivementData* ArchivementManager::GetArchivementById(ArchivementIDEnum id) const {
    const auto found = std::ranges::find(ArchivementList, id, &ArchivementData::id);
    return found == ArchivementList.end() ? nullptr : &*found;
}

bool ArchivementManager::GetArchivementReward(ArchivementIDEnum id, engine::Object from) {
    constexpr float FlightTime = 0.6f;
    const auto claimed = std::ranges::find(ArchivementList, id, &ArchivementData::id);
    if (claimed == ArchivementList.end() || claimed->state != CanGetReward) return false;
    const GameRewards::RewardValue reward = claimed->Reward();
    claimed->state = Collecting;
    claimed->SetTier(claimed->currentProgress + 1);
    // The next tier may be reached already.
    RefreshArchivement();
    HudManager::Current().PlayFlyRewards({{reward}}, "Achievement", from, {}, FlightTime);
    Save();
    BackEnd::Current().UploadUserData();
    return true;
}

std::string ArchivementManager::GetArchivementStr() const {
    std::string text;
    for (const ArchivementData& one : ArchivementList) {
        const std::array numbers{static_cast<int>(one.id), one.currentProgress, one.getNum,
                                 static_cast<int>(one.state)};
        text += (text.empty() ? "" : "/") + Join(numbers, ",");
    }
    for (const auto& [id, unknown] : m_unknown) text += (text.empty() ? "" : "/") + unknown.record;
    return text;
}

void ArchivementManager::Save() const {
    LocalUser::Current.ArchivementData = GetArchivementStr();
}

void ArchivementManager::KeepUnknown(int id, int tier, std::string_view record) {
    const auto known = m_unknown.find(id);
    if (known == m_unknown.end() || known->second.tier <= tier) m_unknown[id] = {tier, std::string(record)};
}

// A record of the text that can't be read is left out.
void ArchivementManager::Apply(const std::string& text, void (*merge)(ArchivementData&, const Progress&)) {
    constexpr size_t FieldCount = 4;
    for (const std::string_view record : Split(text, "/", Pieces::Filled)) {
        engine::Guard("an achievement's progress", [&] {
            const std::vector<int> fields = ReadInts(record, ",", Pieces::Filled);
            if (fields.size() != FieldCount) throw engine::Error("expected four numbers");
            const auto known =
                std::ranges::find(ArchivementList, static_cast<ArchivementIDEnum>(fields[0]), &ArchivementData::id);
            if (known == ArchivementList.end()) return KeepUnknown(fields[0], fields[1], record);
            const int state = std::clamp(fields[3], static_cast<int>(Collecting), static_cast<int>(Finished));
            merge(*known, {fields[1], fields[2], static_cast<ArchivementState>(state)});
        });
    }
}

void ArchivementManager::LoadServerData(const std::string& text) {
    if (text.empty()) return;
    Apply(text, [](ArchivementData& own, const Progress& cloud) {
        GoOnFrom(own, cloud.count);
        if (own.currentProgress == cloud.tier && own.state == cloud.state)
            own.getNum = std::max(own.getNum, cloud.count);
        else if (own.currentProgress == cloud.tier)
            own.state = std::max(own.state, cloud.state);
        else if (own.currentProgress < cloud.tier)
            own.state = cloud.state;
        own.SetTier(std::max(own.currentProgress, cloud.tier));
    });
    RefreshArchivement();
    Save();
}

std::string ArchivementManager::GetBetterStr(const std::string& serverText) {
    LoadServerData(serverText);
    return GetArchivementStr();
}
