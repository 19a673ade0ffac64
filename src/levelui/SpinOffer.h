// The wheel that may save a lost level. A turn costs a video, is offered for a few seconds, and then not again for some
// minutes.
#pragma once

#include "engine/scene/Label.h"
#include "events/SpinDraw.h"
#include "ui/VideoButton.h"

class SpinOffer : public engine::Living {
public:
    // The action runs when the wheel has won more moves. Coins it gives by itself.
    SpinOffer(UIWindow& window, engine::Call whenMovesAreWon);

    // The window opens; moves are what the player needs, or not.
    void Open(bool isWanted);
    void Hide() { m_lastCountDownTime = 0; }
    // Once a frame.
    void Update();
    // Plays the video, and turns the wheel after it.
    void OnPlaySpinAds();

    double LastWatchVideoTime() const { return m_lastWatchVideoTime; }
    int WatchVideoCD() const { return m_watchVideoCD; }
    VideoButton& Video() { return m_video; }

private:
    void ShowCountDown() const;
    void Turn();
    void OnGet();

    SpinDraw m_spinDraw;
    engine::Object m_watchVideoHintBoard;
    engine::Ref<engine::Label> m_spinlbl;
    engine::Call m_whenMovesAreWon;
    VideoButton m_video;
    // On the application clock; 0 for never, and for a count-down that has stopped.
    double m_lastWatchVideoTime = 0, m_lastCountDownTime = 0;
    int m_watchVideoCD = 0;  // minutes between two videos
    int m_countDown = 0;     // seconds that the offer stays
};
