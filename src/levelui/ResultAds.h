// The ads of a level's result: one that fills the screen, fewer for players who pay, and coins for a video.
#pragma once

#include <string>

#include "engine/base/Life.h"
#include "engine/scene/Object.h"

class UIWindow;

class ResultAds : public engine::Living {
public:
    explicit ResultAds(UIWindow& result);

    // A level has ended, and its result opens.
    void ShowInsertAd(bool isWon);
    // The player goes back to the map. Then an ad comes that has not come yet.
    void ShowAdAtEnd();
    // The video, where there is one, and room for its board.
    void ShowAdsBoard(bool hasRoom) const;

private:
    static bool IsEligible();
    static int Threshold(bool isWon);
    bool Show(bool withInterval);
    void WatchForCoins();

    const engine::Object m_adsGoldBoard;
    const std::string levelEnd, videoId;  // the placements
    int m_showCount = 0;                  // results since the last full-screen ad
    bool m_hasShowInsert = false;         // one was shown with this result
};
