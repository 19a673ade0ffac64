// Offers a gift pack: a box that opens and shows what is in it, for money, or a pack that is won by watching videos.
//
//     GiftBagManager::Instance->PopGift(popPos, [] { … }, true);
//     UIGift::popPos = popPos;
//     UIWindowManager::Singleton->GetUIWindow<UIGift>()->PopUp(false);
#pragma once

#include <optional>

#include "engine/scene/Button.h"
#include "engine/scene/Label.h"
#include "engine/scene/ProgressBar.h"
#include "engine/scene/Sprite.h"
#include "engine/scene/Tween.h"
#include "rewards/GiftBagManager.h"
#include "ui/VideoButton.h"

class UIGift : public UIWindow {
public:
    // The occasion whose pack is shown, or waits to be.
    static inline GiftBagManager::PopPos popPos = GiftBagManager::PopPos::None;

    void OnCreate() override;
    void OnOpen() override;
    void OnShow() override;
    void OnHide() override;
    void OnUpdate() override;
    // Not before the player has seen the first reward.
    bool OnBackKey() override;

    void RefreshUI(const CloudGiftBag& giftbag);
    void OnConfirm();

private:
    void ShowBackground(const CloudGiftBag& bag);
    void ShowPrices(const CloudGiftBag& bag);
    void OpenBox();
    void FlyReward(size_t index, engine::Object item);
    void LandReward(size_t index, engine::Object item);
    void ShowSale();

    void RefreshVideos();
    void WatchVideo();
    void ShowAdsCountDown();

    std::optional<CloudGiftBag> m_bag;
    std::optional<VideoButton> m_video;
    engine::Object m_normal, m_ads;
    engine::Ref<engine::Button> m_closeBtn, m_watchVideoBtn;  // of the panel that is shown
    engine::Ref<engine::Sprite> m_giftBox;
    engine::Ref<engine::TweenScale> m_giftBoxTween;
    engine::Ref<engine::Label> m_timeCountDown, m_progressTxt;
    engine::Ref<engine::ProgressBar> m_progress;
    double m_showTime = 0;  // of a pack for money
    float m_progressTarget = 0;
    bool m_isStarting = false;       // a drop flies to the bar
    bool m_refreshProgress = false;  // it fills, and then the video starts
};
