// The three stages that pay, below the window before a level: a box for each, the time that is left, and what a box
// holds. A stage that was reached opens its box by itself, and the player takes what lies in it.
#pragma once

#include <array>

#include "engine/scene/Button.h"
#include "engine/scene/Label.h"
#include "engine/scene/Tween.h"
#include "ui/UIWindow.h"

class UITimeStage : public UIWindow {
public:
    // The panel stands below the window before a level while the event runs.
    static bool IsDue();
    // A level is begun.
    static void ReportPlay();

    void OnCreate() override;
    void OnShow() override;
    void OnHide() override;
    using UIWindow::OnShowEffectPlayOver;
    void OnShowEffectPlayOver() override;
    bool HasEnded() override;
    // The back key acts again once the boxes have been shown for the first time.
    bool OnBackKey() override { return !m_openBackKey; }

private:
    struct Box {
        engine::Object closed, opened, stageInfo, state;
        engine::Ref<engine::Label> stage;
        engine::Ref<engine::TweenScale> pulse;
    };

    bool IsBoxShown() const { return m_currentIndex >= 0; }
    void ShowFirstTime();
    void PlayBoxAnim();
    void PlayBox(int index);
    void ShowStagesAhead();
    void OnBoxClick(int index);
    void ShowPage(const char* page);
    void ShowRewardsInfo();
    void FlyRewards();
    void OfferToTake(float delay);
    void OnCollectRewards();
    void OnCollected();
    void OpenNextBox();
    void ShowHowToPlay();
    void ClosePage();
    void AfterFade(void (UITimeStage::*next)());

    std::array<Box, 3> m_boxes;
    std::array<engine::Object, 4> m_rewardItems;
    engine::Object m_mask;
    engine::Ref<engine::TweenAlpha> m_alpha;  // of the dark overlay
    int m_currentIndex = -1;                  // the box whose rewards are shown; -1 once the window has gone
    bool m_openBackKey = true;
    bool m_collectReward = false;  // what was reached waits to be taken
};
