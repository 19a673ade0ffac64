#include "events/SpinDraw.h"

#include <cmath>

#include "core/GameAudio.h"
#include "core/Stored.h"
#include "economy/GameUserItemManager.h"
#include "engine/base/Time.h"
#include "engine/scene/Localization.h"
#include "engine/scene/Tween.h"
#include "leveldata/CapsConfig.h"
#include "leveldata/CustomConfig.h"
#include "rewards/DailyTasksManager.h"
#include "ui/RewardPicture.h"
#include "ui/UIToolkits.h"

namespace {

using Reward = GameRewards::RewardValue;

constexpr float SectorAngle = 30, Rounds = 720;

// Of both wheels: the more often the player has turned one, the sooner it stops.
Stored<int> s_drawTotalCount{"LukyDrawWithTotalCount"};

// Less than 0, in degrees per square second.
float SlowingDown() {
    constexpr int PatientTurns = 5, Step = 30, Fastest = 300;
    const int faster = s_drawTotalCount <= PatientTurns ? Step * s_drawTotalCount : Fastest;
    return CustomConfig::LuckyDrawAccelerate - static_cast<float>(faster);
}

std::string NameKeyOf(const Reward& reward) {
    if (reward.Type == GameRewardType::Gold) return "GoldStore";
    if (reward.Type == GameRewardType::PetPoint) return "PetPoint";
    if (reward.ItemId == PurchasedItem::Item_InfiniteHeart) return "unlimitedheart";
    if (RewardPicture::IsTime(reward)) return "unlimitedrainbow";
    return "ItemName" + std::to_string(static_cast<int>(reward.ItemId));
}

bool HasPicture(const Reward& reward) {
    return reward.Type == GameRewardType::Gold || reward.Type == GameRewardType::PetPoint ||
           reward.Type == GameRewardType::Item;
}

// As on a clock: "0:30" or "3:00".
std::string ClockOf(engine::TimeSpan time) {
    const int minutes = time.Minutes();
    return std::to_string(static_cast<int>(time.TotalHours())) + (minutes < 10 ? ":0" : ":") + std::to_string(minutes);
}
std::string TimeOf(engine::TimeSpan time) {
    const bool isHours = time.Minutes() == 0;
    return std::to_string(static_cast<int>(isHours ? time.TotalHours() : time.TotalMinutes())) +
           engine::Localization::Get(isHours ? "Hour" : "Minute");
}

}  // namespace

SpinDraw::SpinDraw(engine::Object window, LuckyDraw::Wheel rows, std::string_view board, engine::Call onGetItemCallback)
    : rewards(std::move(rows)),
      spinTrans(window.Find(board)),
      m_wheel(spinTrans.Find("Wheel")),
      rewardTrans(spinTrans.Find("RewardTrans")),
      m_bgAnim(spinTrans.Get<engine::ClipPlayer>("BG")) {
    if (onGetItemCallback)
        UIToolkits::AddChildComponentMouseClick(spinTrans, "GetBtn",
                                                [panel = rewardTrans, onGetItem = std::move(onGetItemCallback)] {
                                                    panel.SetActive(false);
                                                    onGetItem();
                                                });
    const engine::Object fan = m_wheel.Child("Fan");
    for (size_t i = 0; i < rewards.size(); ++i) {
        constexpr float First = 180;
        const engine::Object sector = i == 0 ? fan : fan.CloneInPlace();
        sector.SetLocalAngleZ(SectorAngle * static_cast<float>(i) + First);
        sector.Get<engine::Sprite>("BG")->SetSprite(rewards[i].isGoldBoard ? "ActivityFan3"
                                                    : i % 2 == 0           ? "ActivityFan1"
                                                                           : "ActivityFan2");
        RefreshItem(sector.Child("Item"), rewards[i]);
        m_itemNums.push_back(sector.Get<engine::Label>("Item/Count"));
    }
}

void SpinDraw::RefreshItem(engine::Object item, const ActivityLuckyDrawReward& row) const {
    const bool isEmpty = row.rewards.Items.empty();
    const Reward reward = isEmpty ? Reward{} : row.rewards.Items[0];
    item.SetActive(true);
    item.Find("Count").SetActive(!isEmpty && reward.Type != GameRewardType::Gift);
    item.Find("LimitTimeImg").SetActive(reward.TimeLimit > engine::TimeSpan() && !RewardPicture::IsTime(reward));
    item.Get<engine::Label>("Count")->SetText(reward.TimeLimit == engine::TimeSpan()
                                                  ? "x" + std::to_string(reward.Value * drawMultipleTime)
                                                  : ClockOf(reward.TimeLimit));
    if (!HasPicture(reward)) return;
    item.Get<engine::Sprite>("Icon")->SetSprite(RewardPicture::Of(reward));
    if (const auto name = item.Get<engine::Label>("ItemName"))
        name->SetText(engine::Localization::Get(NameKeyOf(reward)));
}

