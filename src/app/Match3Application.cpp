#include "app/Match3Application.h"

#include "anim/AgileManager.h"
#include "app/DemoState.h"
#include "app/LevelState.h"
#include "boardview/BoardViewRoom.h"
#include "core/Attribution.h"
#include "core/CrashTracker.h"
#include "core/DB.h"
#include "core/FireBaseDimension.h"
#include "core/GA.h"
#include "core/GameEnviroment.h"
#include "core/GameObjectPool.h"
#include "core/GlobalVars.h"
#include "core/ResourceManager.h"
#include "core/Timer.h"
#include "economy/CurSkinPaymentInitor.h"
#include "economy/EconomyEvents.h"
#include "economy/EconomyRoom.h"
#include "economy/GameUserItemManager.h"
#include "economy/HeartManager.h"
#include "economy/ItemTimeLimitManager.h"
#include "economy/LocalData.h"
#include "economy/PaymentManager.h"
#include "engine/base/Errors.h"
#include "engine/base/Log.h"
#include "engine/base/Time.h"
#include "engine/scene/Camera.h"
#include "engine/scene/Localization.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Templates.h"
#include "engine/services/Device.h"
#include "leveldata/CapsConfig.h"
#include "levelui/LevelUiRoom.h"
#include "map/MapRoom.h"
#include "map/VornicHudManager.h"
#include "profile/LocalUser.h"
#include "profile/ProfileRoom.h"
#include "rewards/PetManager.h"
#include "rewards/RewardsRoom.h"
#include "ui/WindowHelper.h"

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
    AgileManager::Reset();
    Singleton = nullptr;
}

void Match3Application::Init() {
    CrashTracker::SetUserId(GlobalVars::GetDeviceDigest);
    ReadRegistration();
    GlobalVars::cameraGame = CameraOf(engine::ScreenRoot::GameName);
    GlobalVars::cameraUI = CameraOf(engine::ScreenRoot::UiName);
    LoadTexts();
    StartRooms();
    MakeServices();
    AddSteps();
    GameEnviroment::Instance().ChannelName = GameEnviroment::Instance().GetChannelName();
    LogBuild();
    Load();
}

void Match3Application::ReadRegistration() {
    if (GlobalVars::RegDay == engine::DateTime()) GlobalVars::RegDay = GlobalVars::TimeNow();
    // With a clock that was set wrong, the registration may lie ahead.
    const double minutes = (GlobalVars::TimeNow() - GlobalVars::RegDay).TotalMinutes();
    GlobalVars::PlayMinutes = static_cast<int>(std::max(0.0, minutes));
}

// Texts that the language lacks are shown in English: the later line of a key wins.
void Match3Application::LoadTexts() {
    const std::string english = ResourceManager::FindBuiltInText("Localization", "En_Config/").value_or("");
    engine::Localization::Load(engine::Localization::Language(),
                               english + "\n" + ResourceManager::LoadTextFile("Localization"));
}

void Match3Application::StartRooms() {
    // In the order of the floors.
    constexpr std::unique_ptr<Room> (*Starts[])() = {StartProfile, StartEconomy, StartBoardView,
                                                     StartMap,     StartRewards, StartLevelUi};
    for (const auto start : Starts) m_rooms.push_back(start());
    m_flow.Take();
    EconomyEvents::ItemUsed.Add(Tied([](PurchasedItem item, int) { SubmitUseItemData(std::string(NameOf(item))); }));
}

void Match3Application::MakeServices() {
    m_windows = std::make_unique<UIWindowManager>();
    m_textTable = std::make_unique<TextTable>();
    m_overlay = std::make_unique<UIDrawer>();
    m_countDowns = std::make_unique<CountDownManager>();
    m_countDowns->Load();
    m_effects = std::make_unique<EffectManager>();
    AgileManager::Init();
    CameraEffectManager::BaseFOV = IsWideMode ? 23 : 28;
    CameraEffectManager::FocusFOV = IsWideMode ? 21 : 24;
    m_cameraEffects = std::make_unique<CameraEffectManager>();
}

void Match3Application::AddSteps() {
    WindowSteps.Add(Tied([this] { m_windows->Update(); }));
    WindowSteps.Add(Tied([this] { m_overlay->Update(); }));
    FrameSteps.Add(Tied([this] { m_cameraEffects->Update(); }));
    FrameSteps.Add(AgileManager::Update);
    FrameSteps.Add(Tied([this] { m_effects->Update(); }));
    FrameSteps.Add(FireBaseDimension::Update);
    FixedSteps.Add([] { ResourceManager::Singleton->Update(); });
    FixedSteps.Add(WindowHelper::Update);
    FixedSteps.Add([] { GameObjectPool::Instance().PoolUpdate(); });
    GameFixedSteps.Add([] { GameUserItemManager::Instance->Update(); });
    GameFixedSteps.Add([] {
        if (VornicHudManager::Instance != nullptr) VornicHudManager::Instance->FixedUpdate();
    });
    GameFixedSteps.Add(Tied([this] { m_countDowns->Update(); }));
    GameFixedSteps.Add(Tied([this] { SubmitResources(); }));
}

