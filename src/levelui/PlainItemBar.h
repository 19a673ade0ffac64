// The bar below the board with the four boosters of a running level. A tap on one aims it; the next tap on the board
// uses it there. The shuffle needs no aim.
#pragma once

#include <array>
#include <functional>
#include <optional>

#include "engine/scene/Label.h"
#include "leveldata/Position.h"
#include "leveldata/PurchasedItem.h"

class PlainItemBar {
public:
    PlainItemBar();
    ~PlainItemBar();

    void Show();
    void Hide();
    void Reset();
    // Uses the aimed booster on the cell.
    void SelectTarget(Position cell);
    // Told when a booster is aimed, and when no longer.
    void SetAimed(std::function<void(bool)> aimed) { m_aimed = std::move(aimed); }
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
    static void Spend(PurchasedItem item);

    engine::Object m_window;
    engine::Ref<engine::Label> m_text;
    std::array<Slot, 4> m_slots;
    std::function<void(bool)> m_aimed = [](bool) {};
    Position m_exchangeFrom = Position::UnAvailablePos;
};
