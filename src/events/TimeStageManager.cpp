#include "events/TimeStageManager.h"

#include <random>

#include "core/GA.h"
#include "core/GameEnviroment.h"
#include "core/GlobalVars.h"
#include "core/PlayerDay.h"
#include "core/TextValues.h"
#include "engine/base/Errors.h"
#include "engine/base/Log.h"
#include "events/EventClock.h"
#include "events/UITimeStageInfo.h"
#include "leveldata/CapsConfig.h"
#include "leveldata/ConfigTable.h"
#include "profile/LocalUser.h"
#include "ui/HudManager.h"
#include "ui/UIWindowManager.h"

namespace {

constexpr int RandomRow = 99999;
constexpr int FirstStage = 30, StagesAhead = 11;
constexpr double Length = 2;  // days

bool IsReadyToPay() {
    return LocalUser::Current.PayScore > CapsConfig::Instance->PayScoresMap.GetOr(PayScores::NormalScore).val;
}

// From Friday afternoon to Sunday afternoon.
bool IsWeekend() {
    constexpr int Sunday = 0, Friday = 5, Saturday = 6, FirstHour = 15, LastHour = 15;
    const engine::DateTime now = GlobalVars::TimeNow();
    const int day = now.DayOfWeek();
    return day == Saturday || (day == Friday && now.Hour() >= FirstHour) || (day == Sunday && now.Hour() <= LastHour);
}

std::vector<int> DrawTargets(int newest) {
    std::mt19937 random(static_cast<unsigned>(GlobalVars::TimeNow().Millisecond()));
    std::vector<int> stages;
    for (const auto& [least, most] : {std::pair(2, 3), std::pair(3, 4), std::pair(4, 6)}) {
        newest += std::uniform_int_distribution(least, most)(random);
        stages.push_back(std::min(newest, CapsConfig::TotalStageCount));
    }
    return stages;
}

void Report(const std::string& event) {
    GA::LogEvent({"TimeStage:", event});
}

}  // namespace

TimeStageManager::TimeStageManager() {
    Take();
    if (!GameEnviroment::Instance().OpenTimeStage) return;
    ReadTable();
    StartTimeStage();
}

bool TimeStageManager::IsRunning() const {
    return m_endTime.Get() > EventClock::Now();
}

// The end may also be too far away, when the clock was ahead; a flight to the west is no reason.
void TimeStageManager::ForgetRunOut() {
    const engine::DateTime now = GlobalVars::TimeNow();
    if (m_endTime.Get() > now.AddDays(Length + PlayerDay::MostAhead)) m_endTime = now;
    if (IsRunning() || (StoredRow() != nullptr && CanCollect())) return;
    m_active = false;
    m_endTime = engine::DateTime();
    m_stageType = TimeStageType::None;
    m_rewardIndex = m_finishedIndex = m_currentIndex = -1;
    m_targetStages = {};
}

void TimeStageManager::ReadTable() {
    ConfigTable("TimeStage").Each([this](const TableRow& row) {
        Row targets;
        for (size_t i = 1; i <= Targets; ++i) {
            const std::vector<std::string_view> parts = Split(row.Text(i), "|", Pieces::Filled);
            TimeStage target{ReadInt(std::string(parts.at(0))), {}};
            if (!engine::Guard("rewards", [&] { target.Rewards = CapsConfig::TranslateStrToRewards(parts.at(1)); }))
                engine::Log::Error("TimeStage:" + row.Text(0) + "配置错误!");
            targets.push_back(std::move(target));
        }
        m_timeStageMap[row.Int(0)] = std::move(targets);
    });
}

void TimeStageManager::StartTimeStage() {
    if (!GameEnviroment::Instance().OpenTimeStage) return;
    ForgetRunOut();
    const int newest = LocalUser::Current.StageAvailableCount;
    if (newest >= FirstStage && m_endTime == engine::DateTime())
        Begin(newest);
    else
        Restore();
    if (m_active) SkipPassed(newest);
    if (m_rewardIndex + 1 == static_cast<int>(Targets)) m_active = false;
}

