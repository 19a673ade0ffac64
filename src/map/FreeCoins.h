// Coins for a video, every ten minutes: a button at the side of the map.
#pragma once

#include <string>

#include "ui/VideoButton.h"

class FreeCoins : public engine::Living {
public:
    FreeCoins();

private:
    bool IsPaused() const;
    int Amount() const;
    void OnWatched() const;

    const std::string m_countDown = "MapHudCoins";
    const std::string goldVideoId;
    VideoButton m_video;
};
