#include "economy/UIUnlockItem.h"

#include <algorithm>

#include "core/GameEnviroment.h"
#include "economy/EconomyEvents.h"
#include "economy/GameUserItemManager.h"
#include "engine/scene/Localization.h"
#include "engine/scene/Sprite.h"
#include "ui/HudManager.h"
#include "ui/UIToolkits.h"

namespace {

using engine::Localization::Get;

// Where the rewards stand, by their number.
constexpr std::array<float, 3> PlacesOf[] = {{0}, {-100, 100}, {-185, 0, 185}};

}  // namespace

void UIUnlockItem::SetRewards(const GameRewards& rewards, engine::Call given) {
    m_rewards = rewards.Items;
    m_given = std::move(given);
    m_take = {};
}
void UIUnlockItem::SetBox(const GameRewards& rewards, engine::Callback<bool()> take, engine::Call closed) {
    SetRewards(rewards, std::move(closed));
    m_take = std::move(take);
}

void UIUnlockItem::OnCreate() {
    UIWindow::OnCreate();
    m_titleLabel = GetChildComponent<engine::Label>("TitleLabel");
    m_msgLabel = GetChildComponent<engine::Label>("MessageLabel");
    m_okBtn = AddButtonClick("OKBtn", [this] { OnOk(); });
    m_items[0] = mUIObject.Find("Item");
    for (size_t i = 1; i < m_items.size(); ++i) m_items[i] = UIToolkits::Instantiate(m_items[0]);
}

void UIUnlockItem::OnShow() {
    UIWindow::OnShow();
    m_titleLabel->SetText(Get(IsBox() ? "UIRiddleGetItemTitle" : "UITitleunBoosterLock"));
    m_msgLabel->Owner().SetActive(!IsBox());
    if (!m_rewards.empty())
        m_msgLabel->SetText(Get("UnlockItem" + std::to_string(static_cast<int>(m_rewards[0].ItemId))));
    m_okBtn->SetEnabled(true);
    for (const engine::Object& slot : m_items) slot.SetActive(false);
    for (size_t i = 0; i < std::min(m_rewards.size(), m_items.size()); ++i) RefreshItem(i);
}

void UIUnlockItem::RefreshItem(size_t slot) {
    const GameRewards::RewardValue& reward = m_rewards[slot];
    const engine::Object item = m_items[slot];
    item.SetActive(true);
    item.SetLocalPosition({PlacesOf[std::min(m_rewards.size(), m_items.size()) - 1][slot], 0});
    const bool isChinese = GameEnviroment::Instance().CurLanguage == Language::Chinese;
    item.Get<engine::Label>("UnlockitemCount")->SetText((isChinese ? " x " : " X ") + std::to_string(reward.Value));
    const auto picture = item.Get<engine::Sprite>("UnlockitemImg");
    if (!IsBox() || reward.Type == GameRewardType::Item)
        picture->SetSprite(NameOf(reward.ItemId));
    else if (reward.Type == GameRewardType::PetPoint)
        picture->SetSprite("BoxPetPoint");
    else if (reward.Type == GameRewardType::Gold)
        picture->SetSprite("BoxGold");
}

void UIUnlockItem::OnOk() {
    m_okBtn->SetEnabled(false);
    if (IsBox()) return TakeBox();
    if (m_rewards.empty()) return Close();
    // The player may have closed it before, and have the next present before him.
    const auto close = WhileOpen([this] { Close(); });
    HudManager::Current().PlayFlyItem(m_rewards[0].ItemId, m_items[0], m_rewards[0].Value, engine::Free([close] {
                                          close();
                                          EconomyEvents::StageWanted(0);
                                      }));
}

// The player has them before anything flies.
void UIUnlockItem::TakeBox() {
    const auto close = WhileOpen([this] { Close(); });
    if (!m_take()) return close();
    HudManager::Current().FlyOwned({m_rewards}, {m_items.begin(), m_items.end()}, close, {.Over = 2});
}

void UIUnlockItem::OnCloseWindow() {
    UIWindow::OnCloseWindow();
    if (!m_rewards.empty() && !IsBox())
        GameUserItemManager::Instance->AddItem(m_rewards[0].ItemId, m_rewards[0].Value, "UnLock");
    m_rewards.clear();
    std::exchange(m_given, nullptr)();
}
