// The offer to play a lost level on: five more moves, or five more ticks of the time bombs, for an item that the
// player has, for coins, for a video that turns a wheel, or, for whoever never paid, in a first small pack. Whoever
// declines may be asked once more; see SecondChance.
#pragma once

#include <optional>

#include "core/PurchasedItem.h"
#include "engine/scene/Sprite.h"
#include "levelui/SpinOffer.h"
#include "ui/UIWindow.h"

class UIGameEnd : public UIWindow {
public:
    static constexpr int Price = 90;  // in coins

    UIAnchor GetDefaultAnchor() const override { return UIAnchor::Bottom; }
    void OnCreate() override;
    void OnOpen() override;
    void OnShow() override;
    void OnHide() override;
    using UIWindow::OnShowEffectPlayOver;
    void OnShowEffectPlayOver() override;
    void OnUpdate() override;
    // The offer is taken or declined by its buttons alone.
    bool OnBackKey() override { return true; }

    // Pays, with the item before coins, and plays on. Without enough coins the store opens.
    void OnPlayWithGold();
    // Shows in the "PlayOn" of a window what that takes.
    void ShowCost(engine::Object window) const;
    // Turns the wheel for a video; comes back for it from below another window.
    void OnPlaySpinAds();
    // Shows the road of the challenge's run above the offer.
    void SetShowMap();
    SpinOffer& Spin() { return *m_spin; }

    // Bought moves fly from there.
    engine::Vector3 ItemPlace() const { return m_itemimg->Owner().Position(); }

private:
    static constexpr int MoreSteps = 5;

    void RefreshBoard();
    bool IsPackOffered() const;
    void ShowPack();
    void CountOffer() const;
    void OnPlayWithBuy1();
    // The player declines.
    void OnEndGameClicked();
    void Add5StepAndResumeGame();
    void CountUse(bool withItem) const;

    PurchasedItem m_needToBuyItem = PurchasedItem::None;
    bool m_buy1Mode = false;    // the small pack is offered in the place of moves for coins
    bool m_wasGivenUp = false;  // and the player has thought better of it, or may yet
    bool m_autoSpin = false;    // the wheel's video begins as soon as the window is open
    engine::Ref<engine::Sprite> m_itemimg;
    std::optional<SpinOffer> m_spin;
};
