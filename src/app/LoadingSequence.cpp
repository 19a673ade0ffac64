#include "app/LoadingSequence.h"

#include "anim/CameraEffectManager.h"
#include "app/Match3Application.h"
#include "cloud/DownloadedConfig.h"
#include "core/BaseManager.h"
#include "core/CrashTracker.h"
#include "core/DB.h"
#include "core/FilterWord.h"
#include "core/FireBaseDimension.h"
#include "core/GA.h"
#include "core/GameEnviroment.h"
#include "core/GlobalVars.h"
#include "core/LogOut.h"
#include "economy/CurSkinPaymentInitor.h"
#include "economy/GameUserItemManager.h"
#include "economy/ItemTimeLimitManager.h"
#include "economy/LocalData.h"
#include "economy/PaymentManager.h"
#include "economy/SubscribeManager.h"
#include "engine/base/Errors.h"
#include "engine/base/Log.h"
#include "engine/services/Device.h"
#include "events/ActivityManager.h"
#include "events/ChasingManager.h"
#include "events/CollectionManager.h"
#include "events/FestivalManager.h"
#include "events/TimeStageManager.h"
#include "events/WinningStreak.h"
#include "leveldata/CapsConfig.h"
#include "levelui/AfterLevel.h"
#include "modes/LevelReports.h"
#include "modes/RiddleManager.h"
#include "modes/UnbookedWin.h"
#include "modes/UnplayedLevel.h"
#include "notices/VornicNotification.h"
#include "profile/LocalUser.h"
#include "rewards/ArchivementManager.h"
#include "rewards/DailyTasksManager.h"
#include "rewards/GiftBagManager.h"
#include "rewards/PetManager.h"
#include "rewards/PiggyManager.h"
#include "social/LevelCommentManager.h"
#include "social/RankManager.h"

namespace {

// In the background. A record that can't be read begins anew, so that there always is one.
void ReadStatistics() {
    const auto statistics = std::make_shared<StatisticsData>();
    BaseApplication::RunAsync(
        [statistics, text = StatisticsData::StoredText()] { *statistics = StatisticsData::FromJson(text); },
        engine::Free([statistics] {
            LocalUser::Current.GameStatistics = std::make_unique<StatisticsData>(std::move(*statistics));
        }));
}

void StartAnalytics() {
    CrashTracker::Track("InitAnalytics");
    CrashTracker::Track("AnalyticsCheck");
    CrashTracker::Track("AnalyticsUser");
    FireBaseDimension::state = 0;
    CrashTracker::Track("AnalyticsReady");
}

void FitToMemory() {
    constexpr int SmallMemory = 600;  // MB
    const int memory = engine::Device::MemoryMegabytes();
    engine::Log::Info("Sys Mem = " + std::to_string(memory));
    GlobalVars::LowMemMode = memory < SmallMemory || GameEnviroment::Instance().EffectLevel == 0;
    engine::Log::Info(std::string("GameEnviroment.Instance.EffectLevel = ") + (GlobalVars::LowMemMode ? "0" : "1"));
    if (!GlobalVars::LowMemMode) return;
    CrashTracker::Track("LowMemory");
    GA::LogEvent("Application:MemoryLow");
    GA::LogEvent("LowMemory");
}

void StartPayment() {
    CrashTracker::Track("InitPayment");
    CurSkinPaymentInitor::InitPayment();
    PaymentManager::GetInstance().Init(MakeStore(PurchaseMethod::Platform_IAP));
}

const std::string Version = LogOut::Keeps("ClientVersion"), LastVersion = LogOut::Keeps("LastClientVersion"),
                  VersionBefore = LogOut::Keeps("RollbackVersion");

// A new version begins without what an older one has downloaded.
void KeepClientVersion() {
    const int version = GameEnviroment::Instance().clientVersionNumber;
    engine::Log::Info("Cur client version = " + std::to_string(version) +
                      " Last client version = " + std::to_string(DB::GetInt(LastVersion)));
    const int stored = DB::GetInt(Version);
    if (stored == version) return;
    DB::SetInt(LastVersion, stored == 0 ? version : stored);
    DB::SetInt(VersionBefore, stored);
    DB::SetInt(Version, version);
    DownloadedConfig::Forget();
}

void LoadSettings() {
    CrashTracker::Track("LoadDownloadConfig");
    CapsConfig::Create();
}

void LoadProfile() {
    CrashTracker::Track("LoadLocalData");
    LocalData::Load();
}

// The player may have been called back by a message of the phone.
void FollowNotification() {
    NotificationManager& messages = *NotificationManager::Instance;
    const NotificationType type = messages.GetPushType();
    if (type == NotificationType::None) return;
    const std::string day = LevelReports::Number(GlobalVars::ServerTime().DayOfYear());
    const std::string number = std::to_string(static_cast<int>(type));
    GA::LogEvent({"PushBackClick:Day", day, "_", number});
    GA::LogEvent({"PushBackClick:Day", day});
    messages.RemovePushBackFlag();
}

// Where nobody sees them, so that the first blast of a level doesn't wait for the graphics card.
void WarmUpEffects() {
    constexpr float OffScreen = 10000;
    if (!GlobalVars::UseShaderEffects) return;
    engine::Log::Info("Cache shader effects...");
    CameraEffectManager::Singleton->AddShpereEffect(OffScreen, OffScreen);
    CameraEffectManager::Singleton->AddShockWavesEffect(OffScreen, OffScreen);
}

}  // namespace

