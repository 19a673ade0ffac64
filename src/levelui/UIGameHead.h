// The head of normal, riddle and festival levels: besides what all heads have, a bar with three stars, and one more
// move for a video after each star that is won.
#pragma once

#include "levelui/LevelHeadWindow.h"
#include "levelui/ScoreBar.h"

class UIGameHead : public LevelHeadWindow {
public:
    void OnCreate() override;
    void OnShow() override;
    void OnUpdate() override;

    void Reset() override;
    std::array<engine::Vector3, 3> GetStarsPosition() const override { return m_scoreBar->StarPlaces(); }
    void HideAddStep() override;

protected:
    CollectBoard::Ways WaysOfTargets() const override;
    void OnScoreRuns(int from, int to) override;

private:
    void OfferStep();
    void GiveStep();

    std::optional<ScoreBar> m_scoreBar;
    engine::Object m_addStarStepBtn;
    bool m_isStepOffered = false;
    engine::Object m_hideStep, m_Add1StepClick;  // the button as it goes unused, and as it is taken
    std::optional<VideoButton> m_video;
};
