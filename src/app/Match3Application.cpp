#include "app/Match3Application.h"

#include "ads/AdsRoom.h"
#include "anim/AgileManager.h"
#include "app/LevelState.h"
#include "app/MapState.h"
#include "app/UIDownloadProgress.h"
#include "app/UILogin.h"
#include "app/UISetting.h"
#include "boardview/BoardViewRoom.h"
#include "cloud/CloudRoom.h"
#include "core/Attribution.h"
#include "core/BackEnd.h"
#include "core/CrashTracker.h"
#include "core/DB.h"
#include "core/FireBaseDimension.h"
#include "core/GA.h"
#include "core/GameAudio.h"
#include "core/GameEnviroment.h"
#include "core/GameObjectPool.h"
#include "core/GlobalVars.h"
#include "core/ResourceManager.h"
#include "core/Timer.h"
#include "economy/EconomyEvents.h"
#include "economy/EconomyRoom.h"
#include "economy/GameUserItemManager.h"
#include "economy/HeartManager.h"
#include "economy/PaymentManager.h"
#include "editor/EditorRoom.h"
#include "engine/app/MainLoop.h"
#include "engine/base/Errors.h"
#include "engine/base/Log.h"
#include "engine/base/Time.h"
#include "engine/scene/Camera.h"
#include "engine/scene/Localization.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Templates.h"
#include "engine/services/Device.h"
#include "engine/services/KeyStore.h"
#include "engine/services/Resources.h"
#include "events/EventsRoom.h"
#include "leveldata/CapsConfig.h"
#include "levelui/LevelUiRoom.h"
#include "map/MapOffers.h"
#include "map/MapRoles.h"
#include "map/MapRoom.h"
#include "modes/ModesRoom.h"
#include "notices/NoticesRoom.h"
#include "notices/NotificationManager.h"
#include "profile/LocalUser.h"
#include "profile/PlayerRecord.h"
#include "profile/ProfileRoom.h"
#include "rewards/ArchivementManager.h"
#include "rewards/GiftBagManager.h"
#include "rewards/PetManager.h"
#include "rewards/RewardsRoom.h"
#include "social/RankManager.h"
#include "social/SocialRoom.h"
#include "tutorial/FtueManager.h"
#include "tutorial/TutorialRoom.h"
#include "ui/MapPopManager.h"
#include "ui/MapVisit.h"
#include "ui/UILoading.h"
#include "ui/UIMessageBox.h"
#include "ui/UIQuitConfirm.h"
#include "ui/WindowHelper.h"

namespace {

void AddOne(const std::string& counter) {
    DB::SetInt(counter, DB::GetInt(counter) + 1);
}

engine::Object CameraOf(const char* root) {
    const engine::Object object = engine::Scene::FindAny(root);
    return object ? object.Get<engine::ScreenRoot>()->ViewCamera->Owner() : engine::Object();
}

engine::Routine ReadLevel(std::string levelName) {
    co_await engine::NextFrame();
    engine::Templates::Get(levelName);
    engine::Log::Info("Loading complete");
    BaseApplication::BaseSingleton->mCurGameState->OnLoadLevel();
}

}  // namespace

Match3Application::Match3Application() {
    if (Singleton != nullptr) throw engine::Error("there is an application already");
    Singleton = this;
}

Match3Application::~Match3Application() {
    AgileManager::Reset();
    CapsConfig::Instance.reset();
    Singleton = nullptr;
}

void Match3Application::Init() {
    m_loadingPanel = std::make_unique<LoadingPanel>();
    UILoading::CoverScreen(true);
    CrashTracker::SetUserId(GlobalVars::GetDeviceDigest);
    ReadRegistration();
    GlobalVars::cameraGame = CameraOf(engine::ScreenRoot::GameName);
    GlobalVars::cameraUI = CameraOf(engine::ScreenRoot::UiName);
    if (GameEnviroment::Instance().TakeViedoMode)
        GlobalVars::cameraUI.Get<engine::Camera>()->Effects.push_back(
            engine::BloomEffect{.Intensity = 1.6f, .Threshold = 0.46f, .Spread = 0.43f});
    LoadTexts();
    StartRooms();
    MakeServices();
    MakeColorMask();
    AddSteps();
    FollowRecord();
    GameEnviroment::Instance().ChannelName = GameEnviroment::Instance().GetChannelName();
    LogBuild();
    StartCoroutine(m_loading.Run());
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
    const std::string& language = engine::Localization::Language();
    engine::Localization::Load(language, english + "\n" + ResourceManager::LoadTextFile("Localization") + "\n" +
                                             BackEnd::Current().DownloadedText(language).value_or(""));
}

