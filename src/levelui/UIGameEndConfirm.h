// Before a level is given up that lacks only a few pieces: what would be lost, and the same offer once more.
#pragma once

#include "core/PuzzleEnums.h"
#include "ui/UIWindow.h"

class UIGameEndConfirm : public UIWindow {
public:
    void OnCreate() override;
    void OnShow() override;
    bool OnBackKey() override;

    // The target that is still open. Before the window is popped up.
    void ShowNormal(TBlockColor color, int count);
    void SetButtonEvent(engine::Call onClose, engine::Call onPay);

private:
    void OnClickPlayWithPay();
    void OnClickClose();

    engine::Call onClickPay, onClickClose;
    bool isClickPay = false;  // in this showing
};
