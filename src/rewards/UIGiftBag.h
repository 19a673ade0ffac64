// The pack of hearts of the store's table, as a window of its own.
#pragma once

#include "ui/UIWindow.h"

class UIGiftBag : public UIWindow {
public:
    // As a store writes it.
    static std::string PriceText(float price);

    void OnCreate() override;
    void OnShow() override;
};