void Match3Application::StartRooms() {
    // In the order of the floors.
    constexpr std::unique_ptr<Room> (*Starts[])() = {
        StartProfile, StartCloud,  StartEconomy, StartBoardView, StartMap,   StartTutorial, StartRewards,
        StartAds,     StartSocial, StartEvents,  StartNotices,   StartModes, StartEditor,   StartLevelUi};
    for (const auto start : Starts) m_rooms.push_back(start());
    UIWindowManager::AddClass<UIDownloadProgress>();
    UIWindowManager::AddClass<UILogin>();
    UIWindowManager::AddClass<UIQuitConfirm>();
    UIWindowManager::AddClass<UISetting>();
    m_flow.Take();
    m_notices.Take();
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

void Match3Application::MakeCloud() {
    m_cloudStore = std::make_unique<CloudStore>();
    m_login = std::make_unique<CloudLoginManager>();
    m_sync = std::make_unique<CloudSyncManager>();
    m_profileSync.Start();
}

void Match3Application::MakeColorMask() {
    const engine::Object mask =
        engine::Templates::Instantiate("StartObjects/ColorMaskSprite", engine::Scene::FindAny("UIRoot/CenterAnchor"));
    if (mask) m_cameraEffects->SetColorMask(mask.Get<engine::Widget>());
}

void Match3Application::AddSteps() {
    WindowSteps.Add(Tied([this] { m_windows->Update(); }));
    WindowSteps.Add(Tied([this] { m_overlay->Update(); }));

    FrameSteps.Add(Tied([this] { m_cameraEffects->Update(); }));
    FrameSteps.Add(AgileManager::Update);
    FrameSteps.Add(Tied([this] { m_effects->Update(); }));
    FrameSteps.Add(FireBaseDimension::Update);

    FrameSteps.Add(PlayerRecord::Update);
    FrameSteps.Add([] { GlobalVars::Ads().Update(); });
    FrameSteps.Add(FtueManager::Update);

    FixedSteps.Add([] { ResourceManager::Singleton->Update(); });
    FixedSteps.Add([] { PaymentManager::GetInstance().Update(); });
    FixedSteps.Add(WindowHelper::Update);
    FixedSteps.Add([] { GameObjectPool::Instance().PoolUpdate(); });

    GameFixedSteps.Add([] { GameUserItemManager::Instance->Update(); });
    GameFixedSteps.Add([] {
        if (CloudStore::Instance != nullptr) CloudStore::Instance->Update();
    });
    GameFixedSteps.Add(Tied([this] { m_notices.Update(); }));
    GameFixedSteps.Add(Tied([this] {
        if (m_socialLogin != nullptr) m_socialLogin->Update();
    }));
    GameFixedSteps.Add([] {
        if (VornicHudManager::Instance != nullptr) VornicHudManager::Instance->FixedUpdate();
    });
    GameFixedSteps.Add([] {
        if (GiftBagManager::Instance != nullptr && GiftBagManager::Active()) GiftBagManager::Instance->Update();
    });
    GameFixedSteps.Add([] {
        if (RankManager::Instance != nullptr) RankManager::Instance->Update();
    });
    GameFixedSteps.Add(Tied([this] { m_countDowns->Update(); }));
    GameFixedSteps.Add(Tied([this] { SubmitResources(); }));
    GameFixedSteps.Add(Tied([this] { FollowDay(); }));
    GameFixedSteps.Add(Tied([this] { FollowStore(); }));
    GameFixedSteps.Add(Tied([this] { InitAds(); }));
}

// Whoever keeps or shows what belongs to the player, but for the managers.
void Match3Application::FollowRecord() {
    PlayerRecord::WasRead.Add(Tied([this] { RefreshAppLoginInfo(); }));
    PlayerRecord::WasReplaced.Add(Tied([this] {
        m_countDowns->Load();
        MapPopManager::ClearMapPopWindow();
        MapOffers::Forget();
        MapVisit::BeginAnew();
        MapTutorials::Current().Forget();
        m_notices.Forget();
        ArchivementManager::RefreshArchivement();
        if (MapController::Instance != nullptr) MapController::Instance->BeginAnew();
        if (GlobalVars::CurAppFlow() == TAppFlow::Map) m_flow.ShowDueStory();
    }));
    PlayerRecord::HasChanged.Add(Tied([this] {
        if (MapController::Instance != nullptr) MapController::Instance->RefreshMapStages();
        if (VornicHudManager::Instance != nullptr) VornicHudManager::Instance->ShowRecord();
        m_windows->ShowRecord();
    }));
}

void Match3Application::LogBuild() const {
    const GameEnviroment& build = GameEnviroment::Instance();
    engine::Log::Info("ChannelName = " + build.ChannelName);
    if (build.EditorChannel == Channel::Pontar) return;
    const auto& projects = GameEnviroment::InitAnalyticsProjects().At(build.CurSkin);
    if (const GameEnviroment::AnalyticsItem* project = projects.TryGet(build.EditorChannel))
        engine::Log::Info("Analytics project " + project->Name + " " + project->Id);
}

void Match3Application::SetLoadingProgress(float progress) {
    if (m_loadingPanel) m_loadingPanel->SetProgress(progress);
}

void Match3Application::FinishLoading() {
    engine::Guard("first screen", [this] { m_flow.ShowFirstScreen(); });
    if (PetManager::Instance != nullptr) engine::Guard("pets", [] { PetManager::Instance->InitStage2(); });
    GA::ResetCustomDimensions();
    m_bLoadingFinished = true;
}

// The player goes on from what he has won on another device. That nothing can be stored he hears once, as soon as
// nothing else is in the way.
void Match3Application::FollowStore() {
    if (engine::KeyStore::Current().HasOther())
        PlayerRecord::Replace([this] {
            engine::KeyStore::Current().TakeOther();
            StartPlayTime();
        });
    if (m_hasStoreFailed || !engine::KeyStore::Current().HasFailed()) return;
    m_hasStoreFailed = true;
    const auto isIdle = [this] {
        const TAppFlow flow = GlobalVars::CurAppFlow();
        return engine::KeyStore::Current().HasFailed() && GlobalVars::InitFinished && !GlobalVars::IsLoading &&
               mCurGameState->GetPopUpWindow() == nullptr && (flow == TAppFlow::LoginScreen || flow == TAppFlow::Map);
    };
    Timer::AddDelayFunc(Tied(isIdle),
                        [] { UIMessageBox::Show(engine::Localization::Get("ProgressNotStored"), false); });
}

void Match3Application::RemoveLoadingPanel() {
    if (m_loadingPanel == nullptr || std::exchange(m_panelFades, true)) return;
    const auto isReady = [now = engine::Time::FrameCount()] { return UILoading::IsScreenReady(now); };
    Timer::AddDelayFunc(engine::Free(isReady), Tied([this] {
                            UILoading::CoverScreen(false);
                            m_loadingPanel->FadeOut();
                            Timer::AddDelayFunc(LoadingPanel::FadeTime, Tied([this] {
                                                    m_loadingPanel = nullptr;
                                                    engine::Resources::ReleaseUnused();
                                                }));
                        }));
}

// Before the first screen, only the loading panel moves.
void Match3Application::DoUpdate() {
    if (LoadingFinished())
        BaseApplication::DoUpdate();
    else
        m_loadingPanel->TurnHead();
}

// Every few seconds what was gained and spent is reported.
void Match3Application::SubmitResources() {
    constexpr double Interval = 5;
    if (engine::Time::SinceStart() - m_lastSubmitTime <= Interval) return;
    m_lastSubmitTime = engine::Time::SinceStart();
    GameUserItemManager::Instance->SubmitDataToAnalytics();
    PaymentManager::GetInstance().SubmitDataToAnalytics();
    HeartManager::SubmitDataToAnalytics();
    if (PetManager::Instance != nullptr) PetManager::Instance->Points.SubmitDataToAnalytics();
}

// Midnight comes also while nobody leaves the game, as on a desktop.
void Match3Application::FollowDay() {
    if (!GlobalVars::InitFinished || !m_dayChecks.IsDue()) return;
    FollowLoginDay();
    m_profileSync.FollowDay();
}

void Match3Application::InitAdsAdapter() {
    CrashTracker::Track("InitAdsAdapter");
    m_ads = MakeAds();
}

void Match3Application::InitAds() {
    if (m_initAds || !BackEnd::Current().IsReachable()) return;
    m_initAds = true;
    CrashTracker::Track("AdsInit");
    GlobalVars::Ads().Init();
    CrashTracker::Track("AdsInitEnd");
}

std::unique_ptr<State> Match3Application::DoCreateState(StateEnum state) {
    if (state == StateEnum::Login) return std::make_unique<MapState>();
    return std::make_unique<LevelState>();
}

void Match3Application::OnApplicationPause(bool bPause) {
    BaseApplication::OnApplicationPause(bPause);
    if (bPause) {
        GlobalVars::Ads().OnPause();
        StatisticsData::Save();
        if (m_socialLogin != nullptr) m_socialLogin->OnPause();
        KeepMessages();
    } else {
        constexpr double MusicFade = 0;
        if (m_socialLogin != nullptr) m_socialLogin->OnResume();
        if (GlobalVars::InitFinished) m_profileSync.FollowReturn();
        // Under an ad the game stays silent.
        if (!engine::MainLoop::StandsStill()) GameAudio::UnPause(MusicFade);
        GlobalVars::Ads().OnResume();
    }
}

void Match3Application::OnApplicationQuit() {
    BaseApplication::OnApplicationQuit();
    if (!GlobalVars::InitFinished) return;
    // Whoever has logged out leaves nothing behind.
    if (LocalUser::Current.GameStatistics != nullptr) {
        engine::Guard("hearts at the end", [this] { CountUnusedHearts(); });
        KeepMessages();
        StatisticsData::Save();
    }
    GlobalVars::Ads().SDKExit();
}

// A phone's player leaves with the home key, and the game may end without a word.
void Match3Application::KeepMessages() const {
    if (GlobalVars::InitFinished && GlobalVars::UsePush == 1)
        engine::Guard("message for the way back", [] { NotificationManager::Instance->PushNotification(); });
}

// Whoever leaves without a heart may have had a way to go on.
void Match3Application::CountUnusedHearts() const {
    if (HeartManager::HeartCount > 0) return;
    LocalUser& user = LocalUser::Current;
    user.ChangePayScore(PayScores::NoHeartQuit);
    const GameUserItemManager& items = *GameUserItemManager::Instance;
    if (items.GetItemCount(PurchasedItem::Item_AddOneHeart) > 0 || items.GetItemCount(PurchasedItem::Item_Hearts) > 0)
        ++user.GameStatistics->DontUseHeartItemWhenNoHeart;
    else if (CapsConfig::GetItemPrice(PurchasedItem::Item_AddOneHeart) < PaymentManager::GetInstance().Coins())
        ++user.GameStatistics->DontUseGoldWhenNoHeart;
}

void Match3Application::OnLoginDayChange(int sapceDays) {
    LocalUser::ForgetEveryDayFlags();
}
void Match3Application::OnTodayLogin() {
    AddOne("OpenGameCount");
}

void Match3Application::OnContinuousLogin(bool interrupt) {
    // Titles count the third and the seventh day.
    Attribution::Track("ContinuousLogin" + std::to_string(ContinuousLoginCount));
}

void Match3Application::LoadLevel(const std::string& levelName) {
    StartCoroutine(ReadLevel(levelName));
}

std::string Match3Application::GetStreamingAssetsPath() {
    const std::string path =
        "jar:file://" + engine::Templates::Folder().parent_path().parent_path().string() + "!/assets";
    engine::Log::Info("**************base_path=" + path);
    return path;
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