std::vector<LoadingSequence::Step> LoadingSequence::Steps() const {
    Match3Application* const application = &m_application;
    // A fast start does without the back end and most features.
    const bool isFast = GameEnviroment::Instance().FastEnter;
    const auto table = [](void (CapsConfig::*load)()) {
        return engine::Free([load] { (CapsConfig::Instance.get()->*load)(); });
    };
    return {
        {1, {{"stored statistics", ReadStatistics}}},
        {5, {{"analytics", StartAnalytics}}},
        {7, {{"memory", FitToMemory}, {"payment", StartPayment}}},
        {15, {}},
        {20,
         {{"back end", engine::Free([=] { application->MakeCloud(); })},
          {"gift packs", [] { BaseManager::Create<GiftBagManager>(); }}},
         isFast},
        {26,
         {{"client version", KeepClientVersion},
          {"downloaded texts",
           [] {
               if (CloudStore::Instance != nullptr) CloudStore::Instance->Configuration().LoadDownloadConfig();
           }},
          {"texts", engine::Free([=] { application->LoadTexts(); })},
          {"settings", LoadSettings},
          {"gift bags", [] { CapsConfig::LoadOldGiftBag(); }},
          {"items", CapsConfig::LoadItems}}},
        {30,
         {{"profile", LoadProfile},
          {"messages for who comes back", [] { BaseManager::Create<VornicNotification>(); }},
          {"message that called", FollowNotification},
          {"hard scores", table(&CapsConfig::LoadHardScores)},
          {"first run", LocalData::CheckFirstRun},
          {"play time", engine::Free([=] { application->StartPlayTime(); })},
          {"login days", engine::Free([=] { application->RefreshAppLoginInfo(); })},
          {"social log-in", engine::Free([=] {
               if (!isFast) application->MakeSocialLogin();
           })}}},
        {40, {{"network", engine::Free([=] { application->TryToLogin(); })}}, isFast},
        {48,
         {{"first run's steps", [] { GlobalVars::InvokeStarterStep(StarterStep::GameInited); }},
          {"ads", engine::Free([=] { application->InitAdsAdapter(); })}}},
        {None,
         {{"big grids", CapsConfig::LoadBigGridsData},
          {"hard levels", CapsConfig::LoadHardLevel},
          {"difficulties", CapsConfig::LoadGameDifficultys},
          {"level list", table(&CapsConfig::LoadLevelMap)},
          {"pay scores", table(&CapsConfig::LoadPayScores)},
          {"failed times", table(&CapsConfig::LoadFailedTime)}}},
        {60,
         {{"start of managers", [] { CrashTracker::Track("InitManager"); }},
          {"riddles",
           [] {
               if (GameEnviroment::Instance().EnableRiddleStage) BaseManager::Create<RiddleManager>();
           }},
          {"activities", [] { BaseManager::Create<ActivityManager>(); }},
          {"achievements", [] { BaseManager::Create<ArchivementManager>(); }},
          {"stages that pay", [] { BaseManager::Create<TimeStageManager>(); }},
          {"piggy bank", [] { BaseManager::Create<PiggyManager>(); }},
          {"festivals", [] { BaseManager::Create<FestivalManager>(); }},
          {"collection", [] { BaseManager::Create<CollectionManager>(); }},
          {"treasure hunt", [] { BaseManager::Create<ChasingManager>(); }},
          {"winning streak", [] { BaseManager::Create<WinningStreak>(); }},
          {"timed items", [] { BaseManager::Create<ItemTimeLimitManager>(); }},
          {"comments", [] { BaseManager::Create<LevelCommentManager>(); }}},
         isFast},
        {64,
         {{"items of the player", [] { BaseManager::Create<GameUserItemManager>(); }},
          {"subscription", [] { BaseManager::Create<SubscribeManager>(); }},
          {"forbidden words", FilterWord::Create}}},
        {72,
         {{"pets", [] { BaseManager::Create<PetManager>(); }},
          {"ranks", [] { BaseManager::Create<RankManager>(); }},
          {"daily tasks", [] { BaseManager::Create<DailyTasksManager>(); }}},
         isFast},
        {80, {}},
        {82, {{"old messages", [] { NotificationManager::Instance->RemoveAllLocalNotifications(); }}}},
        {84, {{"effects", WarmUpEffects}}},
        {90, {{"gates of the map", CapsConfig::LoadBlockerDatas}, {"next stage", LocalData::OpenNextStage}}},
    };
}

