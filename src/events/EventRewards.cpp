#include "events/EventRewards.h"

#include "core/GameAudio.h"
#include "core/Timer.h"
#include "engine/scene/Label.h"
#include "engine/scene/Layout.h"
#include "engine/scene/Localization.h"
#include "engine/scene/Sprite.h"
#include "ui/FlightEnd.h"
#include "ui/HudManager.h"
#include "ui/RewardPicture.h"

namespace {

std::string SlotName(size_t index) {
    return "Item" + std::to_string(index + 1);
}

void Fill(engine::Object slot, const GameRewards::RewardValue& reward) {
    const bool isFreeTime = RewardPicture::IsTime(reward);
    slot.Get<engine::Sprite>("Icon")->SetSprite(RewardPicture::Of(reward));
    slot.Get<engine::Label>("Label")->SetText(
        isFreeTime ? "+" + std::to_string(static_cast<int>(reward.TimeLimit.TotalMinutes())) +
                         engine::Localization::Get("Minute")
                   : "x" + std::to_string(reward.Value));
    slot.Find("SpriteLimit").SetActive(!isFreeTime && reward.TimeLimit > engine::TimeSpan());
}

// The counter grows when the coins or pet points have flown there.
void FlyToCounter(HudFlyEffect counter, engine::Object from, int amount, engine::Call landed) {
    if (counter == HudFlyEffect::Gold) GameAudio::PlaySound("Purchase");
    HudManager::Current().HoldBack(counter, amount);
    const float duration = HudManager::Current().PlayFlyEffect(counter, from, amount);
    Timer::AddDelayFunc(duration, engine::Free([counter, amount, landed = std::move(landed)] {
                            HudManager::Current().GiveBack(counter, amount);
                            landed();
                        }));
}

}  // namespace

void EventRewards::Show(engine::Object window, const GameRewards& rewards) {
    for (size_t i = 0; const engine::Object slot = window.Find(SlotName(i)); ++i) {
        slot.SetActive(i < rewards.Items.size());
        if (i < rewards.Items.size()) Fill(slot, rewards.Items[i]);
    }
    window.Get<engine::Grid>("Table")->Reposition();
}

void EventRewards::Fly(engine::Object window, const GameRewards& rewards, engine::Call landed) {
    const FlightEnd end(std::move(landed));
    GameRewards items;
    std::vector<engine::Object> starts;
    for (size_t i = 0; i < rewards.Items.size(); ++i) {
        const GameRewards::RewardValue& reward = rewards.Items[i];
        const engine::Object shown = window.Find(SlotName(i)), slot = shown ? shown : window;
        if (reward.Type == GameRewardType::Gold) FlyToCounter(HudFlyEffect::Gold, slot, reward.Value, end.Part());
        if (reward.Type == GameRewardType::PetPoint)
            FlyToCounter(HudFlyEffect::PetPoint, slot, reward.Value, end.Part());
        if (reward.Type != GameRewardType::Item) continue;
        if (reward.ItemId == PurchasedItem::Item_InfiniteHeart) {
            HudManager::Current().FlyItem(reward.ItemId, slot, 1, end.Part());
        } else {
            items.Items.push_back(reward);
            starts.push_back(slot);
        }
    }
    HudManager::Current().FlyOwned(items, starts, end.Part());
}
