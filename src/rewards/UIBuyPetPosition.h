// Sells the second and the third place for pets in the challenge, for coins or for pet points.
#pragma once

#include "core/PurchasedItem.h"
#include "engine/scene/Button.h"
#include "ui/NumberDrawer.h"
#include "ui/UIWindow.h"

class UIBuyPetPosition : public UIWindow {
public:
    // Offers the place of that number, 1 or 2.
    static void BuyPosition(int slot);

    void OnCreate() override;
    void OnShow() override;
    void OnRecordChanged() override { OnShow(); }

private:
    void OnBuyWithGold();
    void OnBuyWithPetPoint();
    void OpenPosition();

    PurchasedItem m_item = PurchasedItem::Item_PetPosition1;
    int m_price = 0, m_petPoint = 0;
    engine::Ref<NumberDrawer> m_needGoldNum, m_needPetPoint;
    engine::Ref<engine::Button> m_petPointBtn;
};
