/*
 * Runs a week of daily rewards from three stored lists and a start time. RefreshLevelState starts
 * the week and marks a day as ready when its stages are finished; GetLevelReward turns a ready day
 * into a taken one, and LevelRestart buys back a past day and refreshes again. A ready mark
 * outlasts its day, so a reward that was earned can be fetched later.
 */
#include "events/LevelActivity.h"

#include "core/BackEnd.h"
#include "core/GameEnviroment.h"
#include "core/GlobalVars.h"
#include "core/StoreFront.h"
#include "core/StringHelper.h"
#include "economy/PaymentManager.h"
#include "leveldata/ConfigTable.h"
#include "profile/LocalUser.h"
#include "ui/HudManager.h"

namespace {

constexpr const char* SourceOfLevels = "Activity";
constexpr float CoinTime = 0.6f;

// The start is stored as whole seconds from this date, which fits an int until 2068. Changing the
// date would shift weeks that are already running.
engine::DateTime Epoch() {
    return engine::DateTime::From(2000, 1, 1);
}

}  // namespace

LevelActivity::LevelActivity() {
    ConfigTable("ActivityLevel").Each([this](const TableRow& row) {
        // The stored lists have MAX_LEVEL places, so rows after the seventh are dropped.
        if (m_levelActivities.size() < MAX_LEVEL) m_levelActivities.push_back({row.Int(1), row.Int(2), row.Rewards(3)});
    });
    if (!m_levelActivities.empty()) RefreshLevelState();
}

void LevelActivity::RefreshLevelState() {
    LocalUser& user = LocalUser::Current;
    // Zero means not begun, so the start is written once and later calls leave it alone.
    if (user.FinishedStageCount >= GameEnviroment::Instance().OpenLuckyDrawStage && user.ActivityLevelStartTime == 0)
        user.ActivityLevelStartTime = static_cast<int>((GlobalVars::ServerTime() - Epoch()).TotalSeconds());
    // Before the week has begun the start counts as the year 2000, which puts today thousands of
    // days on, so no day of the week matches it.
    const int today = GetLevelCurrentDay();
    for (int day = 1; IsDay(day); ++day)
        if ((day == today || m_levelRestart[Place(day)] == 1) && !CanGetRewardByDay(day) &&
            user.FinishedStageCount >= m_levelActivities[Place(day)].level)
            m_levelCanGet.Set(Place(day), 1);
}

int LevelActivity::GetLevelCurrentDay() const {
    const engine::DateTime start = Epoch().AddSeconds(LocalUser::Current.ActivityLevelStartTime);
    // Dates are compared, not hours: a week begun at 23:50 is in its second day twenty minutes
    // later.
    return (GlobalVars::ServerTime().Date() - start.Date()).Days() + 1;
}

std::string LevelActivity::GetLevelTimeRest() const {
    const engine::DateTime now = GlobalVars::ServerTime();
    return StringHelper::GetTimeCountDownString(now.Date().AddDays(1) - now);
}

const LevelActivity::ActivityLevel* LevelActivity::GetLevelData(int day) const {
    // The list is filled in the constructor only, so the pointer stays good as long as this object
    // lives.
    return IsDay(day) ? &m_levelActivities[Place(day)] : nullptr;
}

bool LevelActivity::HasGot(int day) const {
    return LocalUser::Current.ActivityLevelRewardGet[Place(day)] == 1;
}

bool LevelActivity::IsLevelAvailabelByDay(int day) const {
    // The range is checked before the list is read, because Place(0) would wrap to a huge index.
    return day >= 1 && day <= MAX_LEVEL && (day == GetLevelCurrentDay() || m_levelRestart[Place(day)] == 1);
}

int LevelActivity::GetRewardCount() const {
    int count = 0;
    // HasGot is needed as well: a refresh on the same day can mark a day ready again after its
    // reward was taken.
    for (int day = 1; IsDay(day); ++day) count += CanGetRewardByDay(day) && !HasGot(day);
    return count;
}

bool LevelActivity::GetLevelReward(int day, engine::Object start, engine::Call landed) {
    if (!IsDay(day) || HasGot(day)) return false;
    if (!CanGetRewardByDay(day) && m_levelRestart[Place(day)] != 1) return false;
    // Noted before the upload, so the uploaded data has it, and before the flight, so a second tap
    // meanwhile is refused.
    LocalUser::Current.ActivityLevelRewardGet.Set(Place(day), 1);
    m_levelCanGet.Set(Place(day), 0);
    BackEnd::Current().UploadUserData();
    HudManager::Current().PlayFlyRewards(m_levelActivities[Place(day)].rewards, SourceOfLevels, start,
                                         std::move(landed), CoinTime);
    return true;
}

bool LevelActivity::LevelRestart(int day) {
    // Only a past day that was neither taken nor bought before; today needs no buying.
    if (!IsDay(day) || day >= GetLevelCurrentDay() || HasGot(day) || m_levelRestart[Place(day)] == 1) return false;
    // The coins go first: if they don't suffice, nothing has been marked and the store opens.
    if (!PaymentManager::GetInstance().ConsumeCoins(m_levelActivities[Place(day)].restartGold, SourceOfLevels)) {
        StoreFront::Current().PopUp(StoreTab::COIN, false, SourceOfLevels);
        return false;
    }
    m_levelRestart.Set(Place(day), 1);
    // Refreshed at once, so a bought day whose stages are already finished becomes ready without
    // waiting for the next look.
    RefreshLevelState();
    return true;
}