void Match3Application::LogBuild() const {
    const GameEnviroment& build = GameEnviroment::Instance();
    engine::Log::Info("ChannelName = " + build.ChannelName);
    engine::Log::Info("Sys Mem = " + std::to_string(engine::Device::MemoryMegabytes()));
    if (build.EditorChannel == Channel::Pontar) return;
    const auto& projects = GameEnviroment::InitAnalyticsProjects().At(build.CurSkin);
    if (const GameEnviroment::AnalyticsItem* project = projects.TryGet(build.EditorChannel))
        engine::Log::Info("Analytics project " + project->Name + " " + project->Id);
}

void Match3Application::Load() {
    CrashTracker::Track("LoadingRes");
    CrashTracker::Track("InitPayment");
    CurSkinPaymentInitor::InitPayment();
    PaymentManager::GetInstance().Init(std::make_unique<PayImplement>());
    LoadTables();
    LoadPlayer();
    StartPlayTime();
    RefreshAppLoginInfo();
    GlobalVars::InvokeStarterStep(StarterStep::GameInited);
    FireBaseDimension::state = 0;
    PrepareEffects();
    ChangeState(LevelState::HasChoice() ? StateEnum::Game : StateEnum::Login);
    GA::ResetCustomDimensions();
    GlobalVars::InitFinished = true;
    m_bLoadingFinished = true;
    CrashTracker::Track("LoadingResEnd");
}

void Match3Application::LoadTables() {
    CapsConfig::Create();
    CapsConfig::LoadItems();
    CapsConfig::LoadOldGiftBag();
    CapsConfig::LoadBigGridsData();
    CapsConfig::LoadGameDifficultys();
    CapsConfig::LoadHardLevel();
    CapsConfig::Instance->LoadBlockerDatas();
    CapsConfig::Instance->LoadLevelMap();
    CapsConfig::Instance->LoadFailedTime();
    CapsConfig::Instance->LoadHardScores();
    CapsConfig::Instance->LoadPayScores();
}

void Match3Application::LoadPlayer() {
    CrashTracker::Track("LoadLocalData");
    engine::Guard("stored profile", LocalData::Load);
    LocalData::CheckFirstRun();
    // A record that can't be read must not keep the player out.
    if (!engine::Guard("stored statistics",
                       [] { LocalUser::Current.InitStatisticsData(DB::GetString("GameStatistics")); }))
        LocalUser::Current.InitStatisticsData("");
    CrashTracker::Track("InitManager");
    BaseManager::Create<ItemTimeLimitManager>();
    BaseManager::Create<GameUserItemManager>();
    BaseManager::Create<PetManager>().InitStage2();
}

void Match3Application::PrepareEffects() {
    const engine::Object mask =
        engine::Templates::Instantiate("StartObjects/ColorMaskSprite", engine::Scene::FindAny("UIRoot/CenterAnchor"));
    if (mask) m_cameraEffects->SetColorMask(mask.Get<engine::Widget>());
    if (GameEnviroment::Instance().UseShaderEffects) {
        // Where nobody sees it, so that the first blast of a level doesn't wait for the graphics card.
        constexpr float OffScreen = 10000;
        engine::Log::Info("Cache shader effects...");
        m_cameraEffects->AddShpereEffect(OffScreen, OffScreen);
        m_cameraEffects->AddShockWavesEffect(OffScreen, OffScreen);
    }
}

// Every few seconds what was gained and spent is reported.
void Match3Application::SubmitResources() {
    constexpr double Interval = 5;
    if (engine::Time::SinceStart() - m_lastSubmitTime <= Interval) return;
    m_lastSubmitTime = engine::Time::SinceStart();
    GameUserItemManager::Instance->SubmitDataToAnalytics();
    PaymentManager::GetInstance().SubmitDataToAnalytics();
    HeartManager::SubmitDataToAnalytics();
    PetManager::Instance->SubmitDataToAnalytics();
}

std::unique_ptr<State> Match3Application::DoCreateState(StateEnum state) {
    if (state == StateEnum::Login) return std::make_unique<DemoState>();
    return std::make_unique<LevelState>();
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

void Match3Application::OnContinuousLogin(bool interrupt) {
    // Titles count the third and the seventh day.
    Attribution::Track("ContinuousLogin" + std::to_string(ContinuousLoginCount));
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
