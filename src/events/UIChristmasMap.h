// The map of the Christmas festival: ten levels up to the house on the hill, three presents by the road, the lives, and
// the bells that count the stars.
#pragma once

#include <functional>

#include "events/ChristmasActivity.h"
#include "events/UIFestivalMap.h"

class UIChristmasMap : public UIFestivalMap {
public:
    UIChristmasMap() : UIFestivalMap(PlacementID::christmas, "christmas:christmas_ads") {}

    void OnCreate() override;

private:
    static ChristmasActivity& Christmas();
    FestivalActivity& Activity() const override { return Christmas(); }
    void RefreshView() override;
    void PlayNews() override;
    engine::TimeSpan VideoPause() const override;
    void OnVideoWatched() override;
    void ShowEnergyTime() override;

    void ShowGift(int index) const;
    void ShowLevels() const;
    void ShowLives();
    void ShowStars(int count) const;
    engine::Vector3 PlaceOf(int level) const;

    // The level at which it belongs.
    static int HeadGoal();
    void WalkHead();
    void PlayStarsEffect();
    // Opens the present that is due. Without one, the next level or new lives are offered.
    void CheckReward();
    void ShowRewardEffect(engine::Object gift, std::function<void()> open);
    // Tells what a present is for; -1 is the next one for stars.
    void OnClickReward(int index);

    int m_headLevel = -1;  // where the player last saw his head, from 0
    int m_shownLives = 0;
    bool m_hasLostLife = false;  // since he was last here
};
