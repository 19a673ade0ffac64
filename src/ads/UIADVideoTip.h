// Asks whether the player wants to watch a video. The video begins when the window has gone.
#pragma once

#include "core/VideoTip.h"
#include "engine/scene/Label.h"
#include "engine/scene/Sprite.h"
#include "ui/UIWindow.h"

class UIADVideoTip : public UIWindow {
public:
    void ShowADTip(const VideoTip::Offer& offer, engine::Call watch, engine::Call cancel);

    void OnCreate() override;
    void OnShow() override;
    using UIWindow::OnHideEffectPlayOver;
    void OnHideEffectPlayOver() override;
    bool OnBackKey() override;

private:
    void Confirm();
    void Decline();

    engine::Ref<engine::Label> labelTitle, labelDes;
    engine::Ref<engine::Sprite> spriteIcon;
    engine::Call action, cancelAction;
    bool isClick = false;  // the player has agreed
};

// Asks where the operator wants it: the server's flag "VideoTip". Else the video begins at once.
class AskedVideoTip : public VideoTip {
public:
    void ShowADTip(const Offer& offer, const engine::Call& watch, const engine::Call& cancel) override;
};
