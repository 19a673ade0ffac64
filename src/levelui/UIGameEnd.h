// The offer to play a lost level on: five more moves, or five more turns for the time bombs, for an item that the
// player has or for coins. Whoever declines may be asked once more; see UIGameEndConfirm.
#pragma once

#include "core/PurchasedItem.h"
#include "engine/scene/Label.h"
#include "engine/scene/Sprite.h"
#include "ui/UIWindow.h"

class UIGameEnd : public UIWindow {
public:
    static constexpr int Price = 90;  // in coins

    UIAnchor GetDefaultAnchor() const override { return UIAnchor::Bottom; }
    void OnCreate() override;
    void OnShow() override;
    // The offer is taken or declined by its buttons alone.
    bool OnBackKey() override { return true; }

    // Pays, with the item before coins, and plays on. Without enough coins the store opens.
    void OnPlayWithGold();
    // Bought moves fly from there.
    engine::Vector3 ItemPlace() const { return m_itemimg->Owner().Position(); }

private:
    static constexpr int MoreSteps = 5;

    void ShowOffer(const char* text, const char* picture, PurchasedItem item);
    // The player declines.
    void OnGameEndLogic();
    void GiveUp();
    bool AskOnceMore();
    void PlayOn();
    void CountUse(bool withItem) const;

    PurchasedItem m_needToBuyItem = PurchasedItem::None;
    engine::Ref<engine::Sprite> m_itemimg;
};