void SpinDraw::RefreshDrawCoin() {
    for (size_t i = 0; i < rewards.size(); ++i) {
        if (rewards[i].rewards.Items.empty()) continue;
        const Reward& reward = rewards[i].rewards.Items[0];
        m_itemNums[i]->SetText(reward.TimeLimit == engine::TimeSpan()
                                   ? "x" + std::to_string(reward.Value * drawMultipleTime)
                                   : TimeOf(reward.TimeLimit));
    }
}

int SpinDraw::GetDarwCoin() const {
    return drawMultipleTime * CustomConfig::DrawCoin;
}

int SpinDraw::GetRewardWorth() const {
    const Reward& prize = Won().rewards.Items.at(0);
    if (prize.Type != GameRewardType::Item) return 0;
    // Free time has no price. It sells for half of its worth, as most prizes do.
    const bool isTime = prize.TimeLimit > engine::TimeSpan();
    return drawMultipleTime * (isTime ? 2 * Won().sellPrice : prize.Value * CapsConfig::GetItemPrice(prize.ItemId));
}

void SpinDraw::StartDraw(int sector) {
    DailyTasksManager::CheckTask(DailyTask::SpinWheel2Times);
    spinTrans.SetActive(true);
    const float v = CustomConfig::LukyDrawStartSpeed;
    a = SlowingDown();
    m_curTime = m_curRotate = 0;
    isRotating = true;
    m_rewardIndex = sector;
    m_endRotate = Rounds + SectorAngle * static_cast<float>(sector);
    const float b = std::abs(v / a);
    m_accelerateRotate = m_endRotate - (v * b + a * b * b / 2);
    m_beginAccelerateTime = m_accelerateRotate / v;
    m_endTime = b + m_beginAccelerateTime;
    PlayLights("lucklightrotate");
    s_drawTotalCount += drawMultipleTime;
}

float SpinDraw::AngleAfter(float seconds) const {
    const float v = CustomConfig::LukyDrawStartSpeed;
    const float next = m_curTime + seconds;
    if (next <= m_beginAccelerateTime) return m_curRotate + v * seconds;
    if (m_curTime <= m_beginAccelerateTime) return m_accelerateRotate;
    const float t = next - m_beginAccelerateTime;
    return m_accelerateRotate + v * t + a * t * t / 2;
}

void SpinDraw::Update() {
    if (!isRotating) return;
    if (m_curTime > m_endTime) {
        isRotating = false;
        GameAudio::PlaySound("WheelPrize");
        return ShowReward(m_rewardIndex);
    }
    const auto seconds = static_cast<float>(engine::Time::FrameTime());
    const float before = std::exchange(m_curRotate, AngleAfter(seconds));
    m_curTime += seconds;
    m_wheel.SetLocalAngleZ(-m_curRotate);
    if (std::floor(before / SectorAngle) != std::floor(m_curRotate / SectorAngle)) GameAudio::PlaySound("WheelTick");
}

void SpinDraw::ShowReward(int sector) {
    m_rewardIndex = sector;
    m_wheel.SetLocalAngleZ(-SectorAngle * static_cast<float>(sector));
    rewardTrans.SetActive(true);
    rewardTrans.Get<engine::TweenScale>()->Restart();
    if (const engine::Object sell = rewardTrans.Find("SellBtn")) {
        constexpr float Aside = 132;
        const bool isSold = Won().sellPrice > 0;
        sell.SetActive(isSold);
        sell.Get<engine::Label>("Price")->SetText(drawMultipleTime * Won().sellPrice);
        rewardTrans.Find("GetBtn").SetLocalX(isSold ? Aside : 0);
    }
    RefreshItem(rewardTrans.Find("Item"), Won());
    PlayLights("lucklightcelebrate");
}

void SpinDraw::PlayLights(std::string_view clip) const {
    if (m_bgAnim) m_bgAnim->Play(clip);
}

void SpinDraw::Stop() const {
    if (!m_bgAnim) return;
    m_bgAnim->Sample("lucklightrotate", 0);
    m_bgAnim->Stop();
}
