/*
 * Shows the rewards of a festival map either as a plain list or as a present that is unpacked step
 * by step. OnShow decides which, and for the present it starts a chain in which the end of one
 * effect starts the next: the car rolls in, the board grows, the items fly out, the car leaves and
 * the take button appears. The reward itself is sent on the tap of that button, before its items
 * fly off and the map changes.
 */
#include "events/UIHalloweenReward.h"

#include "anim/AgileManager.h"
#include "core/Timer.h"
#include "engine/scene/Button.h"
#include "engine/scene/Label.h"
#include "engine/scene/Localization.h"
#include "engine/scene/Sprite.h"
#include "engine/scene/Tween.h"
#include "events/EventRewards.h"
#include "events/FestivalManager.h"
#include "events/UIHalloweenMap.h"
#include "ui/UIWindowManager.h"

namespace {

HalloweenActivity& Festival() {
    return *FestivalManager::Instance->halloweenActivity;
}

}  // namespace

engine::Object UIHalloweenReward::Slot(size_t index) const {
    return mUIObject.Find("Item" + std::to_string(index + 1));
}

void UIHalloweenReward::OnCreate() {
    UIWindow::OnCreate();
    AddButtonClick("ButtonGetReward", [this] { OnClickGetReward(); });
    AddButtonClick("ButtonRewardList", [this] { Close(); });
}

void UIHalloweenReward::OnShow() {
    UIWindow::OnShow();
    // The flag is read and cleared at once, so a request to look counts for a single showing. It
    // stands first in the condition and is therefore cleared even when there is no reward to send,
    // which also leads to the list.
    m_isList = std::exchange(FestivalManager::Instance->isSeeReward, false) || !Festival().IsSendRewards();
    const int index = m_isList ? Festival().GetCurrentMap() : Festival().GetRewardIndex();
    rewards = Festival().rewards.at(static_cast<size_t>(index)).rewardItems;
    EventRewards::Show(mUIObject, rewards);
    GetChildComponent<engine::Label>("Title")->SetText(
        engine::Localization::Get(m_isList ? "EventNextReward" : "Halloween_Reward_Title"));
    mUIObject.Find("RewardList").SetActive(m_isList);
    mUIObject.Find("RewardBoard").SetActive(m_isList);
    // Hidden in both modes; RollAway alone brings it up, so nothing can be taken before the items
    // lie in their places.
    mUIObject.Find("ButtonGetReward").SetActive(false);
    mUIObject.Find("SpriteCar").SetActive(false);
    if (m_isList)
        mUIObject.Get<engine::TweenScale>("RewardBoard")->Sample(1);
    else
        PlayRewardEffect();
}

void UIHalloweenReward::PlayRewardEffect() {
    constexpr double Pause = 0.2;
    // Kept in a field because the car that rolls in, the one that stands and the one that leaves
    // must look the same.
    carSpriteName = Festival().GetCurrentMap() == 0 ? "gift_1" : "gift_2";
    for (size_t i = 0; i < rewards.Items.size(); ++i) Slot(i).SetActive(false);
    Timer::AddDelayFunc(Pause, Tied([this] { RollCar("CarFrom", "CarTo", Tied([this] { ShowRewardBoard(); })); }));
}

// The moving car is an image of the animation, not the object SpriteCar, which is shown just while
// the car stands. An empty call for arrived is passed when nothing follows.
void UIHalloweenReward::RollCar(const char* from, const char* to, engine::Call arrived) const {
    AgileManager::Mode1("HalloweenRewardMove2")
        ->Image(AgileAtlas::UIActivity, carSpriteName)
        .FromTo(mUIObject.Find(from).Position(), mUIObject.Find(to).Position())
        .OnAllComplete(std::move(arrived))
        .Play();
}

void UIHalloweenReward::ShowRewardBoard() {
    constexpr double Pause = 0.5;
    mUIObject.Find("SpriteCar").SetActive(true);
    GetChildComponent<engine::Sprite>("SpriteCar")->SetSprite(carSpriteName);
    mUIObject.Find("RewardBoard").SetActive(true);
    mUIObject.Get<engine::TweenScale>("RewardBoard")->Restart();
    Timer::AddDelayFunc(Pause, Tied([this] { TossRewards(); }));
}

void UIHalloweenReward::TossRewards() {
    constexpr float Interval = 0.2f;
    const engine::Vector3 car = mUIObject.Find("SpriteCar").Position();
    const size_t count = rewards.Items.size();
    // Without items no flight would land, and the take button would never come up.
    if (count == 0) return RollAway();
    // Three items leave at 0, 0.2 and 0.4 seconds. Each slot appears when its own image lands, and
    // the landing with i == 2 sends the car away.
    for (size_t i = 0; i < count; ++i)
        AgileManager::Mode1("HalloweenRewardFly")
            ->Image(AgileAtlas::UISingle, Slot(i).Get<engine::Sprite>("Icon")->SpriteName())
            .FromTo(car, Slot(i).Position())
            .Dely(static_cast<float>(i) * Interval)
            .OnAllComplete(Tied([this, i, count] {
                Slot(i).SetActive(true);
                if (i == count - 1) RollAway();
            }))
            .Play();
}

void UIHalloweenReward::RollAway() {
    mUIObject.Find("SpriteCar").SetActive(false);
    RollCar("CarTo", "CarHide", {});
    const engine::Object take = mUIObject.Find("ButtonGetReward");
    take.SetActive(true);
    // An earlier tap has left the button disabled, so it is enabled anew for this present.
    take.Get<engine::Button>()->SetEnabled(true);
    take.Get<engine::TweenScale>()->Restart();
}

void UIHalloweenReward::OnClickGetReward() {
    constexpr double Pause = 0.3;
    // Disabled before anything is sent, so that a second tap during the flight doesn't send the
    // reward again.
    GetChildComponent<engine::Button>("ButtonGetReward")->SetEnabled(false);
    Festival().SendReward();
    EventRewards::Fly(mUIObject, rewards, Tied([this] {
                          Timer::AddDelayFunc(
                              Pause, Tied([this] {
                                  Close();
                                  UIWindowManager::Singleton->GetUIWindow<UIHalloweenMap>()->ChangeMap();
                              }));
                      }));
}
