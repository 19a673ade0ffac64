#include "economy/UINewItem.h"

#include <algorithm>

#include "core/Timer.h"
#include "engine/scene/Label.h"
#include "engine/scene/Sprite.h"
#include "ui/RewardPicture.h"
#include "ui/UIToolkits.h"
#include "ui/UIWindowManager.h"

namespace {

constexpr int SlotCount = 12;

UINewItem& Window() {
    return *UIWindowManager::Singleton->GetUIWindow<UINewItem>();
}

}  // namespace

void UINewItem::Append(const GameRewards& rewards) {
    for (const Reward& reward : rewards.Items) {
        if (reward.Type == GameRewardType::Gold) AppendGold(reward.Value);
        if (reward.Type == GameRewardType::PetPoint) AppendPetPoint(reward.Value);
        if (reward.Type == GameRewardType::Item) AppendItem(reward.ItemId, reward.Value, reward.TimeLimit);
    }
}

void UINewItem::AppendGold(int amount) {
    if (amount > 0) Window().AppendOne({GameRewardType::Gold, amount});
}
void UINewItem::AppendPetPoint(int amount) {
    if (amount > 0) Window().AppendOne({GameRewardType::PetPoint, amount});
}
void UINewItem::AppendItem(PurchasedItem item, int count, engine::TimeSpan timeLimit) {
    Window().AppendOne({GameRewardType::Item, count, item, timeLimit});
}

void UINewItem::AppendOne(const Reward& reward) {
    m_hasNew = true;
    if (std::exchange(m_isTaken, false)) m_rewards.clear();
    m_heldBack.push_back(HudManager::Current().HoldBack({{reward}}));
    const auto known = std::ranges::find_if(
        m_rewards, [&](const Reward& other) { return other.Type == reward.Type && other.ItemId == reward.ItemId; });
    if (known == m_rewards.end()) return m_rewards.push_back(reward);
    known->Value += reward.Value;
    known->TimeLimit = reward.TimeLimit;
}

void UINewItem::ShowItems(engine::Call callback, bool popSub) {
    UINewItem& window = Window();
    if (!std::exchange(window.m_hasNew, false)) {
        // The present pop-up would have left its place.
        if (!popSub && !window.IsPopUp()) ClosePopUp();
        return callback();
    }
    // What is still flying leaves its place to the next.
    std::exchange(window.m_callback, std::move(callback))();
    window.m_okBtn->SetEnabled(true);
    window.Arrange();
    window.PopUp(popSub);
}

void UINewItem::OnCreate() {
    UIWindow::OnCreate();
    m_okBtn = AddButtonClick("OKBtn", [this] { OnBack(); });
    m_items = {mUIObject.Find("Item1")};
    while (m_items.size() < SlotCount) {
        m_items.push_back(UIToolkits::Instantiate(m_items[0]));
        m_items.back().SetName("Item" + std::to_string(m_items.size()));
    }
}

void UINewItem::OnShow() {
    UIWindow::OnShow();
    m_okBtn->SetEnabled(true);
}

// Rows of equal length, or one more in the upper ones. Few rewards are shown larger.
void UINewItem::Arrange() {
    constexpr float Pitch = 100, Width = 500, Height = 290, Largest = 2;
    const int count = std::min(static_cast<int>(m_rewards.size()), SlotCount);
    const int rows = count < 3 ? 1 : count < 9 ? 2 : 3;
    const int longest = std::max(1, (count + rows - 1) / rows);
    for (const engine::Object& slot : m_items) slot.SetActive(false);
    for (int row = 0, first = 0; row < rows; ++row) {
        const int length = (count - first + rows - row - 1) / (rows - row);
        for (int i = 0; i < length; ++i) {
            const engine::Object slot = m_items[first + i];
            slot.SetActive(true);
            slot.SetLocalPosition({Pitch * (static_cast<float>(i) - static_cast<float>(length - 1) / 2),
                                   Pitch * (static_cast<float>(rows - 1) / 2 - static_cast<float>(row))});
            Fill(slot, m_rewards[first + i]);
        }
        first += length;
    }
    const float scale =
        std::min({Largest, Width / (Pitch * static_cast<float>(longest)), Height / (Pitch * static_cast<float>(rows))});
    mUIObject.Find("Items").SetLocalScale({scale, scale, 1});
}

void UINewItem::Fill(engine::Object slot, const Reward& reward) {
    slot.Get<engine::Sprite>("Icon")->SetSprite(RewardPicture::Of(reward));
    slot.Get<engine::Label>("ItemNum")->SetText("x" + std::to_string(reward.Value));
    const auto time = slot.Get<engine::Label>("BuffTime");
    time->Owner().SetActive(RewardPicture::IsTime(reward));
    time->SetText(RewardPicture::TimeOf(reward));
}

void UINewItem::OnBack() {
    constexpr double Pause = 0.3;
    m_okBtn->SetEnabled(false);
    m_isTaken = true;
    // Unless it shows something new by then.
    const auto close = Tied([this] {
        if (m_isTaken) Close();
    });
    HudManager::Current().FlyOwned({m_rewards}, m_items, engine::Free([close] { Timer::AddDelayFunc(Pause, close); }),
                                   {.Counted = 0.5, .Over = 0.7});
    m_heldBack.clear();
}

void UINewItem::OnHide() {
    UIWindow::OnHide();
    m_heldBack.clear();
    m_isTaken = true;
    std::exchange(m_callback, nullptr)();
}
