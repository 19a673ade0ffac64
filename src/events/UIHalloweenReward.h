// The present of the Halloween festival: a parcel rolls in, its contents hop into their places, and the player takes
// them. Whoever taps the present on the map before sees what it holds.
#pragma once

#include "leveldata/GameRewards.h"
#include "ui/UIWindow.h"

class UIHalloweenReward : public UIWindow {
public:
    void OnCreate() override;
    void OnShow() override;
    // A present that has been won isn't left behind.
    bool OnBackKey() override { return !m_isList; }

private:
    void PlayRewardEffect();
    void ShowRewardBoard();
    void TossRewards();
    void RollAway();
    void OnClickGetReward();

    void RollCar(const char* from, const char* to, engine::Call arrived) const;
    engine::Object Slot(size_t index) const;

    GameRewards rewards;
    std::string carSpriteName;
    bool m_isList = false;
};
