#include "levelui/PlainItemBar.h"

#include "core/GlobalVars.h"
#include "economy/GameUserItemManager.h"
#include "engine/scene/Button.h"
#include "engine/scene/Localization.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Sprite.h"
#include "engine/scene/Templates.h"
#include "play/GameLogic.h"

namespace {

constexpr PurchasedItem Items[] = {PurchasedItem::ItemInGame_Hammer, PurchasedItem::ItemInGame_Resort,
                                   PurchasedItem::ItemInGame_Rainbow, PurchasedItem::ItemInGame_Exchange};

int CountOf(PurchasedItem item) {
    return GameUserItemManager::Instance == nullptr ? 0 : GameUserItemManager::Instance->GetItemCount(item);
}

}  // namespace

PlainItemBar::PlainItemBar() {
    m_window = engine::Templates::Instantiate("UIPrefab/PlainItemBar", engine::Scene::FindAny("GameRoot/BottomAnchor"));
    if (!m_window) throw engine::Error("the booster bar's template is missing");
    m_text = m_window.Get<engine::Label>("Text");
    for (size_t i = 0; i < m_slots.size(); ++i) {
        const engine::Object button = m_window.Find("Item" + std::to_string(i + 1));
        m_slots[i] = {Items[i], button, button.Get<engine::Label>("Count")};
        button.Get<engine::Sprite>("Icon")->SetSprite(NameOf(Items[i]));
        button.Get<engine::Button>()->SetClick([this, item = Items[i]] { Choose(item); });
    }
    m_window.SetActive(false);
}

PlainItemBar::~PlainItemBar() {
    if (m_window) m_window.Destroy();
}

void PlainItemBar::Show() {
    RefreshCounts();
    m_window.SetActive(true);
}

void PlainItemBar::Hide() {
    Aim(PurchasedItem::None);
    m_window.SetActive(false);
}

void PlainItemBar::Reset() {
    Aim(PurchasedItem::None);
    RefreshCounts();
}

void PlainItemBar::RefreshCounts() {
    for (const Slot& slot : m_slots) slot.count->SetText(CountOf(slot.item));
}

void PlainItemBar::Choose(PurchasedItem item) {
    GameLogic& logic = *GameLogic::Singleton;
    const bool wasAimed = GlobalVars::UsingItem == item;
    Aim(PurchasedItem::None);
    if (wasAimed || CountOf(item) == 0 || logic.GetGameFlow() != TGameFlow::EGameState_Playing || !logic.IsMoveAble())
        return;
    if (item != PurchasedItem::ItemInGame_Resort) return Aim(item);
    Spend(item);
    RefreshCounts();
    logic.PlayAutoResortEffect();
}

void PlainItemBar::Aim(PurchasedItem item) {
    GlobalVars::UsingItem = item;
    if (m_exchangeFrom.IsAvailable()) GameLogic::Singleton->CancelExchangeBlock();
    m_exchangeFrom.MakeItUnAvailable();
    const bool aims = item != PurchasedItem::None;
    if (aims != m_text->Owner().IsActive()) m_aimed(aims);
    m_text->Owner().SetActive(aims);
    if (aims) m_text->SetText(engine::Localization::Get("Use_" + std::string(NameOf(item))));
    for (const Slot& slot : m_slots) slot.button.Find("Chosen").SetActive(slot.item == item);
}

void PlainItemBar::SelectTarget(Position cell) {
    GameLogic& logic = *GameLogic::Singleton;
    const PurchasedItem item = GlobalVars::UsingItem;
    switch (item) {
        case PurchasedItem::ItemInGame_Hammer:
            if (!logic.CanHammerEat(cell) || !logic.HammerEat(cell)) return;
            break;
        case PurchasedItem::ItemInGame_Rainbow:
            logic.ItemEatAColor(logic.m_blockArea.GetBlock(cell)->m_color);
            break;
        case PurchasedItem::ItemInGame_Exchange:
            if (!m_exchangeFrom.IsAvailable()) {
                m_exchangeFrom = cell;
                return logic.SelectFirstExchangeBlock(cell);
            }
            if (m_exchangeFrom == cell) return;
            m_exchangeFrom.MakeItUnAvailable();
            logic.SelectSecondExchangeBlock(cell, {});
            break;
        default:
            return;
    }
    Spend(item);
    Aim(PurchasedItem::None);
    RefreshCounts();
}

void PlainItemBar::Spend(PurchasedItem item) {
    if (GameUserItemManager::Instance != nullptr) GameUserItemManager::Instance->UseItem(item, 1);
}

engine::Object PlainItemBar::GetItemTransByItem(PurchasedItem item) const {
    for (const Slot& slot : m_slots)
        if (slot.item == item) return slot.button.Find("Icon");
    return {};
}
