// Asks a player who would lose his winning streak with the running level whether he leaves it all the same.
#pragma once

#include "ui/UIWindow.h"

class UIWinningBreak : public UIWindow {
public:
    void OnCreate() override;
    void OnShow() override;
    bool HasEnded() override;
};
