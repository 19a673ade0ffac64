// The window of a gate that the player has enough stars for.
#pragma once

#include "ui/UIWindow.h"

class UIBlockComplete : public UIWindow {
public:
    void OnCreate() override;
    void OnShow() override;
};
