/*
 * Books the end of a level into the player's record. Book asks the current LevelKind whether it is
 * booked at all, then takes one of two paths: a run goes to the kind alone, while other levels
 * first end their play in the stage statistics and then pass through BookWin or BookLoss, which
 * change counters, hearts, offers and tasks around the kind's own booking. Both paths end by
 * forgetting the unbooked win and uploading the user's data. The order within each path matters,
 * since later steps read counters that earlier ones have changed.
 */
#include "modes/LevelBooking.h"

#include <algorithm>

#include "cloud/UICloudConnect.h"
#include "core/BackEnd.h"
#include "core/GA.h"
#include "core/GlobalVars.h"
#include "core/StatisticsData.h"
#include "economy/HeartManager.h"
#include "economy/SubscribeManager.h"
#include "engine/base/Errors.h"
#include "engine/base/Log.h"
#include "events/EventsInLevel.h"
#include "leveldata/CapsConfig.h"
#include "leveldata/WeightPlus.h"
#include "map/MapRoles.h"
#include "modes/LevelReports.h"
#include "modes/UnbookedWin.h"
#include "play/LevelKind.h"
#include "profile/LocalUser.h"
#include "rewards/DailyTasksManager.h"

namespace {

using Statistics = StatisticsData::StageStatistics;

// The reason's numeric value is the index, so the names must stand in the order of
// TGameFailReason, and a new reason needs its name at the same place.
std::string_view NameOf(TGameFailReason reason) {
    constexpr std::string_view Names[] = {"None",      "ScoreNotEnough", "TimeBombIsBombed",
                                          "StepLimit", "CanNotRestore",  "StepLimitAndTimeBombIsBombed",
                                          "QuitBySelf"};
    return Names[static_cast<int>(reason)];
}

// Raises one counter at most. A loss with added steps goes to FaileCount5 whatever its reason was,
// so StepLimit with an addStepCount of 0 raises FaileCount, and with 5 it raises FaileCount5
// instead. A reason without a row in the table, such as None, counts nowhere.
void CountFailure(Statistics& statistics, const LevelResult& result) {
    static constexpr std::pair<TGameFailReason, int Statistics::*> Counters[] = {
        {TGameFailReason::StepLimit, &Statistics::FaileCount},
        {TGameFailReason::TimeBombIsBombed, &Statistics::FaileCount1},
        {TGameFailReason::StepLimitAndTimeBombIsBombed, &Statistics::FaileCount2},
        {TGameFailReason::ScoreNotEnough, &Statistics::FaileCount3},
        {TGameFailReason::CanNotRestore, &Statistics::FaileCount4}};
    if (result.Reason == TGameFailReason::QuitBySelf) return;
    if (result.Run.addStepCount != 0) {
        ++statistics.FaileCount5;
        return;
    }
    for (const auto& [of, counter] : Counters)
        if (of == result.Reason) ++(statistics.*counter);
}

// Until the level has been won once.
void ReportFailure(const LevelKind& kind, const LevelResult& result) {
    // The heart is logged ahead of the checks, so that the stars or a missing report name hold
    // back the stage report only.
    GA::LogResource(GA::Flow::Sink, "Heart", 1, "GameEnd", "Heart");
    if (!GA::IsHeard() || kind.ReportName().empty() || kind.Stars() != 0) return;
    GA::LogStage(GA::Status::Fail, LevelReports::NameOfLevel(), std::string(NameOf(result.Reason)),
                 result.Run.useItemCount > 0 ? "UseItem" : "UnUseItem");
}

// BookLoss calls this last, after CountFailure, so the play count already holds what this loss
// added. A try without a used step isn't reported.
void ReportTry(const LevelKind& kind, const Statistics& statistics, const LevelResult& result) {
    if (!GA::IsHeard() || kind.ReportName().empty() || result.Run.useStep == 0) return;
    auto details =
        LevelReports::Details(result, statistics.QuitCount + statistics.GetFailCount(),
                              std::abs(result.Run.startCoins - result.Run.endCoins), result.Run.useItemCount);
    // Moves the second entry, PlayCount, behind all others and keeps StageTime first: StageTime,
    // PlayCount, CostCoins, ... becomes StageTime, CostCoins, ..., PlayCount. It goes by position,
    // so it depends on the order in LevelReports::Details.
    std::ranges::rotate(details.begin() + 1, details.begin() + 2, details.end());  // the tries come last here
    GA::LogEvent({kind.ReportName(), "_Faile"}, details);
}

void BookLoss(LevelKind& kind, Statistics& statistics, const LevelResult& result) {
    engine::Guard("report of a loss", [&] { ReportFailure(kind, result); });
    ++LocalUser::Current.ContinuousFailCount;
    if (kind.CountsTries()) CountFailure(statistics, result);
    if (kind.IsNewest()) WeightPlus::Instance().SaveFailInfo(kind.Number());
    kind.BookLoss(result);
    // The login offer depends on the kind taking hearts; the subscription's push below looks at
    // the heart count alone.
    if (kind.TakesHeart() && HeartManager::HeartCount < 1) FestivalOffer::Current().LoginPush();
    if (HeartManager::HeartCount < 1) SubscribeManager::Instance->PushWhenNoHeart();
    SubscribeManager::Instance->PushWhenFail(GlobalVars::CurStageNum);
    engine::Guard("report of a try", [&] { ReportTry(kind, statistics, result); });
}

// For the day's task. Once the road has no new level left, any will do.
void CountNewLevel(const LevelKind& kind) {
    if (kind.IsNewest() || LocalUser::Current.StageAvailableCount == CapsConfig::TotalStageCount)
        engine::Guard("task of a won level", [] { DailyTasksManager::CheckTask(DailyTask::CompleteLevels2Times); });
}

// Ends both rows of failures, then asks CountNewLevel before kind.BookWin, so that IsNewest is
// answered from the record as it was before this win. The heart comes back only for kinds that
// take one.
void BookWin(LevelKind& kind, Statistics& statistics, const LevelResult& result) {
    LocalUser::Current.ContinuousFailCount = 0;
    SubscribeManager::Instance->StageFailNumber = 0;
    if (kind.CountsTries()) ++statistics.WinCount;
    CountNewLevel(kind);
    if (kind.TakesHeart()) HeartManager::ExitStageRecoverHeart();
    EventsInLevel::BookWin();
    WeightPlus::Instance().LogWin();
    kind.BookWin(result);
}

// The callbacks capture nothing, so they don't need the result or the kind to be alive when the
// upload ends.
void SaveBooked() {
    BackEnd::Current().UploadUserData([] { UICloudConnect::EndSync(true); }, [] { UICloudConnect::EndSync(false); });
}

// A run leaves the road's statistics and the events alone.
void BookOfRun(LevelKind& kind, const LevelResult& result) {
    if (result.IsWon)
        kind.BookWin(result);
    else
        kind.BookLoss(result);
    UnbookedWin::Forget();
    SaveBooked();
}

}  // namespace

void LevelBooking::Book(const LevelResult& result) {
    LevelKind& kind = LevelKind::Current();
    // A kind that isn't booked leaves everything alone, the unbooked win and the upload included.
    if (!kind.IsBooked()) return;
    if (kind.IsOfRun()) return BookOfRun(kind, result);
    StatisticsData* const all = LocalUser::Current.GameStatistics.get();
    // Without statistics nothing is booked: the return comes before the kind, the hearts and the
    // upload are touched.
    if (all == nullptr) return engine::Log::Error("LocalUser.Current.GameStatistics == null");
    Statistics& statistics = all->GetStageStatistics();
    statistics.EndPlay();
    if (result.IsWon)
        BookWin(kind, statistics, result);
    else
        BookLoss(kind, statistics, result);
    // Comes after the booking, for losses too. Were it first, a game that ends in between would
    // have lost the note while the win wasn't in the record yet.
    UnbookedWin::Forget();
    SaveBooked();
}
