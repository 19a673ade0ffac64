// A chain of missions that follow one another: finish stages, win stars, come on several days in a row, reach a rank.
#pragma once

#include <string>
#include <vector>

#include "core/Stored.h"

enum class ActivityPhoneFareType : int { STAGE, STAR, LOGIN, CHALLENGE_RANK };

class PhoneFareMissions {
public:
    struct ActivityPhoneFare {
        ActivityPhoneFareType type = ActivityPhoneFareType::STAGE;
        int param = 0;  // what is to be reached
    };

    // Closed, there is no mission.
    explicit PhoneFareMissions(bool isOpen);

    // Null after the last one.
    const ActivityPhoneFare* CurrentPhoneFareActivity() const;
    int GetCurrentPhoneFareMissionProgress() const;
    int GetCurrentPhoneFareMissionTotalProgress() const;
    bool IsCurrentPhoneFareMissionFinished();
    // Whether the present mission is of that type, and finished.
    bool InvokePhoneFareMission(ActivityPhoneFareType type);
    // Goes on to the next one; false where the present one isn't finished.
    bool PhoneFareMissionFinish();

    int PhoneFareActivityChallengeRank = 0;  // reached last; 0 for none

    // A partner's own time for the missions, where there is one.
    static inline bool HasSorbelActiviyPhoneFareParam = false;
    static inline engine::DateTime SorbelActiviyPhoneFareStart, SorbelActiviyPhoneFareEnd;
    static bool IsSorbelParamPhoneFareActivityOpen();

private:
    void RefreshPhoneFareMissionLogin();
    int DaysSinceLogin() const;

    std::vector<ActivityPhoneFare> PhoneFareActivities;
    // The first day of the streak, and how many have followed it.
    Stored<std::string> m_loginDate{"ActivityPhoneFareLoginDate"};
    Stored<int> m_loginDay{"ActivityPhoneFareLoginDay"};
};
