// The banner across the board: the targets at the start of a level, which then fly into the head, the notice before a
// shuffle, and the one after a loss.
#pragma once

#include <array>
#include <functional>

#include "engine/scene/Label.h"
#include "engine/scene/Sprite.h"
#include "engine/scene/Tween.h"
#include "play/LevelHead.h"
#include "play/LevelWindows.h"

class UIStageTarget {
public:
    UIStageTarget();
    ~UIStageTarget();

    void Show(TargetMode mode);
    void Hide();
    // The targets fly to their places in the head, which is told of each slot that has arrived; the call is made after
    // the first one.
    void ShowTargetEffect(const LevelHead& head, const std::function<void(int)>& arrived, const LevelCall& whenShown);

private:
    struct Target {
        engine::Object group;
        engine::Ref<engine::Sprite> icon;
        engine::Ref<engine::Label> count;
    };

    void ShowTargets();

    engine::Object m_window;
    std::array<engine::Object, 4> m_boards;  // by TargetMode
    engine::Ref<engine::TweenScale> m_unfold;
    std::array<Target, 4> m_targets;
};