engine::Routine LoadingSequence::Run() {
    CrashTracker::Track("LoadingRes");
    m_application.SetLoadingProgress(0);
    co_await engine::NextFrame();
    // A piece of work that fails costs only itself.
    for (const Step& step : Steps()) {
        if (step.isLeftOut) continue;
        for (const Work& work : step.works) engine::Guard(work.name, work.run);
        if (step.progress == None) continue;
        m_application.SetLoadingProgress(static_cast<float>(step.progress));
        co_await engine::NextFrame();
    }
    while (!IsReady()) co_await engine::NextFrame();
    engine::Guard("statistics", [this] { FinishStatistics(); });
    engine::Guard("level won in the last run", [] {
        if (const std::optional<LevelResult> win = UnbookedWin::Take()) AfterLevel::BookLate(*win);
    });
    UnbookedWin::Forget();
    engine::Guard("level that nobody has played", UnplayedLevel::Return);
    engine::Guard("what an earlier run has left untold", AfterLevel::HoldLateReward);
    m_application.SetLoadingProgress(98);
    co_await engine::NextFrame();
    engine::Guard("map state", [this] { m_application.ChangeState(StateEnum::Login); });
    m_application.SetLoadingProgress(100);
    co_await engine::NextFrame();
    m_application.FinishLoading();
    CrashTracker::Track("LoadingResEnd");
}

bool LoadingSequence::IsReady() const {
    const bool isCloudReady = CloudStore::Instance == nullptr || CloudStore::Instance->IsInitFinished();
    const bool areWordsReady = FilterWord::isInitFinished || GameEnviroment::Instance().FastEnter;
    return LocalUser::Current.GameStatistics != nullptr && !CapsConfig::IsLoading() && isCloudReady && areWordsReady;
}

void LoadingSequence::FinishStatistics() const {
    StatisticsData& statistics = *LocalUser::Current.GameStatistics;
    if (statistics.FinishedStage == 0) statistics.FinishedStage = LocalUser::Current.FinishedStageCount;
    statistics.Init();
    ArchivementManager::RefreshArchivement();
}
