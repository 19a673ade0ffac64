// What the targets of a level are, and how each is collected.
#pragma once

#include "ui/UIWindow.h"

class UITargetHelp : public UIWindow {
public:
    void OnCreate() override;
};
