// A heart for a video. The player takes it when he has watched, with either button.
#pragma once

#include "core/Stored.h"
#include "engine/scene/Label.h"
#include "ui/VideoButton.h"

class UIWatchVideo : public UIWindow {
public:
    void OnCreate() override;
    void OnShow() override;
    bool OnBackKey() override;

private:
    void ShowText();
    void Collect();

    engine::Ref<engine::Label> m_watchVideoText, m_watchVideoBtnText;
    engine::Object m_watchVideoPic;
    std::optional<VideoButton> m_video;
    // Kept, since the video was watched.
    Stored<bool> m_bAWatchVideoHeartToCollect{"WatchVideoHeartToCollect"};
};
