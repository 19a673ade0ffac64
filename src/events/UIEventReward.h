// What the windows have in common in which the player takes what an event pays. The reward belongs to him with his tap,
// and is then seen to arrive; afterwards a video may bring something more. Each of these happens once an opening, and
// the window can't be left before the reward is taken.
#pragma once

#include "core/BuildEnums.h"
#include "events/EventRewards.h"
#include "ui/VideoButton.h"

class UIEventReward : public UIWindow {
public:
    void OnCreate() override;
    void OnOpen() override;
    void OnShow() override;
    bool OnBackKey() override { return !m_hasArrived; }

protected:
    UIEventReward(PlacementID placement, bool offersBonusFirst)
        : m_placement(placement), m_offersBonusFirst(offersBonusFirst) {}

    virtual GameRewards Due() const = 0;
    virtual void Give(const GameRewards& rewards) = 0;
    // What is taken has arrived, and a video may bring more.
    virtual void OfferBonus() {}
    // The video was watched.
    virtual void GiveBonus() = 0;

    void CloseLater(double seconds);
    bool HasArrived() const { return m_hasArrived; }

private:
    void OnClickClaim();
    void OnArrived();
    bool IsBonusOffered() const;
    void RefreshButtons();

    const PlacementID m_placement;
    const bool m_offersBonusFirst;  // before the reward is taken
    std::optional<VideoButton> m_video;
    GameRewards m_rewards;
    bool m_isClaimed = false, m_hasArrived = false;
    bool m_isBonusTaken = false;
};
