#include "events/DailyActivity.h"

#include "core/GlobalVars.h"
#include "core/TextValues.h"
#include "leveldata/CapsConfig.h"
#include "leveldata/ConfigTable.h"
#include "play/LevelKind.h"
#include "ui/HudManager.h"

namespace {

std::string NameOf(engine::DateTime day) {
    return day.Format("yyyy-MM-dd");
}

DailyActivity::ActivityDailyData ReadDailyActivity(const TableRow& row) {
    constexpr TAppFlow Modes[] = {TAppFlow::GameMode_Normal, TAppFlow::GameMode_Challenge, TAppFlow::GameMode_Riddle};
    DailyActivity::ActivityDailyData activity{
        .id = row.Int(0), .gameModes = {}, .color = row.Enum<TBlockColor>(2), .nums = row.Ints(3), .rewards = {}};
    for (const int mode : row.Ints(1))
        if (mode >= 1 && mode <= 3) activity.gameModes.insert(Modes[mode - 1]);
    for (const std::string_view rewards : Split(row.Text(4), "|", Pieces::Filled))
        activity.rewards.push_back(CapsConfig::TranslateStrToRewards(rewards));
    if (activity.rewards.size() != activity.nums.size()) throw engine::Error("each amount needs a reward");
    return activity;
}

}  // namespace

DailyActivity::DailyActivity() {
    ConfigTable("ActivityDailyData").Each([this](const TableRow& row) {
        m_dailyActivityDatas.emplace(row.Int(0), ReadDailyActivity(row));
    });
    ConfigTable("ActivityDaily").Each([this](const TableRow& row) {
        m_dailyActivities.emplace(NameOf(engine::DateTime::Parse(row.Text(0))), row.Int(1));
    });
    if (!m_dailyActivities.empty()) CheckDailyActivityDate();
}

void DailyActivity::CheckDailyActivityDate() {
    const std::string today = NameOf(GlobalVars::ServerTime());
    if (m_dailyActivityDate == today) return;
    m_dailyActivityDate = today;
    m_dailyActivityProgress = m_dailyActivityRewardGetProgress = 0;
}

void DailyActivity::AddEatBlock(TBlockColor kind, int count) {
    if (m_dailyActivities.empty()) return;
    CheckDailyActivityDate();
    const ActivityDailyData* activity = GetCurrentDailyActivity();
    if (activity != nullptr && activity->color == kind && activity->gameModes.contains(LevelKind::Current().Flow()))
        m_dailyActivityProgress += count;
}

const DailyActivity::ActivityDailyData* DailyActivity::GetCurrentDailyActivity() const {
    const auto id = m_dailyActivities.find(NameOf(GlobalVars::ServerTime()));
    if (id == m_dailyActivities.end()) return nullptr;
    const auto activity = m_dailyActivityDatas.find(id->second);
    return activity == m_dailyActivityDatas.end() ? nullptr : &activity->second;
}

bool DailyActivity::IsDailyActivityFinished() const {
    const ActivityDailyData* activity = GetCurrentDailyActivity();
    return activity == nullptr || m_dailyActivityRewardGetProgress >= static_cast<int>(activity->rewards.size());
}

bool DailyActivity::IsDailyActivityRewardAvailable() {
    CheckDailyActivityDate();
    return !IsDailyActivityFinished() &&
           m_dailyActivityProgress >=
               GetCurrentDailyActivity()->nums[static_cast<size_t>(m_dailyActivityRewardGetProgress)];
}

bool DailyActivity::GetDailyActivityReward(const std::vector<engine::Object>& starts, engine::Call landed) {
    constexpr float CoinTime = 0.6f;
    if (!IsDailyActivityRewardAvailable()) return false;
    const auto next = static_cast<size_t>(m_dailyActivityRewardGetProgress);
    ++m_dailyActivityRewardGetProgress;
    HudManager::Current().PlayFlyRewards(GetCurrentDailyActivity()->rewards[next], "Activity", starts,
                                         std::move(landed), CoinTime);
    return true;
}
