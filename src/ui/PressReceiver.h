// Hands the touches on its object to two actions.
#pragma once

#include <functional>

#include "engine/scene/Component.h"

class PressReceiver : public engine::Component {
public:
    std::function<void()> OnPressFunc, OnClickFunc;

    void OnPress(bool down) override {
        if (down) Run(OnPressFunc);
    }
    void OnClick() override { Run(OnClickFunc); }

private:
    static void Run(const std::function<void()>& action) {
        if (const std::function<void()> kept = action) kept();  // it may replace itself
    }
};
