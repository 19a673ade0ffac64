#include "levelui/UIGameEndWatchVideo.h"

#include "core/GameEnviroment.h"
#include "core/GlobalVars.h"
#include "levelui/UIGameEnd.h"
#include "ui/UIWindowManager.h"

void UIGameEndWatchVideo::OnCreate() {
    UIWindow::OnCreate();
    AddButtonClick("PlayVideoBtn", [this] { OnPlayVideo(); });
    AddButtonClick("CloseBtn", [this] { HideWindow(true); });
}

// The offer to play on comes back afterwards.
void UIGameEndWatchVideo::OnPlayVideo() {
    GlobalVars::Ads().ShowVideo(Tied([this] {
                                    HideWindow(true);
                                    UIWindowManager::Singleton->GetUIWindow<UIGameEnd>()->mUIObject.SetActive(true);
                                }),
                                GameEnviroment::Instance().GetAdsId(PlacementID::fiveMoves));
}
