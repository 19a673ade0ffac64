// The lucky draw: a wheel that turns for a ticket, for coins, or once an hour for a video. What is won is taken or
// sold. A prize belongs to the player when he has paid: a game that ends meanwhile shows it again.
#pragma once

#include <optional>
#include <string>

#include "engine/scene/Label.h"
#include "events/SpinDraw.h"
#include "ui/VideoButton.h"

class UIActivityDraw : public UIWindow {
public:
    // Whether a video can pay a draw now.
    static bool CanWatchVideo();
    // How long none can after the last one; not above zero when that is over.
    static engine::TimeSpan VideoPauseLeft();
    // Whether it is over; where there was one, the text has its minutes and seconds: "59:03".
    static bool GetLuckyDrawWatchVideoCountDown(std::string& text);
    // A prize was paid for and not taken yet.
    static bool HasPrize();

    void OnCreate() override;
    void OnShow() override;
    void OnHide() override;
    void OnUpdate() override;
    void OnRecordChanged() override;
    // Only a wheel at rest can be left.
    bool OnBackKey() override { return IsBusy(); }

private:
    // The wheel turns, or a prize waits to be taken.
    bool IsBusy() const;
    void RefreshDrawTrans();
    void RefreshWatchVideoCountDown();
    void EnableButtons(bool enabled) const;
    void ShowBanner(bool isShown) const;

    void OnDraw1();  // one draw at a time
    void OnDraw();
    void OnWatched();
    void DrawFree();
    void Turn(int sector);
    void OnGet();
    void OnSell();
    // Gives the prize, or what is paid for it.
    void Take(const GameRewards& rewards, void (UIActivityDraw::*taken)());
    void OnTaken();
    void AfterReward();

    std::optional<SpinDraw> m_spinDraw;
    std::optional<VideoButton> m_video;
    engine::Ref<engine::Label> m_countDown;
    bool m_isFlying = false;
};
