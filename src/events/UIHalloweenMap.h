// The map of the Halloween festival: a page from the pumpkin field to the haunted house, and one that leads on from
// there. Each has five levels and a present at its end.
#pragma once

#include "core/Stored.h"
#include "events/HalloweenActivity.h"
#include "events/UIFestivalMap.h"

class UIHalloweenMap : public UIFestivalMap {
public:
    UIHalloweenMap() : UIFestivalMap(PlacementID::halloween, "Ads:Halloween") {}

    void OnCreate() override;
    // A present was taken: on to the next page, or the festival is finished.
    void ChangeMap();

private:
    static HalloweenActivity& Halloween();
    FestivalActivity& Activity() const override { return Halloween(); }
    void RefreshView() override;
    void PlayNews() override;
    engine::TimeSpan VideoPause() const override { return Halloween().energy.GetFreeCountDown(); }
    void ShowEnergyTime() override;

    void ShowPage(int page);
    void ShowLevels(int current) const;
    void ShowHouse();
    void ShowRewardEffect();
    void NewLevelEffect(int finishId);
    void RewardMoveToMap2();
    void OfferLevelSoon();
    void OnClickReward();

    engine::Object Gift() const;

    bool m_wasHouseShown = false;
    bool m_isGiftComing = false;  // the second page's present has yet to move in
    Stored<bool> m_hasGiftMoved{"Key_Reward_MoveTo_Map2"};
};
