// The map of the Christmas festival: ten levels up to the house on the hill, three presents by the road, the lives, and
// the bells that count the stars.
#pragma once

#include <functional>

#include "events/ChristmasActivity.h"
#include "events/UIFestivalMap.h"

class UIChristmasMap : public UIFestivalMap {
public:
    UIChristmasMap() : UIFestivalMap(PlacementID::christmas) {}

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
    void ShowLives() const;
    void ShowStars(int count) const;
    engine::Vector3 PlaceOf(int offset) const;

    void PlayStarsEffect();
    // Opens the present that is due. Without one, the next level or new lives are offered.
    void CheckReward();
    void ShowRewardEffect(engine::Object gift, std::function<void()> open);
    // Tells what a present is for; -1 is the next one for stars.
    void OnClickReward(int index);
};
