// A clean scene for each test, the errors it logged, and frames of a sixtieth of a second.
#pragma once

#include <gtest/gtest.h>

#include "engine/base/Log.h"
#include "engine/base/Time.h"
#include "engine/render/Screen.h"
#include "engine/scene/Scene.h"

namespace engine {

class SceneTest : public testing::Test {
protected:
    static constexpr double Frame = 1.0 / 60;

    void SetUp() override {
        Scene::Reset();
        Time::Reset();
        Screen::SetSize(640, 1136);
        Log::SetSink([this](Log::Level level, std::string_view message) {
            if (level == Log::Level::Error) Errors.emplace_back(message);
        });
    }
    void TearDown() override {
        Scene::Reset();
        Log::SetSink({});
    }

    static void Run(double seconds) {
        for (double time = 0; time < seconds - Frame / 2; time += Frame) {
            Time::Advance(Frame);
            Scene::FrameStep();
            Scene::TweenStep();
            Scene::Draw([](Camera&, const DrawList&) {});
            Scene::EndFrame();
        }
    }
    static void RunFrame() { Run(Frame); }

    std::vector<std::string> Errors;
};

}  // namespace engine
