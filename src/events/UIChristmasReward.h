// The present of a level of the Christmas festival, or of its stars: the player takes it, and the map goes on.
#pragma once

#include "leveldata/GameRewards.h"
#include "ui/UIWindow.h"

class UIChristmasReward : public UIWindow {
public:
    // Pop the window up with the one that is due.
    void ShowReward();
    void ShowBoxReward();

    void OnCreate() override;
    void OnShow() override;
    // The window isn't left without the present.
    bool OnBackKey() override { return true; }

private:
    void Show(const GameRewards& due, bool isBox);
    void OnClickGetReward();

    GameRewards rewards;
    bool isBoxReward = false;
};
