// Starts the application in the scene that the engine has made, and hands it the main loop's calls from then on.
#pragma once

#include <memory>
#include <vector>

#include "core/BaseApplication.h"
#include "core/ResourceManager.h"

class BaseAppLauncher {
public:
    BaseAppLauncher() = default;
    BaseAppLauncher(const BaseAppLauncher&) = delete;
    BaseAppLauncher& operator=(const BaseAppLauncher&) = delete;
    virtual ~BaseAppLauncher();

    // Once, before the first frame.
    void Launch();

protected:
    virtual std::unique_ptr<BaseApplication> CreateApp() = 0;

private:
    void HookMainLoop();

    std::unique_ptr<ResourceManager> m_resources;
    std::unique_ptr<BaseApplication> mApp;
    std::vector<int> m_steps;
};
