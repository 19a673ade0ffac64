// Hands out what a subscriber gets: at once after the purchase, in a box, and then once a day. It closes when the
// rewards have flown to the heads-up display.
#pragma once

#include "ui/UIWindow.h"

class UISubscribeReward : public UIWindow {
public:
    void OnCreate() override;
    void OnOpen() override;
    void OnShow() override;

private:
    void ShowBox();
    void OnOpenBox();
    void OnTake();
    // An icon of the row flies to an object of the display.
    void FlyItem(const char* sprite, const char* from, const char* to, engine::Call landed = {}) const;

    bool isClickReward = false, isClickOpen = false;  // each acts once an opening
};
