// What the heads of all levels have in common: the moves left, with a warning when they are few, a score that runs up,
// the collect targets, and a booster for a video. The level controller drives them.
#pragma once

#include <optional>

#include "engine/scene/Clip.h"
#include "levelui/CollectBoard.h"
#include "levelui/FreeBoosterButton.h"
#include "play/LevelHead.h"
#include "ui/UIWindow.h"

class LevelHeadWindow : public UIWindow, public LevelHead {
public:
    WindowCamera GetDefaultCamera() const override { return WindowCamera::GameCamera; }
    bool KeepsDepth() const override { return true; }
    UIAnchor GetDefaultAnchor() const override { return UIAnchor::Top; }

    void OnCreate() override;
    void OnShow() override;
    using UIWindow::OnShowEffectPlayOver;
    void OnShowEffectPlayOver() override;
    void OnUpdate() override;

    void Reset() override;
    void Show() override { ShowWindow(); }
    void Hide() override { HideWindow(true); }
    void OnChangeStep(int curStep) override;
    void OnChangeProgress(int progress) override;
    void RefreshTarget() override { m_targets->RefreshTarget(); }
    void PlayCollectTarget(int slot) override { m_targets->Collect(slot); }
    void ShowTarget(const LevelCall& whenShown) override;
    engine::Vector3 TargetPlace(int slot) const override { return m_targets->PlaceOf(slot); }
    engine::Vector3 StepPlace() const override { return m_moveStep->Owner().Position(); }
    void SetHighLight(int highLightUI, bool bHighLight) override;
    void HideAdsBomb() override { m_freeBooster->Hide(); }

protected:
    virtual CollectBoard::Ways WaysOfTargets() const = 0;
    // The score on the screen has gone up by a frame's part of the way.
    virtual void OnScoreRuns(int from, int to) {}
    // What the player had when the level began.
    virtual int PointsBefore() const { return 0; }
    // That the number runs to.
    int Score() const { return m_targetScore; }

private:
    void CountUp();

    std::optional<CollectBoard> m_targets;
    std::optional<FreeBoosterButton> m_freeBooster;
    engine::Ref<NumberDrawer> m_moveStep, m_scoreDrawer;
    engine::Ref<engine::ClipPlayer> m_stepChangeAnim, m_scoreChangeAnim;
    engine::Object m_hurryStepParticle;
    int m_lastStep = 0;      // shown last
    int m_currentScore = 0;  // on its way to the next one
    int m_targetScore = 0;
    int m_lastChangeScore = 0;  // written last
};
