#include "economy/UISubscribeReward.h"

#include "anim/AgileManager.h"
#include "core/Timer.h"
#include "economy/SubscribeManager.h"
#include "ui/HudManager.h"

void UISubscribeReward::OnCreate() {
    UIWindow::OnCreate();
    AddButtonClick("OpenBtn", [this] { OnOpenBox(); });
    AddButtonClick("GetRewardBtn", [this] { OnTake(); });
}

void UISubscribeReward::OnOpen() {
    UIWindow::OnOpen();
    isClickReward = isClickOpen = false;
}

void UISubscribeReward::OnShow() {
    constexpr double BuffsWait = 0.5;
    UIWindow::OnShow();
    Timer::AddDelayFunc(BuffsWait, [] { HudManager::Current().ShowBuffBoard(); });
    const bool isBox = SubscribeManager::Instance->IsFirstReward() && !isClickOpen;
    mUIObject.Find("BoxBoard").SetActive(isBox);
    mUIObject.Find("RewardBoard").SetActive(!isBox);
    if (isBox) ShowBox();
}

// The box can be opened when it stands.
void UISubscribeReward::ShowBox() {
    constexpr float Pause = 0.5f;
    const engine::Object button = mUIObject.Find("OpenBtn");
    button.SetActive(false);
    AgileManager::Mode2("SubscribeGiftClose", mUIObject.Find("RewardIcon"))
        ->Dely(Pause)
        .OnAllComplete([button] { button.SetActive(true); })
        .Play();
}

void UISubscribeReward::OnOpenBox() {
    if (std::exchange(isClickOpen, true)) return;
    AgileManager::Mode2("SubscribeGiftOpen", mUIObject.Find("RewardIcon"))
        ->OnAllComplete([window = mUIObject] {
            window.Find("BoxBoard").SetActive(false);
            window.Find("RewardBoard").SetActive(true);
        })
        .Play();
}

// The window goes when the first icon has landed.
void UISubscribeReward::OnTake() {
    if (std::exchange(isClickReward, true)) return;
    SubscribeManager::Instance->GetSubscribeReward();
    FlyItem("ItemPreGame_Star_1", "ItemIcon2", "BuffScore", Tied([this] { Close(); }));
    FlyItem("Item_InfiniteHeart_3", "ItemIcon3", "HeartBtn");
    FlyItem("ItemPreGame_AddEatColor_1", "ItemIcon4", "BuffColor");
}

void UISubscribeReward::FlyItem(const char* sprite, const char* from, const char* to, engine::Call landed) const {
    const engine::Object target = HudManager::Current().GetHudTransform(to);
    if (!target) return landed();
    AgileManager::Mode1("ItemRewardFlyRight")
        ->Image(AgileAtlas::UISingle, sprite)
        .FromTo(mUIObject.Find(from).Position(), target.Position())
        .OnAllComplete(std::move(landed))
        .Play();
}
