// The head of a level: the moves left, the score with its three stars, and the collect targets.
#pragma once

#include <array>

#include "engine/scene/Sprite.h"
#include "engine/scene/Tween.h"
#include "play/LevelHead.h"
#include "ui/NumberDrawer.h"

class UIWindow;

class PlainHead : public LevelHead {
public:
    PlainHead();

    void Reset() override;
    void Show() override;
    void Hide() override;
    // Without its way out.
    void HideRapid();
    void OnChangeStep(int steps) override;
    // The delta isn't used: the score is read from GameLogic, so a missed call is made good by the
    // next.
    void OnChangeProgress(int delta) override;
    void RefreshTarget() override;
    void PlayCollectTarget(int slot, std::string_view destParticle) override;
    void ShowTarget(const LevelCall& whenShown) override;
    // The slot is 0 to 3; at() throws for others.
    engine::Vector3 TargetPlace(int slot) const override { return m_targets.at(slot).icon->Owner().Position(); }
    engine::Vector3 StepPlace() const override { return m_steps->Owner().Position(); }

private:
    struct Target {
        engine::Object slot;
        engine::Ref<engine::Sprite> icon;
        engine::Ref<NumberDrawer> count;
        engine::Object done;
    };

    void ShowCount(int slot);
    void ShowScore();
    static void Bump(engine::Object object);

    // Created by the window manager in the constructor and held by reference, so it must outlast
    // this head.
    UIWindow& m_window;
    engine::Ref<NumberDrawer> m_steps, m_score;
    engine::Ref<engine::TweenBar> m_bar;
    std::array<engine::Ref<engine::Sprite>, 3> m_stars;
    std::array<Target, 4> m_targets;
    // Pieces that have reached each target since Reset, in the order of the level's CollectCount.
    std::array<int, 4> m_arrived{};
    // How many stars are lit, 0 to 3; also the index of the next one to light.
    int m_shownStars = 0;
};
