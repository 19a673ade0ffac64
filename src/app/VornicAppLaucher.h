// Launches the product line's application.
#pragma once

#include "app/VornicApplication.h"
#include "core/BaseAppLauncher.h"

class VornicAppLaucher : public BaseAppLauncher {
protected:
    std::unique_ptr<BaseApplication> CreateApp() override { return std::make_unique<VornicApplication>(); }
};
