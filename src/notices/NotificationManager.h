// Messages for players who come back, mostly with a present. When the player leaves, the table "Notification" has some
// that fit how he left, each for after so many days. Of those that are due when the game starts again, the one for the
// longest absence acts. One with a present stays until the player has taken it, whatever ends the game before.
#pragma once

#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "core/BaseManager.h"
#include "engine/base/DateTime.h"
#include "leveldata/GameRewards.h"

// How the player left. The numbers stand in the table, and are stored.
enum class NotificationType : int {
    None,
    今天参加过挑战赛,            // has played today's challenge
    以前参加过挑战赛,            // or an earlier one
    退出时心耗光,                // without a heart
    连续失败3次_金币大于100,     // after three tries in vain, with coins to go on
    连续失败3次_道具大于1,       // with items
    连续失败3次_没有金币和道具,  // with neither
    前3关中退出,                 // in one of the first three stages
    前3关间退出,                 // between them
    在3_15关退出,                // having come to stage 15 at most
    在16_30关退出,               // or to 30
    在31_60关退出,
    在61_最后一关退出,  // or to the last but one
    通关提醒,           // all stages are open
};
std::string_view NameOf(NotificationType type);

class NotificationManager : public Manager<NotificationManager> {
public:
    enum class PushType : int { Likes = 2, FriendRequests, Reward };

    struct NotificationItem {
        int Id = 0;
        NotificationType Type = NotificationType::None;
        std::string Content;  // what the player reads
        int AlertDay = 0;     // so many days after he has left
        int AlertSecond = 0;  // added to that; 0: at a fixed hour of the day
        PushType Push = PushType::Reward;
        GameRewards Rewards{};
        int TmpValue = 0;  // how many likes or requests
        engine::DateTime TriggerTime{};

        template <typename Fields>
        void DescribeJson(Fields& fields) {
            fields("Id", Id);
            fields("NotificationType", Type);
            fields("Content", Content);
            fields("AlertDay", AlertDay);
            fields("AlertSecond", AlertSecond);
            fields("PushType", Push);
            fields("Rewards", Rewards);
            fields("TmpValue", TmpValue);
            fields("TriggerTime", TriggerTime);
        }
    };

    NotificationManager();

    // The player leaves, for good or for a while: keeps the messages that fit, in the place of older ones.
    void PushNotification();
    // When a message comes that is for so long after this moment.
    static engine::DateTime GetPushTime(int day, int second);

    // The player is back: the message that is due acts. One with a present comes again until Take is called.
    void PopNotification();
    // Whether a present waits for the player.
    bool IsPresentDue() const { return m_due.has_value(); }
    // The player takes it. False where there is none any more.
    bool Take();

    // What a phone would show while the game is closed. The desktop shows nothing.
    virtual void AddLocalNotification(int id, const std::string& text, engine::DateTime date) {}
    virtual void RemoveAllLocalNotifications() {}
    // The one that has opened the game, and that it has been reported.
    virtual NotificationType GetPushType() const { return NotificationType::None; }
    virtual void RemovePushBackFlag() {}

protected:
    // Shows a present.
    virtual void DoPopNotification(const NotificationItem& item) {}

private:
    void LoadTable();
    void FindDue();
    std::optional<NotificationItem> Prepare(const NotificationItem& row) const;

    std::map<NotificationType, std::vector<NotificationItem>> m_map;
    std::optional<NotificationItem> m_due;
};
