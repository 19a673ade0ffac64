// Where a player without hearts sees when the next one comes, uses or buys one, and plays on.
#pragma once

#include <array>

#include "core/PurchasedItem.h"
#include "core/Stored.h"
#include "engine/scene/Button.h"
#include "engine/scene/Label.h"
#include "engine/scene/ParticleSystem.h"
#include "engine/scene/Sprite.h"
#include "ui/VideoButton.h"

class UINoMoreHearts : public UIWindow {
public:
    static constexpr int NoStage = -1;

    // Opens it over the present pop-up. On the map, Play leads to that stage once there is a heart.
    static void Open(int stage);
    static inline int ClickedStageNumber = NoStage;

    void OnCreate() override;
    void OnShow() override;
    void OnRecordChanged() override { RefreshHeartDisplay(); }
    void OnUpdate() override;
    using UIWindow::OnHideEffectPlayOver;
    void OnHideEffectPlayOver() override;

private:
    // An item that gives hearts: used where the player has one, else sold.
    struct HeartItem {
        PurchasedItem item;
        engine::Ref<engine::Button> button;
        engine::Ref<engine::Label> caption, owned;
    };

    void CountOutOfHearts() const;
    void RefreshHeartDisplay();
    void RefreshHeartItem(const HeartItem& offer) const;
    void ShowRecovery();
    bool CanOfferVideo() const;
    void RefreshADBtn();
    VideoTip::Offer QuestionBeforeVideo() const;
    bool IsHourDue() const;
    void OnPlay();
    void OnHeartItem(PurchasedItem item);
    void OnVideoWatched();

    std::array<HeartItem, 2> m_items;
    engine::Ref<engine::Label> m_CountDown, m_heartNum;
    engine::Ref<engine::Sprite> m_mapHeartFront, m_heartLine;
    engine::Ref<engine::ParticleSystem> m_getHeartParticle;
    engine::Object m_playBtn, m_askFriendHeartBtn, m_watchVideoBtn, m_adBoard;
    engine::Object m_heartRecoveringBoard, m_heartMaxBoard;
    std::optional<VideoButton> m_video;
    int m_shownHearts = 0;
    int WatchVideoCount = 0;  // in this run, and since midnight
    engine::DateTime m_videoDay;
    // The first offer of a video, or the last one that gave an hour (local time).
    Stored<engine::DateTime> m_firstView{"firstViewHeartAd"};
};
