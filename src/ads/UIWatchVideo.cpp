/*
 * Gives a heart for a video in two stages, told apart by one stored flag. While it is off, the
 * main button starts the video; the reward sets it, and ShowText changes the texts and hides the
 * picture. From then on the main button, the close button and the back key all lead to Collect.
 */
#include "ads/UIWatchVideo.h"

#include "core/DB.h"
#include "core/GA.h"
#include "core/GlobalVars.h"
#include "economy/HeartManager.h"
#include "engine/scene/Localization.h"
#include "profile/LocalUser.h"

void UIWatchVideo::OnCreate() {
    UIWindow::OnCreate();
    m_watchVideoText = GetChildComponent<engine::Label>("MessageLabel");
    m_watchVideoBtnText = GetChildComponent<engine::Label>("BtnText");
    m_watchVideoPic = mUIObject.Find("WatchVideoPic");
    m_video.emplace(VideoButton::Offer{.Placement = PlacementID::freeLife,
                                       .Reward =
                                           [this] {
                                               m_bAWatchVideoHeartToCollect = true;
                                               GA::LogEvent("Ads:GetAHeart");
                                               ShowText();
                                           }},
                    this);
    AddButtonClick("CloseBtn", [this] { OnBackKey(); });
    AddButtonClick("WatchVideoBtn", [this] {
        // Noted at each tap, whether it starts a video or collects the heart.
        LocalUser::Current.LastWatchHeartVideoTick = GlobalVars::TimeNow().Ticks;
        m_bAWatchVideoHeartToCollect ? Collect() : m_video->Tap();
    });
}

void UIWatchVideo::OnShow() {
    UIWindow::OnShow();
    ShowText();
}

void UIWatchVideo::ShowText() {
    const bool isWatched = m_bAWatchVideoHeartToCollect;
    m_watchVideoText->SetText(engine::Localization::Get(isWatched ? "UIWatchVideoCollectText" : "UIWatchVideoText"));
    m_watchVideoBtnText->SetText(engine::Localization::Get(isWatched ? "UIWatchVideoCollect" : "UIWatch"));
    m_watchVideoPic.SetActive(!isWatched);
}

bool UIWatchVideo::OnBackKey() {
    m_bAWatchVideoHeartToCollect ? Collect() : Close();
    return true;
}

// The window below told that there are no hearts, and goes, too.
void UIWatchVideo::Collect() {
    // Cleared before the heart is added, so that a further tap or back key finds nothing left to
    // collect.
    m_bAWatchVideoHeartToCollect = false;
    HeartManager::AddHeart(1, "NoMoreHeart");
    DB::SetString("WatchVideoTime", GlobalVars::TimeNow().ToIso());
    Close();
    ClosePopUp();
}
