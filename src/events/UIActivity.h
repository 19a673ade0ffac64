// A notice of what goes on, which leads on to the coins of the store.
#pragma once

#include "ui/UIWindow.h"

class UIActivity : public UIWindow {
public:
    void OnCreate() override;
};
