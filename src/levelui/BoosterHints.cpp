/*
 * Runs two bubbles over the booster bar. The tip board recommends a booster for the level's
 * targets and also lights up its button; the intro board tells of free boosters and of those about
 * to run out, and opens and closes with a scale animation. Both are placed by PointAt, and each
 * closes by itself after its reading time. The slots are only viewed, so their owner has to
 * outlive this object.
 */
#include "levelui/BoosterHints.h"

#include <algorithm>

#include "core/GlobalVars.h"
#include "core/Timer.h"
#include "economy/GameUserItemManager.h"
#include "engine/scene/Button.h"
#include "engine/scene/Localization.h"
#include "leveldata/StageData.h"
#include "profile/LocalUser.h"
#include "ui/UIWindow.h"

namespace {

using engine::Localization::Get;

std::string NameOfItem(PurchasedItem item) {
    return Get(GameUserItemManager::GetItemString(item));
}

// A nut, or a special piece: what matters is where it lies.
bool NeedsPlacing(TBlockColor target) {
    // Relies on the order of the enumerators: whatever stands between Bomb and ColorBomb_ColorBomb
    // counts as a special piece.
    return (target >= TBlockColor::Bomb && target <= TBlockColor::ColorBomb_ColorBomb) || target == TBlockColor::Nut1 ||
           target == TBlockColor::Nut2;
}
bool IsPlainColor(TBlockColor target) {
    return target >= TBlockColor::Purple && target <= TBlockColor::Cyan;
}

// The bubble keeps off the button at the left edge; its arrow does not.
void PointAt(engine::Object bubble, const BoosterSlot& slot) {
    constexpr float Leftmost = -76;
    bubble.SetActive(true);
    bubble.SetLocalX(std::max(slot.Place.x, Leftmost));
    // Measured from the bubble, so it must follow the bubble's move. A slot at -200 puts the
    // bubble at -76 and the arrow at -124; a slot at 50 puts the bubble at 50 and the arrow at 0.
    bubble.Find("Arrow").SetLocalX(slot.Place.x - bubble.LocalPosition().x);
}

}  // namespace

BoosterHints::BoosterHints(const UIWindow& bar, std::span<const BoosterSlot> slots)
    : m_slots(slots),
      m_introScale(bar.GetChildComponent<engine::TweenScale>("IntroBoard")),
      m_tipBoard(bar.mUIObject.Find("TipBoard")) {
    m_introScale->Owner().Get<engine::Button>()->SetClick(Tied([this] { HideIntro(); }));
}

void BoosterHints::Hide() const {
    m_tipBoard.SetActive(false);
}

void BoosterHints::ShowTip() {
    // Positions in the list of slots, which must hold at least four in this order.
    constexpr int Hammer = 0, Rainbow = 2, Exchange = 3;
    const auto& targets = GlobalVars::CurStageData->CollectColors;
    const auto suits = [&](int slot, auto isKind) {
        return std::ranges::any_of(targets, isKind) && GameUserItemManager::IsUnlocked(m_slots[slot].Item);
    };
    // The first match wins. A level with both nuts and plain colours gets the exchange, or the
    // rainbow while the exchange is locked. The hammer is the fallback for any target, and if it
    // is locked too, no tip appears.
    if (suits(Exchange, NeedsPlacing)) return ShowTip(Exchange);
    if (suits(Rainbow, IsPlainColor)) return ShowTip(Rainbow);
    if (GameUserItemManager::IsUnlocked(m_slots[Hammer].Item)) ShowTip(Hammer);
}

void BoosterHints::ShowTip(int id) {
    constexpr double ReadingTime = 3;
    // Set before the early return, so PointsAt names this slot even when no bubble opens because
    // some button is already lit.
    m_showingTip = id;
    if (std::ranges::any_of(m_slots, &BoosterSlot::IsHighlighted)) return;
    PointAt(m_tipBoard, m_slots[id]);
    m_tipBoard.Get<engine::Label>("ItemTip")->SetText(Get("UIGameBottomItemTip", {NameOfItem(m_slots[id].Item)}));
    m_slots[id].Highlight(true);
    // Closes the bubble only: the button stays lit, and PointsAt keeps its answer until Reset.
    Timer::AddDelayFunc(ReadingTime, Tied([this] { Hide(); }));
}

// Only the first slot with two or more free boosters is announced, as there is one intro board for
// all.
void BoosterHints::UpdateFreeItemHint() {
    constexpr int Several = 2;
    for (const BoosterSlot& slot : m_slots)
        if (GameUserItemManager::Instance->GetItemCountByItemType(
                slot.Item, GameUserItemManager::UserItemType::FreeBox) >= Several)
            return ShowIntro(slot, Get("UIGameBottomFreeItemTip"));
}

void BoosterHints::AlertTimeOutItem() {
    constexpr double Soon = 24;  // hours
    for (const BoosterSlot& slot : m_slots) {
        const auto* entry = GameUserItemManager::Instance->GetTimeItem(slot.Item);
        // 23.5 hours left qualifies, 24 does not.
        if (entry == nullptr || entry->LeftTime().TotalHours() >= Soon) continue;
        // Each booster has its own daily flag. The search ends at the first one that runs out
        // soon, even if its flag is used up, so later slots get no message in its place.
        if (LocalUser::CheckEveryDayFlag("ItemCheckFlag" + std::to_string(static_cast<int>(slot.Item))))
            ShowIntro(slot, Get("ItemHammerTimeOut", {NameOfItem(slot.Item)}));
        return;
    }
}

void BoosterHints::ShowIntro(const BoosterSlot& slot, const std::string& text) {
    constexpr double ReadingTime = 5;
    const engine::Object bubble = m_introScale->Owner();
    PointAt(bubble, slot);
    bubble.Get<engine::Label>("ItemIntro")->SetText(text);
    // HideIntro leaves a callback that switches the bubble off. Were it still set, the bubble
    // would vanish as soon as it had opened.
    m_introScale->ClearFinished();
    m_introScale->Restart();
    Timer::AddDelayFunc(ReadingTime, Tied([this] {
                            // Not forward means that a click has already closed the bubble, and it
                            // must not be closed again.
                            if (m_introScale->IsForward()) HideIntro();
                        }));
}

void BoosterHints::HideIntro() {
    // The bubble is switched off only when the animation has run back, so that its closing can be
    // seen.
    m_introScale->SetFinished([bubble = m_introScale->Owner()] { bubble.SetActive(false); });
    m_introScale->PlayReverse();
}
