// The button in the head of a level that gives a booster for a video. It slides in with the head, and away with the
// first move. Which of two boosters it has is drawn once a run.
#pragma once

#include "core/PurchasedItem.h"
#include "engine/scene/Tween.h"
#include "ui/VideoButton.h"

class FreeBoosterButton : public engine::Living {
public:
    explicit FreeBoosterButton(UIWindow& head);

    // The head is about to be seen: the button isn't yet.
    void Prepare();
    // Slides in, where a video can be watched for it and no move was made.
    void RefreshVideoADBtn();
    void Hide();
    // Once a frame: the video may still be loading when the head is there.
    void Update();

private:
    void GiveBooster();

    engine::Ref<engine::TweenPosition> m_tween;
    PurchasedItem m_adsItem = PurchasedItem::None;
    VideoButton m_video;
    bool m_waits = false;  // for a video
};
