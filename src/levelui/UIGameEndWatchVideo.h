// Five more moves for a video.
#pragma once

#include "ui/VideoButton.h"

class UIGameEndWatchVideo : public UIWindow {
public:
    void OnCreate() override;

private:
    std::optional<VideoButton> m_video;
};
