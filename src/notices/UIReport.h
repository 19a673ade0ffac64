// A report of the player's, which nothing opens yet. It isn't sent anywhere.
#pragma once

#include "ui/UIWindow.h"

class UIReport : public UIWindow {
public:
    void OnCreate() override;
    void OnHide() override;
};
