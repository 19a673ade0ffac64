/*
 * Decides whether the level that just ended was won, and with how many stars, then enters that in
 * the player's saved progress. Book hands a stage or a festival level to a Booking, which takes
 * the win or the loss path and uploads the user data at the end. Other levels get their outcome
 * without any entry. Reports run through Tell, so that their failure doesn't stop the booking.
 * Much depends on order, as the old stars and the statistics are read before they are replaced.
 */
#include "levelui/LevelResult.h"

#include <algorithm>

#include "core/Analytics.h"
#include "core/Attribution.h"
#include "core/BackEnd.h"
#include "core/FireBaseDimension.h"
#include "core/GA.h"
#include "core/GameEnviroment.h"
#include "core/GlobalVars.h"
#include "core/Stored.h"
#include "core/Timer.h"
#include "economy/GameUserItemManager.h"
#include "economy/HeartManager.h"
#include "economy/SubscribeManager.h"
#include "engine/base/Errors.h"
#include "engine/base/Log.h"
#include "events/EventsInLevel.h"
#include "events/FestivalManager.h"
#include "leveldata/CapsConfig.h"
#include "leveldata/WeightPlus.h"
#include "map/MapController.h"
#include "play/GameLogic.h"
#include "profile/LocalUser.h"
#include "rewards/DailyTasksManager.h"
#include "rewards/UIGiftGuide.h"

namespace {

using Statistics = StatisticsData::StageStatistics;

// Losses in a row, over all stages and festival levels that are booked. A win sets it back to 0.
Stored<int> s_continuousFailCount{"ContinuousFailCount"};
Stored<engine::DateTime> s_passStageTime{"PassStageTime"};  // when the newest stage opened

// "NormalStage007".
std::string NameOfStage(int stage) {
    const std::string number = std::to_string(stage);
    // Sizes are unsigned, so the length is checked before the subtraction: 1234 would otherwise
    // ask for a huge number of zeros. Stage 42 gives one zero.
    return "NormalStage" + std::string(number.size() < 3 ? 3 - number.size() : 0, '0') + number;
}

std::string_view NameOf(TGameFailReason reason) {
    // Indexed by the value of the reason, so the names must keep the order of the enum and a new
    // reason needs a name here.
    constexpr std::string_view Names[] = {"None",      "ScoreNotEnough", "TimeBombIsBombed",
                                          "StepLimit", "CanNotRestore",  "StepLimitAndTimeBombIsBombed",
                                          "QuitBySelf"};
    return Names[static_cast<int>(reason)];
}

// A report or an event that fails must not cost the player anything.
template <typename Listener>
void Tell(const Listener& listener) {
    engine::Guard("news of a level's outcome", listener);
}

// Books one outcome. Stage, festival and user are picked up when it is made, so it must be made
// while the globals still describe the level that was played.
class Booking {
public:
    explicit Booking(Statistics& statistics) : m_statistics(statistics) {}

    LevelResult Run() {
        m_statistics.EndPlay();
        const LevelResult result = Outcome();
        if (result.IsWon)
            BookWin(result.Stars);
        else
            BookLoss();
        // The upload comes after the booking, so that it carries the new stars, stages and
        // counters.
        BackEnd::Current().UploadUserData();
        return result;
    }

    static LevelResult Outcome() {
        const GameLogic& logic = *GameLogic::Singleton;
        if (!logic.IsStageFinish() || logic.GetFailReason() != TGameFailReason::None) return {};
        const auto& scores = GlobalVars::CurStageData->StarScore;
        // Counts the star scores that were reached: with 1000, 2000 and 3000, a progress of 2500
        // gives 2. A win below the first of them still gets one star.
        const auto reached = std::ranges::count_if(scores, [&](int score) { return logic.GetProgress() >= score; });
        return {true, std::max(1, static_cast<int>(reached))};
    }

private:
    // The stage that was played, and what the player had reached in it before.
    const int m_stage = GlobalVars::CurStageNum;
    // Read from the user at the time of the call, so after the new stars are stored it returns
    // those. Stages count from 1 and the list from 0.
    int StarsBefore() const { return m_user.StageStars[static_cast<size_t>(m_stage - 1)]; }

    void BookLoss();
    void CountFailure(TGameFailReason reason);
    void BookWin(int stars);
    void OpenNextStage();
    void EndPurchaseTest();
    void ReportFailure() const;
    void ReportFirstClear() const;
    std::vector<FireBaseDimension::Parameter> Details(double playCount, double coins, int usedItems) const;

