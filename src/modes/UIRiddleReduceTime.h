// A riddle's box that is opening: how long it takes, and what shortens that.
#pragma once

#include <optional>

#include "engine/scene/Label.h"
#include "ui/UIWindow.h"
#include "ui/VideoButton.h"

class UIRiddleReduceTime : public UIWindow {
public:
    void OnCreate() override;
    void OnShow() override;
    void OnUpdate() override;

private:
    void ShowHelpers();
    void ShowPrice();
    void OnOpenImmediate();
    // The hours that a video takes off; the mediation service may name others.
    static int HoursOfVideo();
    static void OnVideoWatched();

    engine::Ref<engine::Label> m_timeCountDown;
    int m_shownPrice = 0;
    std::optional<VideoButton> m_video;
};
