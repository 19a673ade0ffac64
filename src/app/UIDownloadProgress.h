// The log-in has found more progress than the device had: how far the player is now. OK leads there.
#pragma once

#include "ui/UIWindow.h"

class UIDownloadProgress : public UIWindow {
public:
    // Lets the window wait for the map.
    static void Offer();

    void OnCreate() override;
    void OnShow() override;

private:
    void GoThere();
};
