#include "modes/UIRiddleBottom.h"

#include "engine/scene/Layout.h"
#include "engine/scene/Sprite.h"
#include "modes/RiddleManager.h"

namespace {

constexpr int SlotCount = 8;

}  // namespace

std::string UIRiddleBottom::PictureOf(const GameRewards::RewardValue& reward) {
    if (reward.Type == GameRewardType::Gold) return "BoxGold";
    if (reward.Type == GameRewardType::PetPoint) return "BoxPetPoint";
    return std::string(NameOf(reward.ItemId));
}

void UIRiddleBottom::OnCreate() {
    UIWindow::OnCreate();
    for (int i = 1; i <= SlotCount; ++i) m_items.push_back(mUIObject.Find("Item" + std::to_string(i)));
    m_dark = mUIObject.Find("DarkScreen");
}

void UIRiddleBottom::OnShow() {
    UIWindow::OnShow();
    Refresh();
}

void UIRiddleBottom::Refresh() {
    using LevelState = RiddleManager::LevelState;
    const RiddleManager& riddles = *RiddleManager::Instance;
    const int riddle = RiddleManager::CurStageNum, taken = RiddleManager::GetCurrentRewardProgress(riddle);
    const LevelState state = riddles.GetLevelState(riddle);
    const bool isOpening = state == LevelState::OPENING || state == LevelState::CAN_GET;
    listToFly.clear();
    size_t slot = 0;
    for (int box = 1; box <= riddles.GetStageBoxCount(riddle); ++box)
        for (const GameRewards::RewardValue& reward : riddles.GetBoxRewards(riddle, box).Items) {
            const engine::Object item = m_items[slot++];
            const bool isDone = box <= taken, isTiming = isOpening && box == taken + 1;
            item.SetActive(true);
            item.Find("Done").SetActive(isDone);
            item.Find("Timeing").SetActive(isTiming);
            item.Get<engine::Sprite>("ItemIcon")->SetSprite(isDone || isTiming ? PictureOf(reward) : "BoxNoItem");
            if (!isDone && !isTiming) listToFly.push_back(item.Find("ItemIcon"));
        }
    for (; slot < m_items.size(); ++slot) m_items[slot].SetActive(false);
    GetChildComponent<engine::Grid>("Items")->Reposition();
}
