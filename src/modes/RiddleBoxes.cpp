// The boxes of the riddles: one opens after the other, each in its hours.
#include <algorithm>

#include "core/BackEnd.h"
#include "core/GlobalVars.h"
#include "core/StatisticsData.h"
#include "economy/RewardGranter.h"
#include "engine/scene/Localization.h"
#include "leveldata/CapsConfig.h"
#include "modes/RiddleManager.h"
#include "profile/LocalUser.h"
#include "ui/InGameNoticeManager.h"

namespace {

constexpr int HourSeconds = 3600;

size_t PlaceOf(int riddle) {
    return static_cast<size_t>(riddle - 1);
}

void Tell(const char* text) {
    constexpr float NoticeTime = 1.5f;
    InGameNoticeManager::Current().AddNotice(engine::Localization::Get(text), NoticeTime);
}

}  // namespace

// Both clocks are those of Greenwich, so a box that was opened without a connection goes on with one.
int RiddleManager::CurrentTime() {
    const bool isOffline = BackEnd::Current().CurrLoginState() == KiiLoginState::OffLine;
    const engine::DateTime now = isOffline ? GlobalVars::TimeUtcNow() : GlobalVars::ServerTime();
    return static_cast<int>((now - engine::DateTime::FromUnixSeconds(0)).TotalSeconds());
}

int RiddleManager::GetCurrentRewardProgress(int riddle) {
    return LocalUser::Current.RiddleRewardProgress[PlaceOf(riddle)];
}

// The number of the box is stored. Where another device has taken that one meanwhile, the next one isn't opening.
bool RiddleManager::IsOpening(int riddle) {
    return LocalUser::Current.RiddleIsOpening[PlaceOf(riddle)] == GetCurrentRewardProgress(riddle) + 1;
}

int RiddleManager::GetTotalCountDown(int riddle) const {
    const auto box = static_cast<size_t>(GetCurrentRewardProgress(riddle));
    const std::vector<int>& hours = CapsConfig::RiddleBoxOpenTime;
    return box < hours.size() ? hours[box] * HourSeconds : 0;
}

int RiddleManager::GetCountDownLeftTime(int riddle) const {
    if (!IsOpening(riddle)) return 0;
    StoredList& starts = LocalUser::Current.RiddleOpenCountDown;
    const int now = CurrentTime();
    // The clock was ahead when it was opened.
    if (starts[PlaceOf(riddle)] > now) starts.Set(PlaceOf(riddle), now);
    return std::max(starts[PlaceOf(riddle)] + GetTotalCountDown(riddle) - now, 0);
}

bool RiddleManager::OpenBox(int riddle) {
    const LevelState state = GetLevelState(riddle);
    if (state != LevelState::CAN_OPEN) {
        Tell(state == LevelState::LOCKED ? "UIRiddleRetryNeedPassStage" : "UIRiddleRetryCanNotGetHint");
        return false;
    }
    LocalUser::Current.RiddleOpenCountDown.Set(PlaceOf(riddle), CurrentTime());
    LocalUser::Current.RiddleIsOpening.Set(PlaceOf(riddle), GetCurrentRewardProgress(riddle) + 1);
    return true;
}

// The first day is the dearest.
int RiddleManager::GetImmediateOpenGold(int riddle) const {
    constexpr int Day = 24, FourDays = 4 * Day;
    const int hours = (GetCountDownLeftTime(riddle) + HourSeconds - 1) / HourSeconds;
    if (hours <= Day) return 4 * hours;
    return hours <= FourDays ? 2 * hours + 48 : hours + 144;
}

// Ready for ever: a clock that is put back doesn't take away what was paid.
void RiddleManager::ImmediateGetReward(int riddle) {
    if (IsOpening(riddle)) LocalUser::Current.RiddleOpenCountDown.Set(PlaceOf(riddle), 0);
}

void RiddleManager::MoveStart(int riddle, int hours) const {
    LocalUser& user = LocalUser::Current;
    const size_t place = PlaceOf(riddle);
    user.RiddleOpenCountDown.Set(place, std::max(user.RiddleOpenCountDown[place] - hours * HourSeconds, 0));
    user.RiddleAskFriendCount.Set(place, user.RiddleAskFriendCount[place] + 1);
    if (user.GameStatistics != nullptr) user.GameStatistics->AddUnLockBoxHelp(riddle, GetCurrentRewardProgress(riddle));
}

void RiddleManager::ReduceTime(int riddle, int hours) {
    if (GetLevelState(riddle) == LevelState::OPENING) MoveStart(riddle, hours);
}

GameRewards RiddleManager::GetBoxRewards(int riddle, int box) const {
    const RiddleData* row = Row(riddle);
    const bool isThere = row != nullptr && box >= 1 && box <= static_cast<int>(row->rewards.size());
    return isThere ? row->rewards[static_cast<size_t>(box - 1)] : GameRewards();
}

// All of it is stored with one frame, or nothing.
bool RiddleManager::GetReward(int riddle) {
    if (GetLevelState(riddle) != LevelState::CAN_GET) return false;
    LocalUser& user = LocalUser::Current;
    const int box = GetCurrentRewardProgress(riddle) + 1;
    user.RiddleIsOpening.Set(PlaceOf(riddle), 0);
    user.RiddleOpenCountDown.Set(PlaceOf(riddle), 0);
    user.RiddleRewardProgress.Set(PlaceOf(riddle), box);
    RewardGranter::Grant(GetBoxRewards(riddle, box), "PreRiddle");
    BackEnd::Current().UploadUserData();
    return true;
}
