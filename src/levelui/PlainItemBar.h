// The bar below the board with the four boosters of a running level. A tap on one aims it; the next tap on the board
// uses it there. The shuffle needs no aim.
#pragma once

#include <array>

#include "boardview/BoardStage.h"
#include "core/PurchasedItem.h"
#include "engine/base/Life.h"
#include "engine/scene/Label.h"

class UIWindow;

class PlainItemBar {
public:
    // The stage knows where the cells are.
    explicit PlainItemBar(const BoardStage& stage);

    void Show();
    // Takes the aim away. The action runs when the bar has gone.
    void Hide(engine::Call whenHidden = {});
    // Without its way out.
    void HideRapid();
    void Reset();
    // Takes the aim away, unless the booster is at work.
    void HideUseItemState();
    // Uses the aimed booster on the cell.
    void SelectTarget(Position cell);
    // Where a won booster flies to; none where the bar has no place for it.
    engine::Object GetItemTransByItem(PurchasedItem item) const;

private:
    struct Slot {
        PurchasedItem item;
        engine::Object button;
        engine::Ref<engine::Label> count;
    };

    void RefreshCounts();
    void Choose(PurchasedItem item);
    void Aim(PurchasedItem item);
    void ShowText(const std::string& key) const;
    // What a booster does to the whole screen, at a place in the world.
    void AddEffect(const char* name, const engine::Vector3& place) const;
    void Strike(Position cell);
    void Exchange(Position cell);
    // The booster was used.
    void Spend(PurchasedItem item);

    const BoardStage& m_stage;
    UIWindow& m_window;
    engine::Ref<engine::Label> m_text;
    std::array<Slot, 4> m_slots;
    Position m_exchangeFrom = Position::UnAvailablePos;
    bool m_isAtWork = false;  // the booster was aimed and does its work: it can't be put back
};
