// The pack of hearts of the store's table, as a window of its own.
#pragma once

#include "ui/UIWindow.h"

class UIGiftBag : public UIWindow {
public:
    void OnCreate() override;
    void OnShow() override;
};
