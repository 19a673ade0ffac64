// "Only 5 moves left!": a ribbon that comes in from the right and rests between the level's head and the board.
#pragma once

#include "ui/UIWindow.h"

class UIHurryUp : public UIWindow {
public:
    WindowCamera GetDefaultCamera() const override { return WindowCamera::GameCamera; }
    UIAnchor GetDefaultAnchor() const override { return UIAnchor::Right; }

    void OnPreShow() override;

    // The height of what is told between the head and the board, from the middle of the screen.
    static float HeightAboveBoard();
};
