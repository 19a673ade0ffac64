#include "events/PhoneFareMissions.h"

#include "core/GlobalVars.h"
#include "leveldata/ConfigTable.h"
#include "profile/LocalUser.h"

PhoneFareMissions::PhoneFareMissions(bool isOpen) {
    if (!isOpen) return;
    ConfigTable("ActivityPhoneFare").Each([this](const TableRow& row) {
        PhoneFareActivities.push_back({row.Enum<ActivityPhoneFareType>(1), row.Int(2)});
    });
}

const PhoneFareMissions::ActivityPhoneFare* PhoneFareMissions::CurrentPhoneFareActivity() const {
    const auto place = static_cast<size_t>(LocalUser::Current.ActivityPhoneFareProgress);
    return place < PhoneFareActivities.size() ? &PhoneFareActivities[place] : nullptr;
}

int PhoneFareMissions::DaysSinceLogin() const {
    return (GlobalVars::ServerTime() - engine::DateTime::Parse(m_loginDate)).Days();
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
            return m_loginDate->empty() ? 0 : DaysSinceLogin() + 1;
        default:
            return PhoneFareActivityChallengeRank > 0 && PhoneFareActivityChallengeRank <= mission->param ? 1 : 0;
    }
}

int PhoneFareMissions::GetCurrentPhoneFareMissionTotalProgress() const {
    const ActivityPhoneFare* mission = CurrentPhoneFareActivity();
    if (mission == nullptr) return 0;
    return mission->type == ActivityPhoneFareType::CHALLENGE_RANK ? 1 : mission->param;
}

// A day that was missed begins the streak anew.
void PhoneFareMissions::RefreshPhoneFareMissionLogin() {
    const bool begins = m_loginDate->empty() || DaysSinceLogin() > m_loginDay + 1;
    if (begins) m_loginDate = GlobalVars::ServerTime().Format("yyyy-MM-dd");
    m_loginDay = DaysSinceLogin();
}

bool PhoneFareMissions::IsCurrentPhoneFareMissionFinished() {
    const ActivityPhoneFare* mission = CurrentPhoneFareActivity();
    if (mission == nullptr) return false;
    if (mission->type == ActivityPhoneFareType::LOGIN) RefreshPhoneFareMissionLogin();
    return GetCurrentPhoneFareMissionProgress() >= GetCurrentPhoneFareMissionTotalProgress();
}

bool PhoneFareMissions::InvokePhoneFareMission(ActivityPhoneFareType type) {
    const ActivityPhoneFare* mission = CurrentPhoneFareActivity();
    return mission != nullptr && mission->type == type && IsCurrentPhoneFareMissionFinished();
}

bool PhoneFareMissions::PhoneFareMissionFinish() {
    if (!IsCurrentPhoneFareMissionFinished()) return false;
    if (CurrentPhoneFareActivity()->type == ActivityPhoneFareType::CHALLENGE_RANK) PhoneFareActivityChallengeRank = 0;
    LocalUser::Current.ActivityPhoneFareProgress += 1;
    return true;
}

bool PhoneFareMissions::IsSorbelParamPhoneFareActivityOpen() {
    const engine::DateTime now = GlobalVars::ServerTime();
    return HasSorbelActiviyPhoneFareParam && SorbelActiviyPhoneFareStart <= now && now <= SorbelActiviyPhoneFareEnd;
}
