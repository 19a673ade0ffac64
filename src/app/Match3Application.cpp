#include "app/Match3Application.h"

#include "app/DemoState.h"
#include "app/LevelState.h"
#include "core/CrashTracker.h"
#include "core/DB.h"
#include "core/FireBaseDimension.h"
#include "core/GA.h"
#include "core/GameEnviroment.h"
#include "core/GameFacts.h"
#include "core/GameObjectPool.h"
#include "core/GlobalVars.h"
#include "core/ResourceManager.h"
#include "engine/base/Errors.h"
#include "engine/base/Log.h"
#include "engine/scene/Camera.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Templates.h"
#include "engine/services/Device.h"
#include "leveldata/CapsConfig.h"

namespace {

void AddOne(const std::string& counter) {
    DB::SetInt(counter, DB::GetInt(counter) + 1);
}

engine::Object CameraOf(const char* root) {
    const engine::Object object = engine::Scene::FindAny(root);
    return object ? object.Get<engine::ScreenRoot>()->ViewCamera->Owner() : engine::Object();
}

}  // namespace

Match3Application::Match3Application() {
    if (Singleton != nullptr) throw engine::Error("there is an application already");
    Singleton = this;
}

Match3Application::~Match3Application() {
    GameFacts::GameStatistics = [] { return nullptr; };
    Singleton = nullptr;
}

void Match3Application::Init() {
    CrashTracker::SetUserId(GlobalVars::GetDeviceDigest());
    ReadRegistration();
    GlobalVars::cameraGame = CameraOf(engine::ScreenRoot::GameName);
    GlobalVars::cameraUI = CameraOf(engine::ScreenRoot::UiName);

    m_textTable = std::make_unique<TextTable>();
    m_countDowns = std::make_unique<CountDownManager>();
    m_countDowns->Load();
    AddSteps();

    GameEnviroment& build = GameEnviroment::Instance();
    build.ChannelName = build.GetChannelName();
    engine::Log::Info("ChannelName = " + build.ChannelName);
    engine::Log::Info("Sys Mem = " + std::to_string(engine::Device::MemoryMegabytes()));
    LogAnalyticsProject();
    Load();
}

void Match3Application::LogAnalyticsProject() const {
    const GameEnviroment& build = GameEnviroment::Instance();
    if (build.EditorChannel == Channel::Pontar) return;
    const auto& projects = GameEnviroment::InitAnalyticsProjects().At(build.CurSkin);
    if (const GameEnviroment::AnalyticsItem* project = projects.TryGet(build.EditorChannel))
        engine::Log::Info("Analytics project " + project->Name + " " + project->Id);
}

void Match3Application::AddSteps() {
    FrameSteps.Add(FireBaseDimension::Update);
    FixedSteps.Add([] { ResourceManager::Singleton->Update(); });
    FixedSteps.Add([] { GameObjectPool::Instance().PoolUpdate(); });
    GameFixedSteps.Add([this] { m_countDowns->Update(); });
}

void Match3Application::ReadRegistration() {
    const std::string key = "RegDay";
    if (!DB::HasKey(key)) DB::SetLong(key, GlobalVars::TimeNow().Ticks);
    const engine::DateTime registered{DB::GetLong(key)};
    GlobalVars::PlayMinutes = static_cast<int>((GlobalVars::TimeNow() - registered).TotalMinutes());
}

void Match3Application::ReadSoundSwitches() {
    if (!DB::HasKey("Music")) {
        DB::SetInt("Music", 1);
        DB::SetInt("SFX", 1);
    }
    GlobalVars::UseMusic = DB::GetInt("Music") == 1;
    GlobalVars::UseSFX = DB::GetInt("SFX") == 1;
}

void Match3Application::Load() {
    CrashTracker::Track("LoadingRes");
    // A record that can't be read must not keep the player out.
    engine::Guard("stored statistics",
                  [this] { m_statistics = StatisticsData::FromJson(DB::GetString("GameStatistics")); });
    m_statistics.Init();
    GameFacts::GameStatistics = [this] { return &m_statistics; };

    CapsConfig::Create();
    CapsConfig::LoadBigGridsData();
    CapsConfig::LoadGameDifficultys();
    CapsConfig::LoadHardLevel();
    CapsConfig::Instance->LoadLevelMap();
    CapsConfig::Instance->LoadFailedTime();
    CapsConfig::Instance->LoadHardScores();
    ReadSoundSwitches();
    StartPlayTime();
    RefreshAppLoginInfo();
    GlobalVars::InvokeStarterStep(StarterStep::GameInited);
    FireBaseDimension::state = 0;

    ChangeState(LevelState::HasChoice() ? StateEnum::Game : StateEnum::Login);
    GA::ResetCustomDimensions();
    GlobalVars::InitFinished = true;
    m_bLoadingFinished = true;
    CrashTracker::Track("LoadingResEnd");
}

std::unique_ptr<State> Match3Application::DoCreateState(StateEnum state) {
    if (state == StateEnum::Login) return std::make_unique<DemoState>();
    return std::make_unique<LevelState>(engine::Templates::Folder().parent_path() / "config" / "AnimationLengths.txt");
}

void Match3Application::OnApplicationPause(bool bPause) {
    BaseApplication::OnApplicationPause(bPause);
    if (bPause) StatisticsData::Save();
}

void Match3Application::OnApplicationQuit() {
    BaseApplication::OnApplicationQuit();
    if (GlobalVars::InitFinished) StatisticsData::Save();
}

void Match3Application::OnLoginDayChange(int sapceDays) {
    DB::DeleteKey("EveryDayFlag");
}
void Match3Application::OnTodayLogin() {
    AddOne("OpenGameCount");
}

void Match3Application::ExceptionProcessor(const std::exception& exception) {
    engine::Log::Error(std::string("[Application Update] ") + exception.what());
}

void Match3Application::SubmitUseItemData(const std::string& itemName) {
    if (itemName == "None")
        engine::Log::Error("Item None");
    else
        AddOne("UsedItemCount");
}
