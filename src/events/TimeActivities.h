// Activities that the operator announces, each for a time of its own. One runs for the player from the first start of
// the game within that time, and only once.
#pragma once

#include <map>
#include <optional>
#include <string>
#include <vector>

#include "core/Stored.h"

enum class ActivityType : int { LEVEL, NOLIMIT_HEART, NOLIMIT_CHALLENGE, DAILY, LUCKY_DRAW, PHONE_FARE, DAILY_TASKS };

struct Activity {
    enum class IconType : int { SPRITE, TEXTURE };
    struct ActivityTimeParam {
        engine::DateTime startDate, endDate;
        int lastTime = 0;  // minutes from the player's own start; 0 for until the end
    };
    struct ActivityPreshowParam {
        engine::DateTime preshowBeginDate;
        std::string preshowImgPath;
    };

    int id = 0;  // its place in the table, from 1
    bool isOpen = false;
    IconType iconType = IconType::SPRITE;
    ActivityType type = ActivityType::LEVEL;
    std::string iconPath, imgPath;
    std::optional<ActivityTimeParam> timeParam;
    std::optional<ActivityPreshowParam> preshowParam;  // it is shown before it begins
};

class TimeActivities {
public:
    TimeActivities();

    const std::vector<Activity>& GetActivitiesData() const { return m_activities; }
    // Null where there is none of that number.
    const Activity* GetActivityData(int id) const;
    bool IsPhoneFareActivityOpen() const { return m_isPhoneFareOpen; }

    // An activity of that type runs for the player now; when it ends, or the first of all times.
    bool IsTimeActivityAvailable(ActivityType type) const;
    engine::DateTime GetTimeActivityEndDate(ActivityType type) const;
    bool IsNoLimitHeartAvailable() const { return IsTimeActivityAvailable(ActivityType::NOLIMIT_HEART); }
    bool IsNoLimitChallengeAvailable() const { return IsTimeActivityAvailable(ActivityType::NOLIMIT_CHALLENGE); }

    // Those to be listed now, and whether the player has seen them.
    std::vector<Activity> GetOpenedActivitiesData() const;
    bool IsTimeActivityPreshow(int id) const;
    bool HasNewActivity() const;
    bool IsNewActivity(int id) const;
    void SetActivityNotNew(int id);

private:
    void ReadEnds();
    void InitTimeActivity(const Activity& activity);
    void SaveActivityTimeData();

    std::vector<Activity> m_activities;
    bool m_isPhoneFareOpen = false;
    Stored<std::string> m_storedEnds{"ActivityTimeDate"};
    std::map<int, engine::DateTime> m_timeActivityDate;         // by number
    std::map<ActivityType, engine::DateTime> m_timeActivities;  // of those that run or have run
    StoredList m_newActivityState{"ActivityNewState", [this] { return static_cast<int>(m_activities.size()); }};
};
