// Before a level is given up: what would be lost with it, and the offer to play on once more, for coins or a video. It
// has a page for a target that is nearly reached, one for the pieces of the collection, and one for a festival's
// sweets.
//
//     confirm->SetVideoState(lastVideo, minutes, hasVideo);
//     confirm->SetButtonEvent(giveUp, pay, watch);
//     confirm->SetStake(isAtStake, goBack);
//     confirm->ShowNormal(color, 3);
//     confirm->PopUp(false);
#pragma once

#include "core/PuzzleEnums.h"
#include "engine/scene/Button.h"
#include "engine/scene/Label.h"
#include "ui/UIWindow.h"

class UIGameEndConfirm : public UIWindow {
public:
    void OnCreate() override;
    void OnShow() override;
    using UIWindow::OnShowEffectPlayOver;
    void OnShowEffectPlayOver() override;
    void OnUpdate() override;
    bool OnBackKey() override;

    // When the last video was watched, on the application clock (0 for never), and how many minutes must pass. The
    // action says whether there is one now.
    void SetVideoState(double last, int pause, engine::Callback<bool()> hasVideo);
    void SetButtonEvent(engine::Call close, engine::Call pay, engine::Call video);
    // Whether the player still has that to lose, and what happens where he hasn't any more while he is asked.
    void SetStake(engine::Callback<bool()> isAtStake, engine::Call lapse);

    void ShowNormal(TBlockColor color, int count);
    void ShowCollection(TBlockColor color, int count);
    // What the festival leaves the player, before this loss.
    void ShowFestival(int energy);

private:
    void ShowPage(const char* name, const char* title);
    void RefreshVideo();
    void OnClickPlayWithPay();
    void OnClickPlayWithVideo();
    void OnClickClose();

    engine::Ref<engine::Button> buttonPlayWithVideo;
    engine::Ref<engine::Label> labelVideo;  // counts the pause down
    engine::Object labelWatch;
    engine::Call onClickPay, onClickVideo, onClickClose;
    bool isClickPay = false, isClickVideo = false;  // in this showing
    int watchVideoCD = 0;                           // minutes
    double lastWatchVideoTime = 0;
    engine::Callback<bool()> m_hasVideo, m_isAtStake;
    engine::Call m_lapse;
};
