// Five more moves for a video.
#pragma once

#include "ui/UIWindow.h"

class UIGameEndWatchVideo : public UIWindow {
public:
    void OnCreate() override;

private:
    void OnPlayVideo();
};
