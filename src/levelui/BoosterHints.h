// The bubbles over the booster bar: which booster would help, that free ones are waiting, and that one runs out soon.
#pragma once

#include <span>
#include <string>

#include "engine/base/Life.h"
#include "levelui/BoosterSlot.h"

class UIWindow;

class BoosterHints : public engine::Living {
public:
    BoosterHints(const UIWindow& bar, std::span<const BoosterSlot> slots);

    // For a new level.
    void Reset() { m_showingTip = NoTip; }
    // None is open.
    void Hide() const;
    bool PointsAt(int slot) const { return slot == m_showingTip; }

    // Few moves are left: points at the booster that suits the level's targets.
    void ShowTip();
    // Several boosters of a kind were won, and none was used.
    void UpdateFreeItemHint();
    // Once a day: a booster that runs out within a day.
    void AlertTimeOutItem();

private:
    static constexpr int NoTip = -1;

    void ShowTip(int id);
    void ShowIntro(const BoosterSlot& slot, const std::string& text);
    void HideIntro();

    std::span<const BoosterSlot> m_slots;
    engine::Ref<engine::TweenScale> m_introScale;
    engine::Object m_tipBoard;
    int m_showingTip = NoTip;
};
