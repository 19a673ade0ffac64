#include "events/UIChristmasReward.h"

#include "core/Timer.h"
#include "engine/scene/Button.h"
#include "engine/scene/ParticleSystem.h"
#include "engine/scene/Sprite.h"
#include "events/EventRewards.h"
#include "events/FestivalManager.h"
#include "events/UIChristmasMap.h"
#include "ui/UIWindowManager.h"

void UIChristmasReward::ShowReward() {
    const ChristmasActivity& festival = *FestivalManager::Instance->christmasActivity;
    Show(festival.rewards.at(static_cast<size_t>(festival.GetRewardIndex())).rewardItems, false);
}

void UIChristmasReward::ShowBoxReward() {
    const ChristmasActivity& festival = *FestivalManager::Instance->christmasActivity;
    Show(festival.starsBox.at(static_cast<size_t>(festival.GetBoxIndex())).rewardItems, true);
}

void UIChristmasReward::Show(const GameRewards& due, bool isBox) {
    rewards = due;
    isBoxReward = isBox;
    PopUp(false);
}

void UIChristmasReward::OnCreate() {
    UIWindow::OnCreate();
    AddButtonClick("ButtonGetReward", [this] { OnClickGetReward(); });
}

void UIChristmasReward::OnShow() {
    UIWindow::OnShow();
    GetChildComponent<engine::Button>("ButtonGetReward")->SetEnabled(true);
    GetChildComponent<engine::Sprite>("SpriteRewardIcon")
        ->SetSprite(isBoxReward ? "ChristmasBell" : "ChristmasPresent");
    EventRewards::Show(mUIObject, rewards);
    const ChristmasActivity& festival = *FestivalManager::Instance->christmasActivity;
    const bool isLast = !isBoxReward && festival.GetRewardIndex() + 1 == static_cast<int>(festival.rewards.size());
    if (isLast) GetChildComponent<engine::ParticleSystem>("Confetti")->Play();
}

void UIChristmasReward::OnClickGetReward() {
    constexpr double Pause = 0.3;
    GetChildComponent<engine::Button>("ButtonGetReward")->SetEnabled(false);
    ChristmasActivity& festival = *FestivalManager::Instance->christmasActivity;
    if (isBoxReward)
        festival.SendBoxReward();
    else
        festival.SendReward();
    EventRewards::Fly(mUIObject, rewards, Tied([this] {
                          Timer::AddDelayFunc(Pause, Tied([this] {
                                                  Close();
                                                  UIWindowManager::Singleton->GetUIWindow<UIChristmasMap>()->Continue();
                                              }));
                      }));
}
