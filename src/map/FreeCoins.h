// Coins for a video, every ten minutes: a button at the side of the map.
#pragma once

#include <string>

#include "engine/base/Life.h"

class FreeCoins : public engine::Living {
public:
    FreeCoins();

private:
    bool IsReady() const;
    int Amount() const;
    void OnWatched() const;

    const std::string m_countDown = "MapHudCoins";
    std::string goldVideoId;
};
