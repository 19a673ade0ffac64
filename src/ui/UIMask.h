// A mask over the whole screen, at a depth of the caller's choice.
#pragma once

#include "ui/UIWindow.h"

class UIMask : public UIWindow {
public:
    void ShowMask(int depth) {
        ShowWindow();
        SetDepth(depth);
    }
};
