/*
 * Creates the application, sets language, frame rate and screen, and then passes the main loop's
 * stages on to it. Launch does this in one go and ends with HookMainLoop, which keeps the number
 * of each step it adds. The destructor needs those numbers to take the steps out again.
 */
#include "core/BaseAppLauncher.h"

#include "core/BaseManager.h"
#include "core/GameEnviroment.h"
#include "core/GlobalVars.h"
#include "engine/app/MainLoop.h"
#include "engine/render/Fonts.h"
#include "engine/scene/Localization.h"
#include "engine/scene/Scene.h"
#include "engine/services/Device.h"

namespace {

// Neighbouring languages share characters that each writes in its own way.
const char* WritingOf(Language language) {
    switch (language) {
        case Language::Japanese:
            return "ja";
        case Language::Korean:
            return "ko";
        case Language::ChineseTraditional:
            return "zh-Hant";
        // English and the other languages not named above end here too.
        default:
            return "zh-Hans";
    }
}

}  // namespace

BaseAppLauncher::~BaseAppLauncher() {
    // The steps call through this launcher, so they leave the loop before anything they use goes.
    // The members follow after the body in reverse order, the application before the resources.
    for (const int step : m_steps) engine::MainLoop::Remove(step);
    BaseManager::DestroyAll();
}

void BaseAppLauncher::Launch() {
    constexpr float EnoughBattery = 0.4f;
    mApp = CreateApp();
    GlobalVars::InitFinished = false;
    if (const engine::Object global = engine::Scene::FindAny("GlobalObject")) global.KeepAcrossScenes();
    m_resources = std::make_unique<ResourceManager>();
    const Language language = GameEnviroment::Instance().CurLanguage;
    engine::Localization::SetLanguage(std::string(NameOf(language)));
    engine::Fonts::SetLanguage(WritingOf(language));
    engine::MainLoop::SetTargetFrameRate(engine::Device::BatteryLevel() > EnoughBattery ? 60 : 50);
    engine::Device::KeepScreenAwake(true);
    // Init returns before the first hook is added, so no frame or pause reaches the application
    // earlier.
    mApp->Init();
    HookMainLoop();
}

void BaseAppLauncher::HookMainLoop() {
    using engine::MainLoop::Stage;
    const auto hook = [this](Stage stage, std::function<void()> step) {
        m_steps.push_back(engine::MainLoop::Add(stage, 0, "application", std::move(step)));
    };
    hook(Stage::FixedStep, [this] { mApp->FixedUpdate(); });
    hook(Stage::FrameStep, [this] { mApp->Update(); });
    const auto setPaused = [this](bool paused) {
        engine::Device::KeepScreenAwake(!paused);
        mApp->OnApplicationPause(paused);
    };
    hook(Stage::Pause, [=] { setPaused(true); });
    hook(Stage::Resume, [=] { setPaused(false); });
    hook(Stage::Quit, [this] { mApp->OnApplicationQuit(); });
}
