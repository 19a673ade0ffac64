#include "events/FestivalActivity.h"

#include "core/GA.h"
#include "core/GlobalVars.h"
#include "economy/RewardGranter.h"
#include "events/EventClock.h"
#include "events/EventSwitch.h"
#include "events/FestivalManager.h"
#include "map/MapWindows.h"
#include "profile/LocalUser.h"

FestivalActivity::FestivalActivity(const Kind& kind)
    : type(kind.type),
      tables(FestivalTables::LoadActivityConfig(kind.table)),
      energy(tables.festivalName, tables.maxEnergyCount, tables.energyInterval, tables.energyPrice),
      rewards(FestivalTables::LoadActivityRewards(tables.rewardTable, tables.festivalName)),
      stageStars("Key_Stage_Stars" + tables.festivalName, LevelCount()),
      m_kind(kind),
      finishedStageId("Key_FinishStageId" + tables.festivalName),
      userOpenDate("Key_User_Open_Date_Long" + tables.festivalName) {}

void FestivalActivity::Init() {
    RefreshActive();
    // A festival that is switched off for a while goes on where it was.
    if (GetActivityCountDown() <= engine::TimeSpan{} && !IsPresentWaiting()) {
        // A clock that stands before the opening day may be wrong.
        if (userOpenDate.Get() <= GlobalVars::TimeNow()) BeginAnew();
        return;
    }
    if (finishedStageId >= LevelCount() && !IsSendRewards()) AllLevelFinished();
}

void FestivalActivity::BeginAnew() {
    finishedStageId = 0;
    stageStars = {};
    for (FestivalReward& reward : rewards) reward.HadReward = false;
}

// The festival isn't over before the player has taken the present that he has won.
void FestivalActivity::RefreshActive() {
    FestivalManager& festivals = *FestivalManager::Instance;
    const bool goesOn = GetActivityCountDown() > engine::TimeSpan{} || IsPresentWaiting();
    isActive = GameEnviroment::Instance().*m_kind.isInBuild && festivals.CanBeCurrent(type) && goesOn &&
               LocalUser::Current.StageAvailableCount >= tables.openLevel;
    // A festival that is switched off leaves its place to the next, also while a present waits.
    if (!IsActive()) return festivals.Release(type);
    energy.RefreshEnergy();
    festivals.SetCurrentActivity(type);
}

bool FestivalActivity::IsActive() const {
    return isActive && EventSwitch::IsOn(m_kind.serverFlag);
}

bool FestivalActivity::HasEnded() {
    RefreshActive();
    return !IsActive();
}

engine::TimeSpan FestivalActivity::GetActivityCountDown() {
    constexpr engine::DateTime Never;
    const engine::DateTime now = EventClock::Now();
    const YearlyDays days = tables.days.In(now.Year());
    // After a wrong date was put right, the festival would last until then.
    if (userOpenDate == Never || userOpenDate.Get() > now) {
        if (now < days.First || now > days.Last) return {};
        // What is left of the last one comes first.
        if (userOpenDate == Never) {
            if (IsPresentWaiting()) return {};
            BeginAnew();
        }
        userOpenDate = now;
    }
    const engine::TimeSpan left = *userOpenDate.operator->() + (days.Last - days.First) - now;
    if (left >= engine::TimeSpan{}) return left;
    userOpenDate = Never;
    return {};
}

bool FestivalActivity::ActivityPush() const {
    if (!IsActive() || IsGetAllReward()) return false;
    if (MapWindows::Invite(m_kind.pushWindow)) GA::LogEvent(m_kind.pushEvent);
    return true;
}

void FestivalActivity::LevelWon(int stars) {
    const int stage = currentStageId - 1;
    if (finishedStageId < currentStageId) {
        ++finishedStageId;
        FestivalManager::Instance->isLevelUp = true;
    }
    const int more = stars - GetStageStars(stage);
    if (more <= 0) return;
    OnNewStars(stage, more);
    stageStars.Set(static_cast<size_t>(stage), stars);
}

void FestivalActivity::SendReward() {
    if (const int due = GetRewardIndex(); due >= 0) {
        FestivalReward& reward = rewards[static_cast<size_t>(due)];
        reward.HadReward = true;
        RewardGranter::Grant(reward.rewardItems, tables.festivalName);
        if (type == FestivalType::Christmas) GA::LogEvent({"christmas:bouns_rank_", std::to_string(due + 1)});
    }
    if (finishedStageId >= LevelCount()) AllLevelFinished();
}