// Another device may have led the player past targets, and has paid for its own.
void TimeStageManager::SkipPassed(int newest) {
    int next = m_finishedIndex + 1;
    while (!CanCollect() && next < static_cast<int>(Targets) && m_targets[static_cast<size_t>(next)].Stage < newest) {
        m_rewardIndex = m_finishedIndex = next;
        m_currentIndex = ++next;
    }
}

void TimeStageManager::Begin(int newest) {
    const bool isForPayers = IsReadyToPay();
    m_active = isForPayers ? BeginDesigned(newest) : BeginRandom(newest);
    if (!m_active) return;
    m_currentIndex = 0;
    m_endTime = GlobalVars::TimeNow().AddDays(Length);
    StageClear = false;
    FirstActivite = true;
    Report(isForPayers ? "PaymentUserStart" : "FreeUserStart");
    Report("TotalStart");
}

bool TimeStageManager::BeginDesigned(int newest) {
    const Row* row = m_timeStageMap.TryGet(newest);
    if (row == nullptr) return false;
    m_targets = *row;
    m_stageType = TimeStageType::Design;
    m_trigger = newest;
    return true;
}

bool TimeStageManager::BeginRandom(int newest) {
    const bool isOpen = GameEnviroment::Instance().TestTimeStage || IsWeekend();
    if (!isOpen || CapsConfig::TotalStageCount - newest < StagesAhead || !m_timeStageMap.Contains(RandomRow))
        return false;
    m_targetStages = DrawTargets(newest);
    m_stageType = TimeStageType::Random;
    Restore();
    return m_active;
}

const TimeStageManager::Row* TimeStageManager::StoredRow() const {
    if (m_stageType == TimeStageType::Design) return m_timeStageMap.TryGet(m_trigger);
    const bool isRandom = m_stageType == TimeStageType::Random && m_targetStages->size() == Targets;
    return isRandom ? m_timeStageMap.TryGet(RandomRow) : nullptr;
}

void TimeStageManager::Restore() {
    const Row* const row = StoredRow();
    if (row == nullptr) return;
    m_targets = *row;
    const bool isRandom = m_stageType == TimeStageType::Random;
    for (size_t i = 0; isRandom && i < Targets; ++i) m_targets[i].Stage = m_targetStages.Get()[i];
    m_active = true;
}

bool TimeStageManager::IsTimeStage(int stage) const {
    if (!m_active || StageClear || !IsRunning()) return false;
    for (size_t i = 0; i < m_targets.size(); ++i)
        if (m_targets[i].Stage == stage) return m_finishedIndex < static_cast<int>(i);
    return false;
}

void TimeStageManager::ShowInfo(int stage) {
    auto* info = UIWindowManager::Singleton->GetUIWindow<UITimeStageInfo>();
    info->RefreshRewards(stage);
    info->PopUp(false);
}

void TimeStageManager::Finished(int newStage) {
    if (!IsRunning()) return;
    for (size_t i = 0; i < m_targets.size(); ++i) {
        if (m_targets[i].Stage != newStage) continue;
        m_finishedIndex = static_cast<int>(i);
        m_currentIndex = m_finishedIndex + 1;
        StageClear = i + 1 == Targets;
    }
}

bool TimeStageManager::CanCollect() const {
    return m_currentIndex != -1 && m_rewardIndex + 1 < static_cast<int>(m_targets.size()) &&
           m_rewardIndex < m_finishedIndex;
}

bool TimeStageManager::CollectRewards(const std::vector<engine::Object>& slots, engine::Call landed) {
    constexpr float CoinTime = 0.6f;
    if (!CanCollect()) return false;
    ++m_rewardIndex;
    const GameRewards& rewards = m_targets[static_cast<size_t>(m_rewardIndex)].Rewards;
    if (rewards.Items.empty()) return false;
    Report((IsReadyToPay() ? "PaymentUserReward_" : "FreeUserReward") + std::to_string(m_rewardIndex + 1));
    HudManager::Current().PlayFlyRewards(rewards, "TimeStage", slots, std::move(landed), CoinTime);
    return true;
}
