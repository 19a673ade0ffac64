// Free chances of the lucky draw, one a day while its activity runs, and the presents for so many draws.
#pragma once

#include <string>
#include <vector>

#include "core/Stored.h"
#include "engine/base/Life.h"
#include "engine/scene/Object.h"
#include "events/LuckyDraw.h"

class TimeActivities;

class DrawGifts {
public:
    struct ActivityLuckyDrawGift {
        int time = 0;  // draws that it takes
        GameRewards rewards;
    };

    DrawGifts(const TimeActivities& activities, const LuckyDraw& draw);

    // Gives the chance of the day.
    void CheckLuckyDrawActivityDate();
    int FreeChances() const;
    // Spends one; false where there is none.
    bool Draw();
    // Gives what that sector holds; false where there is no such sector.
    bool GetLuckyDrawReward(int sector);

    Stored<int> LukyDrawPayedTimes{"ActivityLuckyDrawPayedTimes"};  // today
    int LuckyDrawFriendHelpCount = 0;                               // draws that friends have given

    int GetLuckyDrawTotalProgress() const { return m_luckyDrawGifts.empty() ? 0 : m_luckyDrawGifts.back().time; }
    bool CanGetLuckyDrawGift(int gift) const;
    bool IsLukyDrawGiftGet(int gift) const { return m_luckyDrawGiftState[static_cast<size_t>(gift)] == 1; }
    // Gives it while it flies; false where it can't be taken.
    bool GetLuckyDrawGift(int gift, const std::vector<engine::Object>& starts, engine::Call landed);

private:
    const TimeActivities& m_activities;
    const LuckyDraw& m_draw;
    std::vector<ActivityLuckyDrawGift> m_luckyDrawGifts;
    Stored<int> LuckyDrawFreeChance{"ActivityLuckyDrawChance"};
    Stored<int> LuckyDrawTimes{"ActivityLuckyDrawTimes"};
    Stored<std::string> m_date{"ActivityLuckyDrawDate"};
    StoredList m_luckyDrawGiftState{"ActivityLuckyDrawGiftState",
                                    [this] { return static_cast<int>(m_luckyDrawGifts.size()); }};
};
