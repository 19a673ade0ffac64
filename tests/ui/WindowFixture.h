// A scene with its two roots, the registry of windows, and a state that pops them up.
#pragma once

#include <fstream>

#include "core/BaseApplication.h"
#include "core/State.h"
#include "core/Timer.h"
#include "engine/SceneFixture.h"
#include "engine/base/Place.h"
#include "engine/base/TemporaryFolder.h"
#include "engine/scene/Templates.h"
#include "ui/UIWindowManager.h"

class TestWindows : public engine::TestScene {
public:
    TestWindows() {
        Timer::Reset();
        engine::Templates::SetFolder(engine::InProject("assets/windows"));
        engine::Scene::CreateRoots();
        Windows = std::make_unique<UIWindowManager>();
        App = std::make_unique<Application>();
        App->ChangeState(StateEnum::Login);
    }
    ~TestWindows() {
        Windows = nullptr;
        App = nullptr;
        engine::Templates::ReleaseAll();
        engine::Templates::SetFolder({});
    }

    // Frames as the game runs them: the windows first, then the scene.
    void Play(double seconds) {
        for (double time = 0; time < seconds - Frame / 2; time += Frame) {
            Timer::Advance(Frame);
            Timer::Update();
            Windows->Update();
            RunFrame();
        }
    }

    // Makes templates from text known, in a folder of their own.
    void Write(const std::string& name, const std::string& xml) {
        std::ofstream(m_folder.Path() / (name + ".xml")) << xml;
        engine::Templates::SetFolder(m_folder.Path());
    }

    std::unique_ptr<UIWindowManager> Windows;
    std::unique_ptr<BaseApplication> App;

private:
    class Application : public BaseApplication {
    protected:
        std::unique_ptr<::State> DoCreateState(StateEnum) override { return std::make_unique<::State>(); }
    };

    engine::TemporaryFolder m_folder;
};

class WindowTest : public testing::Test, public TestWindows {};
