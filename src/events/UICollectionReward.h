// A tier of the collection is reached. A video brings its things once more.
#pragma once

#include "events/UIEventReward.h"

class UICollectionReward : public UIEventReward {
public:
    UICollectionReward() : UIEventReward(PlacementID::rainbow, false) {}

protected:
    GameRewards Due() const override;
    void Give(const GameRewards& rewards) override;
    void OfferBonus() override;
    void GiveBonus() override;

private:
    GameRewards m_bonus;
};
