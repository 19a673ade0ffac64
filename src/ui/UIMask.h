// A mask over the whole screen, at a depth of the caller's choice.
#pragma once

#include "ui/PressReceiver.h"
#include "ui/UIWindow.h"

class UIMask : public UIWindow {
public:
    void ShowMask(int depth, engine::Call tapped) {
        ShowWindow();
        SetDepth(depth);
        GetChildComponent<PressReceiver>("Cover")->OnClickFunc = std::move(tapped);
    }
};
