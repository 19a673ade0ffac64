// Covers the screen for a second before something happens.
#pragma once

#include "ui/UIWindow.h"

class UIAdsBreak : public UIWindow {
public:
    static void ShowAdsBreak(engine::Call callback);
};
