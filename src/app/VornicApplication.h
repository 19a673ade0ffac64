// The application as this product line builds it.
#pragma once

#include "app/Match3Application.h"

class VornicApplication : public Match3Application {
public:
    void Init() override;
    // Nothing happens before the player has entered the game.
    void OnApplicationPause(bool bPause) override;
    // For product lines that answer a rating.
    void OnRate() {}
    void OnPromptForRating() {}

private:
    // The place of the advertisement below the screen, in builds that hold one there.
    static void ShowBannerBar();
    static void ActivatePlatform();
};
