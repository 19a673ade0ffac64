/*
 * Lets the player pick an item for use in a level, aim it at a cell and pay for it. A click on a
 * button goes to Choose, which either uses the item at once or aims it through
 * GlobalVars::UsingItem; a chosen cell then comes in through SelectTarget. Spend takes the item
 * from the player's stock and clears the aim. While an effect runs, m_isAtWork blocks further
 * clicks and cells, so whatever sets it must end in Spend, Hide or Reset.
 */
#include "levelui/PlainItemBar.h"

#include "anim/EffectManager.h"
#include "anim/ParticleEffect.h"
#include "core/GlobalVars.h"
#include "economy/GameUserItemManager.h"
#include "engine/scene/Button.h"
#include "engine/scene/Localization.h"
#include "engine/scene/Sprite.h"
#include "levelui/UIGameBackground.h"
#include "play/GameLogic.h"
#include "ui/UIWindowManager.h"

namespace {

// The order matches the buttons Item1 to Item4 of the window; the constructor pairs them by index.
constexpr PurchasedItem Items[] = {PurchasedItem::ItemInGame_Hammer, PurchasedItem::ItemInGame_Resort,
                                   PurchasedItem::ItemInGame_Rainbow, PurchasedItem::ItemInGame_Exchange};

constexpr float HammerFallTime = 0.5f;

int CountOf(PurchasedItem item) {
    return GameUserItemManager::Instance == nullptr ? 0 : GameUserItemManager::Instance->GetItemCount(item);
}

}  // namespace

PlainItemBar::PlainItemBar(const BoardStage& stage)
    : m_stage(stage), m_window(*UIWindowManager::Singleton->CreateWindow("PlainItemBar", UIAnchor::Bottom, true)) {
    m_text = m_window.GetChildComponent<engine::Label>("Text");
    for (size_t i = 0; i < m_slots.size(); ++i) {
        const engine::Object button = m_window.mUIObject.Find("Item" + std::to_string(i + 1));
        m_slots[i] = {Items[i], button, button.Get<engine::Label>("Count")};
        button.Get<engine::Sprite>("Icon")->SetSprite(NameOf(Items[i]));
        // The item is copied into the handler, but the bar is held by pointer and so has to
        // outlive its buttons' clicks.
        button.Get<engine::Button>()->SetClick([this, item = Items[i]] { Choose(item); });
    }
}

void PlainItemBar::Show() {
    RefreshCounts();
    m_window.ShowWindow();
}

void PlainItemBar::Hide(engine::Call whenHidden) {
    m_isAtWork = false;
    Aim(PurchasedItem::None);
    m_window.HideWindow(std::move(whenHidden));
}

void PlainItemBar::HideRapid() {
    // Drops the callback that an earlier Hide may have left, so that it isn't run by this quick
    // way out.
    m_window.SetHideWindowCallback({});
    m_window.HideWindow(false);
    Reset();
}

void PlainItemBar::Reset() {
    m_isAtWork = false;
    Aim(PurchasedItem::None);
    RefreshCounts();
}

void PlainItemBar::HideUseItemState() {
    // An item already at work keeps its aim; Spend clears it when the effect is over.
    if (!m_isAtWork) Aim(PurchasedItem::None);
}

void PlainItemBar::RefreshCounts() {
    for (const Slot& slot : m_slots) slot.count->SetText(CountOf(slot.item));
}

void PlainItemBar::Choose(PurchasedItem item) {
    if (m_isAtWork) return;
    GameLogic& logic = *GameLogic::Singleton;
    // Read before Aim clears UsingItem. A second click on the same button thus only puts the item
    // away, while a click on another one goes on to choose that.
    const bool wasAimed = GlobalVars::UsingItem == item;
    Aim(PurchasedItem::None);
    if (wasAimed || CountOf(item) == 0 || logic.GetGameFlow() != TGameFlow::EGameState_Playing || !logic.IsMoveAble())
        return;
    // ItemInGame_Resort works on the whole board and needs no cell, so it is paid for and started
    // right here.
    if (item != PurchasedItem::ItemInGame_Resort) return Aim(item);
    Spend(item);
    logic.PlayAutoResortEffect();
}

