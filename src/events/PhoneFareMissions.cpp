/*
 * Works through a list of missions one at a time, with the user's stored progress as the place in
 * it. Progress and goal are computed on request from the mission's type, and a mission is finished
 * when the first reaches the second. PhoneFareMissionFinish moves on by one, and past the end
 * there is no mission, so the answers become 0 or false. The login streak is kept here in two
 * stored values.
 */
#include "events/PhoneFareMissions.h"

#include "core/GlobalVars.h"
#include "engine/base/Errors.h"
#include "leveldata/ConfigTable.h"
#include "profile/LocalUser.h"

PhoneFareMissions::PhoneFareMissions(bool isOpen) {
    // The list stays empty, which the other methods treat like a finished chain.
    if (!isOpen) return;
    ConfigTable("ActivityPhoneFare").Each([this](const TableRow& row) {
        PhoneFareActivities.push_back({row.Enum<ActivityPhoneFareType>(1), row.Int(2)});
    });
}

const PhoneFareMissions::ActivityPhoneFare* PhoneFareMissions::CurrentPhoneFareActivity() const {
    // A negative progress turns into a huge index here and gives null like one past the end.
    const auto place = static_cast<size_t>(LocalUser::Current.ActivityPhoneFareProgress);
    return place < PhoneFareActivities.size() ? &PhoneFareActivities[place] : nullptr;
}

// Below 0 where the streak has no first day, or one that can't be.
int PhoneFareMissions::DaysSinceLogin() const {
    int days = -1;
    if (m_loginDate->empty()) return days;
    // A stored text that isn't a date leaves the -1 in place, and the next refresh then starts a
    // new streak.
    engine::Guard("first day of a streak",
                  [&] { days = (GlobalVars::ServerTime().Date() - engine::DateTime::Parse(m_loginDate)).Days(); });
    return days;
}

int PhoneFareMissions::GetCurrentPhoneFareMissionProgress() const {
    const ActivityPhoneFare* mission = CurrentPhoneFareActivity();
    if (mission == nullptr) return 0;
    switch (mission->type) {
        case ActivityPhoneFareType::STAGE:
            return LocalUser::Current.FinishedStageCount;
        case ActivityPhoneFareType::STAR:
            return LocalUser::Current.TotalStar;
        case ActivityPhoneFareType::LOGIN:
            // The first day counts as 1. Without a first day the -1 gives 0, and a first day that
            // lies in the future is held at 0 too.
            return std::max(DaysSinceLogin() + 1, 0);
        default:
            // A rank is better the smaller it is: with a goal of 10, rank 3 gives 1, while rank 11
            // or none gives 0.
            return PhoneFareActivityChallengeRank > 0 && PhoneFareActivityChallengeRank <= mission->param ? 1 : 0;
    }
}

int PhoneFareMissions::GetCurrentPhoneFareMissionTotalProgress() const {
    const ActivityPhoneFare* mission = CurrentPhoneFareActivity();
    if (mission == nullptr) return 0;
    // For a rank the parameter is a limit and not an amount, so the goal is the 1 that progress
    // can reach.
    return mission->type == ActivityPhoneFareType::CHALLENGE_RANK ? 1 : mission->param;
}

// A day that was missed begins the streak anew.
void PhoneFareMissions::RefreshPhoneFareMissionLogin() {
    // m_loginDay is the distance at the last refresh. If it was 2, then 2 is the same day and 3
    // the next, and the streak goes on; 4 means a missed day, and today becomes the first.
    if (const int days = DaysSinceLogin(); days < 0 || days > m_loginDay + 1)
        m_loginDate = GlobalVars::ServerTime().Format("yyyy-MM-dd");
    // Counted again, because the first day may just have changed; a new streak gives 0.
    m_loginDay = DaysSinceLogin();
}

bool PhoneFareMissions::IsCurrentPhoneFareMissionFinished() {
    const ActivityPhoneFare* mission = CurrentPhoneFareActivity();
    if (mission == nullptr) return false;
    // Asking also records today's visit. While a login mission is current, a day on which nobody
    // asks breaks the streak.
    if (mission->type == ActivityPhoneFareType::LOGIN) RefreshPhoneFareMissionLogin();
    return GetCurrentPhoneFareMissionProgress() >= GetCurrentPhoneFareMissionTotalProgress();
}

bool PhoneFareMissions::InvokePhoneFareMission(ActivityPhoneFareType type) {
    const ActivityPhoneFare* mission = CurrentPhoneFareActivity();
    // The type is compared first, so news of another type doesn't touch the streak.
    return mission != nullptr && mission->type == type && IsCurrentPhoneFareMissionFinished();
}

bool PhoneFareMissions::PhoneFareMissionFinish() {
    if (!IsCurrentPhoneFareMissionFinished()) return false;
    // Cleared so that a later rank mission needs a new rank. This has to come before the progress
    // moves on, while the finished mission is still the current one.
    if (CurrentPhoneFareActivity()->type == ActivityPhoneFareType::CHALLENGE_RANK) PhoneFareActivityChallengeRank = 0;
    LocalUser::Current.ActivityPhoneFareProgress += 1;
    return true;
}

bool PhoneFareMissions::IsSorbelParamPhoneFareActivityOpen() {
    const engine::DateTime now = GlobalVars::ServerTime();
    // Both ends belong to the time, and without the parameter the dates aren't looked at.
    return HasSorbelActiviyPhoneFareParam && SorbelActiviyPhoneFareStart <= now && now <= SorbelActiviyPhoneFareEnd;
}
