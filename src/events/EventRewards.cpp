/*
 * Fills a window's numbered slots from a reward list and sends the same list flying from them,
 * both steps finding a slot by its place, so the order must not change in between.
 */
#include "events/EventRewards.h"

#include "engine/scene/Label.h"
#include "engine/scene/Layout.h"
#include "engine/scene/Localization.h"
#include "engine/scene/Sprite.h"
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
    // A free time already shows its minutes in the label, so this mark is for other rewards with a
    // limit.
    slot.Find("SpriteLimit").SetActive(!isFreeTime && reward.TimeLimit > engine::TimeSpan());
}

}  // namespace

void EventRewards::Show(engine::Object window, const GameRewards& rewards) {
    // The first missing number ends the loop: slots after a gap stay untouched.
    for (size_t i = 0; const engine::Object slot = window.Find(SlotName(i)); ++i) {
        slot.SetActive(i < rewards.Items.size());
        if (i < rewards.Items.size()) Fill(slot, rewards.Items[i]);
    }
    window.Get<engine::Grid>("Table")->Reposition();
}

void EventRewards::Fly(engine::Object window, const GameRewards& rewards, engine::Call landed) {
    std::vector<engine::Object> starts;
    for (size_t i = 0; i < rewards.Items.size(); ++i) {
        const engine::Object slot = window.Find(SlotName(i));
        // A reward without a slot starts from the window itself, which keeps one start for each
        // reward.
        starts.push_back(slot ? slot : window);
    }
    HudManager::Current().FlyOwned(rewards, starts, std::move(landed));
}
