// The testers' panel, behind the version in the settings of a development build: it jumps to a stage or an area, gives
// coins and pet points, turns switches, and plays the level that was loaded last as a test.
#pragma once

#include <array>
#include <vector>

#include "engine/scene/Label.h"
#include "ui/UIWindow.h"

class UIDevelopControl : public UIWindow {
public:
    void OnCreate() override;
    void OnShow() override;
    void OnHide() override;

    // All stages before this one are won, with so many stars each. The player's record is replaced, that of the back
    // end too.
    static void JumpToStage(int stage, int stars);

private:
    // Binds a button that reads inputs. With an empty one it does nothing; what isn't a number is logged.
    template <typename Action>
    void Bind(const char* button, std::vector<const char*> inputs, Action action);
    void ShowSwitches() const;
    void LoadVariant(int group) const;
    static void AskToClear();
    void PlayTestLevel();
};

// Six counters over a level, for whoever needs to see numbers there.
class UIDevTipInGame : public UIWindow {
public:
    WindowCamera GetDefaultCamera() const override { return WindowCamera::GameCamera; }
    UIAnchor GetDefaultAnchor() const override { return UIAnchor::Top; }
    void OnCreate() override;
    void OnShow() override;

    std::array<engine::Ref<engine::Label>, 6> Counters;
};