    FestivalActivity* const m_festival = FestivalManager::Playing();
    LocalUser& m_user = LocalUser::Current;
    Statistics& m_statistics;
    // Must stay above the run's statistics, which are initialised from it.
    GameLogic& m_logic = *GameLogic::Singleton;
    const GameRuntimeStatistics& m_run = m_logic.RuntimeStatistics();
};

void Booking::BookLoss() {
    Tell([this] { ReportFailure(); });
    s_continuousFailCount += 1;
    CountFailure(m_logic.GetFailReason());
    WeightPlus::Instance().SaveFailInfo(m_stage);
    // A festival takes a loss in its own way, so the offer for a player without hearts belongs to
    // the road. The two subscription calls below are made for both.
    if (m_festival != nullptr)
        m_festival->LevelFail();
    else if (HeartManager::HeartCount < 1)
        FestivalOffer::Current().LoginPush();
    if (HeartManager::HeartCount < 1) SubscribeManager::Instance->PushWhenNoHeart();
    SubscribeManager::Instance->PushWhenFail(m_stage);
    // A level left without a move is booked as a loss but sends no details.
    if (m_run.useStep == 0) return;
    Tell([this] {
        auto details = Details(m_statistics.QuitCount + m_statistics.GetFailCount(),
                               std::abs(m_run.startCoins - m_run.endCoins), m_run.useItemCount);
        std::ranges::rotate(details.begin() + 1, details.begin() + 2, details.end());  // the tries come last here
        FireBaseDimension::LogEvent("NormalStage_Faile", details);
    });
}

void Booking::CountFailure(TGameFailReason reason) {
    static constexpr std::pair<TGameFailReason, int Statistics::*> Counters[] = {
        {TGameFailReason::StepLimit, &Statistics::FaileCount},
        {TGameFailReason::TimeBombIsBombed, &Statistics::FaileCount1},
        {TGameFailReason::StepLimitAndTimeBombIsBombed, &Statistics::FaileCount2},
        {TGameFailReason::ScoreNotEnough, &Statistics::FaileCount3},
        {TGameFailReason::CanNotRestore, &Statistics::FaileCount4}};
    // Giving up raises none of the failure counters here.
    if (reason == TGameFailReason::QuitBySelf) return;
    // Once moves were added to the run, the loss goes to a counter of its own whatever the reason
    // was, and to no other.
    if (m_run.addStepCount != 0) {
        ++m_statistics.FaileCount5;
        return;
    }
    for (const auto& [of, counter] : Counters)
        if (of == reason) ++(m_statistics.*counter);
}

void Booking::BookWin(int stars) {
    s_continuousFailCount = 0;
    SubscribeManager::Instance->StageFailNumber = 0;
    ++m_statistics.WinCount;
    EventsInLevel::BookWin(m_stage);
    WeightPlus::Instance().LogWin();
    // A festival win ends here: stages, stars, scores and the stage's statistics stay as they are.
    if (m_festival != nullptr) return m_festival->LevelWon(stars);
    HeartManager::ExitStageRecoverHeart();
    if (m_stage == 1) GlobalVars::InvokeStarterStep(StarterStep::Stage1Win);
    // Taken before OpenNextStage, which may raise it. Otherwise a win of the newest stage would
    // look like a replay and miss the daily task.
    const int newest = m_user.StageAvailableCount;
    if (m_stage == newest || newest == CapsConfig::TotalStageCount)
        Tell([] { DailyTasksManager::CheckTask(DailyTask::CompleteLevels2Times); });
    OpenNextStage();

    const auto place = static_cast<size_t>(m_stage - 1);
    // The first clear has to be reported before the stars are stored, since having none is what
    // marks it, and before the statistics are reset, since the number of tries comes from them.
    if (StarsBefore() == 0) Tell([this] { ReportFirstClear(); });
    if (stars > StarsBefore()) {
        // Just the gain is added: 3 stars after 2 raise the total by 1. The total comes first,
        // because storing the stars changes what StarsBefore returns.
        m_user.TotalStar += stars - StarsBefore();
        m_user.StageStars.Set(place, stars);
    }
    if (m_logic.GetProgress() > m_user.StageScores[place]) m_user.StageScores.Set(place, m_logic.GetProgress());
    m_statistics.Reset();
    if (MapController::Instance != nullptr) Tell([this] { MapController::Instance->RefreshStage(m_stage); });
}

// A win of the newest stage opens the next one. Where a gate follows, that waits until the gate is open.
void Booking::OpenNextStage() {
    // Winning an older stage again opens nothing.
    if (m_stage != m_user.StageAvailableCount) return;
    if (GameEnviroment::Instance().ABTestIncreaseIAP && m_user.IAPTest_HideAd) EndPurchaseTest();
    m_user.FinishStage(m_stage);
    if (m_stage >= CapsConfig::TotalStageCount) return Tell(EventsInLevel::StageOpened);
    // The count of open stages stays as it is at a gate, so winning this stage again comes through
    // here once more.
    if (CapsConfig::IsNextToBlocker(m_stage)) {
        m_user.NeedMoveHeadToNextStage.Assume(1);
        return;
    }
    m_user.StageAvailableCount += 1;
    s_passStageTime = GlobalVars::TimeUtcNow();
    m_user.NeedMoveHeadToNextStage = 1;
    if (UIGiftGuide::IsRunning()) Tell(UIGiftGuide::SetGiftGuidProgress);
    Tell(EventsInLevel::StageOpened);
    if (!GameEnviroment::Instance().BirdFlyAnimation) return;
    const MapController* map = MapController::Instance;
    // The count was raised above, so without a map a 2 means that stage 1 was just won for the
    // first time.
    const bool isNewArea = map != nullptr ? map->IsAreaFirstStage() : m_user.StageAvailableCount == 2;
    if (isNewArea) GlobalVars::NeedPlayArearTip = 1;
}

// Players of the group without ads leave it once they have lost without ever spending a coin.
void Booking::EndPurchaseTest() {
    const std::tuple<int, int, int> checks[] = {{15, m_user.IAPTest_UseCoinsIn1_15, m_user.IAPTest_FailedCount1_15},
                                                {30, m_user.IAPTest_UseCoinsIn16_30, m_user.IAPTest_FailedCount16_30}};
    for (const auto& [stage, coinsUsed, failures] : checks) {
        if (stage != m_stage) continue;
        // At stage 15 with no coins used, 2 losses end the test and no loss keeps the player in
        // it. Having used coins keeps the player in it too. The second row does the same at stage
        // 30.
        if (coinsUsed != 0 || failures < 1)
            Tell([stage = stage] { GA::LogEvent("IAPTest:Pass" + std::to_string(stage) + "WithHideAD"); });
        else
            m_user.IAPTest_HideAd = false;
    }
}

void Booking::ReportFailure() const {
    GA::LogResource(GA::Flow::Sink, "Heart", 1, "GameEnd", "Heart");
    // The lost heart is reported for any loss, but the failed stage just until it has been won
    // once.
    if (!GameEnviroment::Instance().EnableGA || StarsBefore() != 0) return;
    GA::LogStage(GA::Status::Fail, NameOfStage(m_stage), std::string(NameOf(m_logic.GetFailReason())),
                 m_run.useItemCount > 0 ? "UseItem" : "UnUseItem");
}

std::vector<FireBaseDimension::Parameter> Booking::Details(double playCount, double coins, int usedItems) const {
    const auto seconds = static_cast<int64_t>(Timer::GetSysTimeSinceStartUp() - m_run.startPlayTime);
    // Time and tries must stay the first two entries: the report of a loss moves the second one to
    // the end by its position.
    return {{"StageTime", seconds},
            {"PlayCount", playCount},
            {"CostCoins", coins},
            {"Coins", int64_t{m_user.Coins}},
            {"UseItemCount", int64_t{usedItems}},
            {"ItemCount", int64_t{GameUserItemManager::Instance->GetNormalItemCount()}},
            {"WatchAdsCount", int64_t{m_run.watchAdsCount}}};
}

void Booking::ReportFirstClear() const {
    // The win itself is the last try, so 2 quits and 3 losses make 6.
    const int tries = m_statistics.QuitCount + m_statistics.GetFailCount() + 1;
    // Cuts the padded number out of the name, such as 007, while the name below has it without
    // zeros, as NormalStage7.
    const std::string number = NameOfStage(m_stage).substr(std::string_view("NormalStage").size());
    if (m_run.endPaymentCount > m_run.startPaymentCount)
        GA::LogEvent("NormalStage:Payments:" + number, m_run.endPayments - m_run.startPayments);
    if (m_statistics.CostCoins > 0)
        GA::LogEvent("NormalStage:CostCoins:" + number, static_cast<float>(m_statistics.CostCoins));
    GA::LogEvent("NormalStage:WinRate:" + number, static_cast<float>(tries));

    const std::string plain = "NormalStage" + std::to_string(m_stage);
    FireBaseDimension::LogEvent("NormalStage_Complete", Details(tries, m_statistics.CostCoins, m_run.addStepCount));
    FireBaseDimension::LogEvent("level_up", {{"character", plain}, {"level", int64_t{m_stage}}});
    // Stages 1 and 8 and the tens up to 100 get an event with their own name, which makes 12 of
    // them.
    if (m_stage == 1 || m_stage == 8 || (m_stage % 10 == 0 && m_stage <= 100)) FireBaseDimension::LogEvent(plain);
    Attribution::Track(plain);
    if (m_stage == 8) Analytics::Social->LogEvent("fb_mobile_tutorial_completion");
    if (m_stage == 20) Analytics::Social->LogEvent("fb_mobile_level_achieved", {{"fb_level", int64_t{m_stage}}});
}

}  // namespace

bool LevelResult::IsStage() {
    // The app flow can be that of a normal level during a festival too, so the festival is asked
    // for separately.
    return GlobalVars::CurStageNum > 0 && GlobalVars::CurAppFlow() == TAppFlow::GameMode_Normal &&
           FestivalManager::Playing() == nullptr;
}

// To be called once for a finished level, while its GameLogic still exists: a second call would
// book another win or loss.
LevelResult LevelResult::Book() {
    // A level from a file is no stage of the road.
    if (!IsStage() && FestivalManager::Playing() == nullptr) return Booking::Outcome();
    if (LocalUser::Current.GameStatistics == nullptr) {
        // The player still sees the right result, but stars, stages and losses are not entered.
        engine::Log::Error("LocalUser.Current.GameStatistics == null");
        return Booking::Outcome();
    }
    return Booking(LocalUser::Current.GameStatistics->GetStageStatistics()).Run();
}
