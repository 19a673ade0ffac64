// A free booster for a video, in the window before a level: the button, or how long it takes until there is one again.
#pragma once

#include "core/PurchasedItem.h"
#include "engine/scene/Label.h"
#include "ui/VideoButton.h"

class FreeItemOffer : public engine::Living {
public:
    // The action runs when a booster was won: GlobalVars::FreeStartStageItem.
    FreeItemOffer(UIWindow& window, engine::Call whenWon);

    void RefreshGiftAD();
    // Once a frame.
    void Update();

private:
    bool IsOffered();
    void GiveItem();
    int SecondsLeft() const;

    engine::Object m_adBtn, m_targetBoard, m_giftTips;
    engine::Ref<engine::Label> m_giftCountDown;
    engine::Call m_whenWon;
    VideoButton m_video;
    int m_adInterval = 0;  // seconds between two videos of this player
};
