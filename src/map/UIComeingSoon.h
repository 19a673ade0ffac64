// Tells that something will come with a later version.
#pragma once

#include "ui/UIWindow.h"

class UIComeingSoon : public UIWindow {
public:
    void OnCreate() override {
        UIWindow::OnCreate();
        AddButtonClick("OKBtn", [] { ClosePopUp(); });
    }
};