void PlainItemBar::Aim(PurchasedItem item) {
    // A first block that was picked for an exchange is let go whenever the aim changes. Exchange
    // empties m_exchangeFrom before the swap starts, so the Aim that follows in Spend doesn't
    // cancel a finished swap.
    if (m_exchangeFrom.IsAvailable()) GameLogic::Singleton->CancelExchangeBlock();
    m_exchangeFrom.MakeItUnAvailable();
    const bool aims = item != PurchasedItem::None;
    // The background is told only when aiming begins or ends: None to Hammer darkens it, None to
    // None leaves it alone.
    if (aims != (GlobalVars::UsingItem != PurchasedItem::None))
        UIWindowManager::Singleton->GetUIWindow<UIGameBackground>()->ShowDark(aims);
    GlobalVars::UsingItem = item;
    m_text->Owner().SetActive(aims);
    if (aims) ShowText("Use_" + std::string(NameOf(item)));
    for (const Slot& slot : m_slots) slot.button.Find("Chosen").SetActive(slot.item == item);
}

void PlainItemBar::ShowText(const std::string& key) const {
    m_text->SetText(engine::Localization::Get(key));
}

void PlainItemBar::SelectTarget(Position cell) {
    if (m_isAtWork) return;
    GameLogic& logic = *GameLogic::Singleton;
    logic.ClearHelpPoint();
    switch (GlobalVars::UsingItem) {
        case PurchasedItem::ItemInGame_Hammer:
            return Strike(cell);
        case PurchasedItem::ItemInGame_Rainbow:
            AddEffect("VornicboxEffect", {});
            // The cell serves just to name a color; the item then works on that color.
            logic.ItemEatAColor(logic.m_blockArea.GetBlock(cell)->m_color);
            return Spend(PurchasedItem::ItemInGame_Rainbow);
        case PurchasedItem::ItemInGame_Exchange:
            return Exchange(cell);
        default:
            return;
    }
}

void PlainItemBar::AddEffect(const char* name, const engine::Vector3& place) const {
    if (EffectManager::Instance == nullptr) return;
    EffectManager::Instance->GetEffect<ParticleEffect>(name)
        ->SetTarget(m_window.mUIObject, true)
        .SetPosition(place)
        .Play();
}

void PlainItemBar::Strike(Position cell) {
    GameLogic& logic = *GameLogic::Singleton;
    // A cell the hammer can't hit costs nothing, and the hammer stays aimed for another try.
    if (!logic.CanHammerEat(cell)) return;
    // Set until the hammer has fallen, half a second later; a second cell in that time would
    // strike and pay again.
    m_isAtWork = true;
    AddEffect("itemhammer", m_stage.WorldOf(cell));
    logic.AddDelayFunc(HammerFallTime, [this, cell] {
        GameLogic::Singleton->HammerEat(cell);
        Spend(PurchasedItem::ItemInGame_Hammer);
    });
}

void PlainItemBar::Exchange(Position cell) {
    GameLogic& logic = *GameLogic::Singleton;
    // Works in two calls: the first cell is remembered and the text asks for the second. The same
    // cell again calls the exchange off without cost, and a different one starts the swap, which
    // is paid for when the logic calls back.
    if (!m_exchangeFrom.IsAvailable()) {
        m_exchangeFrom = cell;
        ShowText("Use_ItemInGame_ExchangeStep2");
        return logic.SelectFirstExchangeBlock(cell);
    }
    if (m_exchangeFrom == cell) return Aim(PurchasedItem::None);
    m_exchangeFrom.MakeItUnAvailable();
    m_isAtWork = true;
    logic.SelectSecondExchangeBlock(cell, [this] { Spend(PurchasedItem::ItemInGame_Exchange); });
}

void PlainItemBar::Spend(PurchasedItem item) {
    if (GameUserItemManager::Instance != nullptr) GameUserItemManager::Instance->UseItem(item, 1);
    // Cleared after the item is used and before the counts are read, so the bar is ready again and
    // shows the new stock.
    m_isAtWork = false;
    Aim(PurchasedItem::None);
    RefreshCounts();
}

engine::Object PlainItemBar::GetItemTransByItem(PurchasedItem item) const {
    for (const Slot& slot : m_slots)
        if (slot.item == item) return slot.button.Find("Icon");
    // An item that has no button on this bar gives an empty object, which the caller has to check
    // for.
    return {};
}
