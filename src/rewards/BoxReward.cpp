#include "rewards/BoxReward.h"

#include "engine/scene/Label.h"
#include "engine/scene/Sprite.h"
#include "ui/RewardPicture.h"

void BoxReward::Show(engine::Object cell, const GameRewards::RewardValue& reward) {
    const bool isHearts = reward.Type == GameRewardType::Item && reward.ItemId == PurchasedItem::Item_InfiniteHeart;
    cell.Get<engine::Sprite>("RewardIcon")->SetSprite(RewardPicture::Of(reward));
    cell.Get<engine::Label>("Num")->SetText("x" + std::to_string(reward.Value));
    cell.Find("LimitTimeImg").SetActive(!isHearts && reward.TimeLimit > engine::TimeSpan());
    const auto hours = cell.Get<engine::Label>("BuffTime");
    hours->Owner().SetActive(isHearts);
    hours->SetText(RewardPicture::TimeOf(reward));
}
