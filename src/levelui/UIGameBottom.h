// The bar below the board of a running level, with the four boosters, how many the player has of each, and of what
// kind. A tap on one aims it: the bar gives way to an instruction, and the next tap on the board uses the booster
// there. The shuffle needs no aim, it is confirmed instead.
#pragma once

#include <array>
#include <optional>

#include "core/PurchasedItem.h"
#include "engine/scene/Button.h"
#include "engine/scene/Label.h"
#include "engine/scene/Tween.h"
#include "leveldata/Position.h"
#include "levelui/BoosterHints.h"
#include "ui/UIWindow.h"

class UIGameBottom : public UIWindow {
public:
    // How the choice of a booster went.
    enum class UseItemResult { BlockMoving, NotEnoughMoney, Success, BuyItem };

    WindowCamera GetDefaultCamera() const override { return WindowCamera::GameCamera; }
    bool KeepsDepth() const override { return true; }
    UIAnchor GetDefaultAnchor() const override { return UIAnchor::BottomLeft; }

    void OnCreate() override;
    void OnShow() override;
    void OnHide() override;
    using UIWindow::OnShowEffectPlayOver;
    void OnShowEffectPlayOver() override;

    // For a new level.
    void Reset();
    void UpdateItemButtons();

    // The player wants to use a booster: it is aimed, or offered where he has none.
    void ChooseUseItem(PurchasedItem item);
    // Says what to do with the aimed booster, or with its second step.
    void ShowInstruction(const char* step = "");
    // Uses the aimed booster on the cell.
    void SelectTarget(Position pos);
    // Takes the aim away; false where there is none, or the booster is at work already.
    bool HideUseItemState();
    bool IsItemShown() const { return m_isItemShown; }
    // In this level a booster that was won on the board has been used.
    bool IsFreeItemUsed() const { return m_isFreeItemUsed; }

    // A booster that was won on the board flies from there to its button.
    void AddGetItemParticle(PurchasedItem item, const engine::Vector3& fromPos);
    // Where boosters fly to; none for one that the bar doesn't have.
    engine::Object GetItemTransByItem(PurchasedItem item) const;
    // Few moves are left: points at the booster that would help.
    void ShowTip() { m_hints->ShowTip(); }

private:
    UseItemResult CheckUseItemState(PurchasedItem item) const;
    void OfferItem(PurchasedItem item);
    void ChangeToUseItemState();
    void ShowInstructionBoard();
    void Strike(Position pos);
    void Exchange(Position pos);
    // The booster has done its work, or begins it. False where the player has none.
    bool UseItem();
    void OnUseItemConfirm();
    void AddEffect(std::string_view name, std::string_view sound, const engine::Vector3& place) const;

    std::array<BoosterSlot, 4> m_slots;
    std::optional<BoosterHints> m_hints;
    engine::Ref<engine::TweenPosition> m_textBoard, m_itemBoard;  // of the instruction, and behind the boosters
    engine::Ref<engine::Label> m_ItemText;
    engine::Object m_itemConfirmBtn;
    bool m_isItemShown = false;  // a booster is aimed
    bool m_isAtWork = false;     // it does its work and can't be put back
    bool m_isFreeItemUsed = false;
};
