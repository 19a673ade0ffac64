// Sells one item for coins, singly or three at a better price: the one in GlobalVars::UsingItem. It opens over the
// present pop-up where an item is missing, or over the store:
//
//     GlobalVars::UsingItem = PurchasedItem::Item_AddOneHeart;
//     UIWindowManager::Singleton->GetUIWindow<UIGetItem>()->PopUp(true);
#pragma once

#include "ui/UIWindow.h"

class UIGetItem : public UIWindow {
public:
    // Over the store, apart from the pop-ups.
    void ShowItems() { ShowWindow(); }

    void OnCreate() override;
    void OnShow() override;
    void OnRecordChanged() override { RefreshItem(); }
    void OnCloseWindow() override;

private:
    void RefreshItem();
    void OnBuy(int count, int price);
    void OnTooFewCoins(const std::string& source);
    // As the way in which it was opened asks.
    void Leave();
};
