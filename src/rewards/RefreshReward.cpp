#include "rewards/RefreshReward.h"

#include "engine/scene/Label.h"
#include "engine/scene/Sprite.h"
#include "ui/RewardPicture.h"

void RefreshReward(engine::Object cell, const GameRewards::RewardValue& reward) {
    cell.Get<engine::Sprite>("RewardIcon")->SetSprite(RewardPicture::Of(reward));
    cell.Find("TimeLimit").SetActive(reward.Type == GameRewardType::Item && reward.TimeLimit > engine::TimeSpan());
    cell.Get<engine::Label>("CountLabel")
        ->SetText(RewardPicture::IsTime(reward) ? RewardPicture::TimeOf(reward) : "x" + std::to_string(reward.Value));
}
