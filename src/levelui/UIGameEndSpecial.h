// A level that more moves could not save: too few points, or a board without any swap. The only way leads on.
#pragma once

#include "ui/UIWindow.h"

class UIGameEndSpecial : public UIWindow {
public:
    void OnCreate() override;
    void OnShow() override;
    bool OnBackKey() override;

private:
    void OnEndGameClicked();
};
