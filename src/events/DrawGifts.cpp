#include "events/DrawGifts.h"

#include "core/GlobalVars.h"
#include "economy/RewardGranter.h"
#include "events/TimeActivities.h"
#include "leveldata/ConfigTable.h"
#include "ui/HudManager.h"

namespace {

constexpr const char* Source = "Activity";

}  // namespace

DrawGifts::DrawGifts(const TimeActivities& activities, const LuckyDraw& draw) : m_activities(activities), m_draw(draw) {
    ConfigTable("ActivityLuckyDrawGift").Each([this](const TableRow& row) {
        m_luckyDrawGifts.push_back({row.Int(0), row.Rewards(1)});
    });
    CheckLuckyDrawActivityDate();
}

void DrawGifts::CheckLuckyDrawActivityDate() {
    if (!m_activities.IsTimeActivityAvailable(ActivityType::LUCKY_DRAW)) return;
    const std::string today = GlobalVars::ServerTime().Format("yyyy-MM-dd");
    if (m_date == today) return;
    m_date = today;
    ++LuckyDrawFreeChance;
    LukyDrawPayedTimes = 0;
}

int DrawGifts::FreeChances() const {
    return m_activities.IsTimeActivityAvailable(ActivityType::LUCKY_DRAW) ? LuckyDrawFreeChance : 0;
}

bool DrawGifts::Draw() {
    if (FreeChances() < 1) return false;
    --LuckyDrawFreeChance;
    ++LuckyDrawTimes;
    return true;
}

bool DrawGifts::GetLuckyDrawReward(int sector) {
    const LuckyDraw::Wheel& wheel = m_draw.GetLuckyDrawRewardData();
    if (sector < 0 || sector >= static_cast<int>(wheel.size())) return false;
    const ActivityLuckyDrawReward& row = wheel[static_cast<size_t>(sector)];
    if (row.isDrawAgain)
        ++LuckyDrawFreeChance;
    else
        RewardGranter::Grant(row.rewards, Source);
    return true;
}

bool DrawGifts::CanGetLuckyDrawGift(int gift) const {
    return gift >= 0 && gift < static_cast<int>(m_luckyDrawGifts.size()) && !IsLukyDrawGiftGet(gift) &&
           LuckyDrawTimes >= m_luckyDrawGifts[static_cast<size_t>(gift)].time;
}

bool DrawGifts::GetLuckyDrawGift(int gift, const std::vector<engine::Object>& starts, engine::Call landed) {
    constexpr float CoinTime = 0.6f;
    if (!CanGetLuckyDrawGift(gift)) return false;
    const auto place = static_cast<size_t>(gift);
    m_luckyDrawGiftState.Set(place, 1);
    HudManager::Current().PlayFlyRewards(m_luckyDrawGifts[place].rewards, Source, starts, std::move(landed), CoinTime);
    return true;
}
