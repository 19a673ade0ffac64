// The ads of a level's result: one that fills the screen, fewer for players who pay, and coins for a video.
#pragma once

#include <string>

#include "ui/VideoButton.h"

class ResultAds : public engine::Living {
public:
    explicit ResultAds(UIWindow& result);

    // A level has ended, and its result opens.
    void ShowInsertAd(bool isWon);
    // The player goes back to the map. Then an ad comes that was due and has not come yet.
    void ShowAdAtEnd();
    // The video, where there is one, and room for its board. Beside an ad stands what ends them.
    void ShowAdsBoard(bool hasRoom);

private:
    static bool IsEligible();
    static int Threshold(bool isWon);
    bool Show(bool withInterval);
    void GiveCoins();

    UIWindow& m_result;
    const engine::Object m_adsGoldBoard, m_removeAdsBtn;
    const std::string levelEnd;  // the placement of the full-screen ad
    VideoButton m_video;
    int m_showCount = 0;           // results since the last full-screen ad
    bool m_isDue = false;          // with this result one may come
    bool m_hasShowInsert = false;  // and has come
    bool m_hasRoom = false;        // for the video, which pays once a result
};
