// A clean scene for each test, the errors it logged, and frames of a sixtieth of a second.
#pragma once

#include <gtest/gtest.h>

#include "engine/base/Log.h"
#include "engine/base/Time.h"
#include "engine/render/Screen.h"
#include "engine/scene/Scene.h"

namespace engine {

// What a test takes as a member, or a fixture as a base.
class TestScene {
public:
    static constexpr double Frame = 1.0 / 60;

    TestScene() {
        Scene::Reset();
        Time::Reset();
        Screen::SetSize(640, 1136);
        Log::SetSink([this](Log::Level level, std::string_view message) {
            if (level == Log::Level::Error) Errors.emplace_back(message);
        });
    }
    ~TestScene() {
        Scene::Reset();
        Log::SetSink({});
    }
    TestScene(const TestScene&) = delete;
    TestScene& operator=(const TestScene&) = delete;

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

class SceneTest : public testing::Test, public TestScene {
public:
    using TestScene::Run;
};

}  // namespace engine
