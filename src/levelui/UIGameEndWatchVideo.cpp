#include "levelui/UIGameEndWatchVideo.h"

#include "levelui/UIGameEnd.h"
#include "ui/UIWindowManager.h"

// The offer to play on comes back after the video.
void UIGameEndWatchVideo::OnCreate() {
    UIWindow::OnCreate();
    m_video.emplace(
        *this, "PlayVideoBtn",
        VideoButton::Offer{.Placement = PlacementID::fiveMoves,
                           .Reward =
                               [this] {
                                   HideWindow(true);
                                   UIWindowManager::Singleton->GetUIWindow<UIGameEnd>()->mUIObject.SetActive(true);
                               },
                           .WithoutVideo = VideoButton::Look::Grey});
    AddButtonClick("CloseBtn", [this] { HideWindow(true); });
}
