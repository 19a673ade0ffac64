// The weekend's collection: pieces of some colours, cleared in won levels of the newest stage, add up to a total whose
// tiers pay one after the other. A player who has reached a tier can take it after the weekend, too; the next one
// begins for him after that.
#pragma once

#include <string>
#include <vector>

#include "core/BaseManager.h"
#include "core/PuzzleEnums.h"
#include "core/SecondClock.h"
#include "core/Stored.h"
#include "leveldata/GameRewards.h"
#include "ui/NoticeContents.h"

struct CollectionReward {
    int count = 0;  // the total that it takes
    GameRewards rewards;
    std::string icon;
};

// A row of its table. The first one is for most of the year, the second one for the time of the Christmas festival.
struct CollectionInfo {
    int openDayOfWeek = 0;  // on which it begins at midnight; Monday is 1, Sunday 7
    int duration = 0;       // hours
    std::vector<TBlockColor> collectColor;
    int openLevel = 0;
    std::string icon;
    std::vector<CollectionReward> tiers;
};

class CollectionManager : public Manager<CollectionManager>, public CollectionNotices {
public:
    static constexpr const char* DayFlag = "Collection";  // of the day on which it was seen last

    CollectionManager();

    bool IsActive() const;
    void CheckActive();
    engine::TimeSpan GetActiveCountDown() const;
    // The first one is that of its pictures.
    const std::vector<TBlockColor>& CollectColor() const { return currentInfo.collectColor; }

    // The same while it wears winter dress; None outside the Christmas festival.
    static TBlockColor FestiveColor();

    // In the running level; what counts there is kept only when it is won.
    void AddTempCollect(TBlockColor kind);
    // A level begins, perhaps on another day than the one on which the player has last seen the map.
    void ClearTempCollect() {
        CheckActive();
        tempCount = 0;
    }
    int TempCount() const { return tempCount; }
    // So many of them are lost with the level. After the weekend, only those count that reach a tier.
    int AtStake() const;
    // From a level whose game had ended.
    void ReturnTempCollect(int count) { tempCount = count; }
    // The level was won.
    void AddCollectCount();

    int CollectCount() const { return m_collectCount; }
    // What the next tier takes, or the last one.
    int GetRweardNeedCount() const;
    // The part of it that is there, or was there before the last win. It may be more than 1.
    float GetCollectProcess(bool isLast) const;
    // The next tier can be taken.
    bool CheckRewardState() const;
    // More can be had once that is taken: another tier that is reached, or time to collect for it.
    bool GoesOn() const;
    // What the next tier pays; nothing after the last one.
    GameRewards GetRewardItems() const;
    // Gives that, and goes on to the tier after it.
    void TakeReward();

    // For developers: gathers as if by hand, up to the last tier.
    void AddForTest();

    // Tells of it on the map, once a day.
    void LoginPush() const;
    State GetState() const override;
    std::string GetCollectionIcon() const;
    std::string GetRewardIcon() const;
    const std::string& GetCurrentIcon() const { return currentInfo.icon; }

private:
    static bool IsChristmas();
    void LoadCollectionConfig();
    void ShowBoard();
    // The row that counts now.
    int Season() const;
    // Takes it; false where the table has none.
    bool ChooseInfo();
    static engine::DateTime StartOfWindow(const CollectionInfo& info);
    // The next tier is reached; the weekend to which all this belongs has made room for another; it still runs.
    bool IsDue(const CollectionInfo& info) const;
    bool IsPast(const CollectionInfo& info) const;
    bool IsRunning() const;
    void BeginAnew();

    std::vector<CollectionInfo> infos;
    CollectionInfo currentInfo;
    int m_season = -1;  // its row
    Stored<int> m_collectCount{"Key_Collect_Count"};
    Stored<int> RewardState{"Key_Collect_Reward_State"};  // the next tier
    Stored<int> LastCollectColor{"Key_Last_Collect_Color", -1};
    Stored<engine::DateTime> m_window{"Key_Collect_Window_Long"};  // to which these belong
    int tempCount = 0;
    int lastCollectCount = 0;
    bool isActive = false;
    SecondClock m_checks;
};
