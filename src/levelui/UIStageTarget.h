// The banner across the board: the targets at the start of a level, the notice of a shuffle, a loss. The targets go on
// from it into the level's head.
#pragma once

#include <array>

#include "engine/scene/Label.h"
#include "engine/scene/Sprite.h"
#include "play/LevelHead.h"
#include "play/LevelWindows.h"
#include "ui/UIWindow.h"

class UIStageTarget : public UIWindow {
public:
    TargetMode Mode = TargetMode::StageTarget;  // the board of the next show

    void OnCreate() override;
    void OnShow() override;
    using UIWindow::OnShowEffectPlayOver;
    void OnShowEffectPlayOver() override;

    // The targets fly to their places in the head while the banner closes. The head is told of each slot that has
    // arrived; the call is made after the first of them, or at once where the level has none.
    void ShowTargetEffect(const LevelHead& head, const std::function<void(int)>& arrived, const LevelCall& whenShown);

private:
    struct Target {
        engine::Object group;
        engine::Ref<engine::Sprite> icon;
        engine::Ref<engine::Label> count;
    };

    void PlaceTargets();

    std::array<engine::Object, 4> m_boards;  // by TargetMode
    std::array<Target, 4> m_targets;
    bool m_haveTargetsLeft = false;
};
