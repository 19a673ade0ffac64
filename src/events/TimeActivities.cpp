#include "events/TimeActivities.h"

#include <algorithm>

#include "core/GlobalVars.h"
#include "core/TextValues.h"
#include "leveldata/ConfigTable.h"

namespace {

// "2026-12-24_18:00:00"
engine::DateTime ReadDate(std::string_view text) {
    std::string date(text);
    std::ranges::replace(date, '_', 'T');
    return engine::DateTime::Parse(date);
}

bool HasTime(ActivityType type) {
    return type != ActivityType::LEVEL && type != ActivityType::DAILY;
}

bool IsBetween(engine::DateTime from, engine::DateTime to) {
    const engine::DateTime now = GlobalVars::ServerTime();
    return from <= now && now <= to;
}

Activity ReadActivity(const TableRow& row) {
    const auto textOr = [&row](size_t field) { return field < row.Size() ? row.Text(field) : std::string(); };
    Activity activity{.id = row.Int(0),
                      .isOpen = row.Text(1) == "1",
                      .iconType = row.Text(2) == "1" ? Activity::IconType::TEXTURE : Activity::IconType::SPRITE,
                      .type = row.Size() > 3 ? row.Enum<ActivityType>(3) : ActivityType::LEVEL,
                      .iconPath = textOr(4),
                      .imgPath = textOr(5),
                      .timeParam = {},
                      .preshowParam = {}};
    if (!HasTime(activity.type)) return activity;
    const std::vector<std::string_view> times = Split(row.Text(6), "|", Pieces::Filled);
    activity.timeParam = {ReadDate(times.at(0)), ReadDate(times.at(1)),
                          times.size() > 2 ? ReadInt(std::string(times[2])) : 0};
    const std::string preview = textOr(7);
    const std::vector<std::string_view> parts = Split(preview, "|", Pieces::Filled);
    if (!parts.empty()) activity.preshowParam = {ReadDate(parts[0]), std::string(parts.at(1))};
    return activity;
}

}  // namespace

TimeActivities::TimeActivities() {
    ConfigTable("Activity").Each([this](const TableRow& row) {
        m_activities.push_back(ReadActivity(row));
        if (m_activities.back().type == ActivityType::PHONE_FARE) m_isPhoneFareOpen = m_activities.back().isOpen;
    });
    ReadEnds();
    for (const Activity& activity : m_activities) InitTimeActivity(activity);
}

void TimeActivities::ReadEnds() {
    for (const std::string_view entry : Split(m_storedEnds.Get(), "|", Pieces::Filled))
        engine::Guard("stored activity", [&] {
            const std::vector<std::string_view> parts = Split(entry, ",", Pieces::Filled);
            m_timeActivityDate[ReadInt(std::string(parts.at(0)))] = ReadDate(parts.at(1));
        });
}

void TimeActivities::InitTimeActivity(const Activity& activity) {
    if (!activity.isOpen || !activity.timeParam) return;
    const Activity::ActivityTimeParam& time = *activity.timeParam;
    if (!m_timeActivityDate.contains(activity.id) && IsBetween(time.startDate, time.endDate)) {
        m_timeActivityDate[activity.id] =
            time.lastTime == 0 ? time.endDate : GlobalVars::ServerTime().AddMinutes(time.lastTime);
        SaveActivityTimeData();
    }
    const auto end = m_timeActivityDate.find(activity.id);
    if (end != m_timeActivityDate.end()) m_timeActivities[activity.type] = end->second;
}

void TimeActivities::SaveActivityTimeData() {
    std::string text;
    for (const auto& [id, end] : m_timeActivityDate) text += std::to_string(id) + "," + end.ToIso() + "|";
    m_storedEnds = text;
}

const Activity* TimeActivities::GetActivityData(int id) const {
    return id >= 1 && id <= static_cast<int>(m_activities.size()) ? &m_activities[static_cast<size_t>(id - 1)]
                                                                  : nullptr;
}

engine::DateTime TimeActivities::GetTimeActivityEndDate(ActivityType type) const {
    const auto end = m_timeActivities.find(type);
    return end == m_timeActivities.end() ? engine::DateTime() : end->second;
}

bool TimeActivities::IsTimeActivityAvailable(ActivityType type) const {
    return GlobalVars::ServerTime() <= GetTimeActivityEndDate(type);
}

std::vector<Activity> TimeActivities::GetOpenedActivitiesData() const {
    std::vector<Activity> open;
    std::ranges::copy_if(m_activities, std::back_inserter(open), [](const Activity& activity) {
        if (!activity.isOpen || activity.type == ActivityType::PHONE_FARE || activity.type == ActivityType::DAILY_TASKS)
            return false;
        if (!activity.timeParam) return true;
        return IsBetween(
            activity.preshowParam ? activity.preshowParam->preshowBeginDate : activity.timeParam->startDate,
            activity.timeParam->endDate);
    });
    return open;
}

bool TimeActivities::IsTimeActivityPreshow(int id) const {
    const Activity* activity = GetActivityData(id);
    return activity != nullptr && activity->preshowParam &&
           IsBetween(activity->preshowParam->preshowBeginDate, activity->timeParam->startDate);
}

bool TimeActivities::HasNewActivity() const {
    return std::ranges::any_of(GetOpenedActivitiesData(),
                               [this](const Activity& activity) { return IsNewActivity(activity.id); });
}

bool TimeActivities::IsNewActivity(int id) const {
    return GetActivityData(id) != nullptr && m_newActivityState[static_cast<size_t>(id - 1)] == 0;
}

void TimeActivities::SetActivityNotNew(int id) {
    if (IsNewActivity(id)) m_newActivityState.Set(static_cast<size_t>(id - 1), 1);
}
