/*
 * Fits the riddles' boards into the game's general course of a level. One running number stands
 * for riddle and board; SetNumber splits it into RiddleManager's shared CurStageNum and
 * CurSubLevel, which the title and the booking of a win then read. Stars and scores are looked up
 * by that number in LocalUser.
 */
#include "modes/RiddleLevels.h"

#include "core/GA.h"
#include "core/GameEnviroment.h"
#include "core/ScreenFlow.h"
#include "engine/base/Errors.h"
#include "engine/scene/Localization.h"
#include "leveldata/StageData.h"
#include "map/MapOffers.h"
#include "modes/LevelReports.h"
#include "modes/RiddleManager.h"
#include "modes/UIRiddle.h"
#include "play/GameLogic.h"
#include "profile/LocalUser.h"
#include "rewards/DailyTasksManager.h"
#include "ui/UILoading.h"
#include "ui/UIWindowManager.h"

int RiddleLevels::Number() const {
    return RiddleManager::GetCurrentRiddleId();
}
// Numbers start at 1, hence the steps down and up: LEVEL_NUM is the last board of riddle 1, and
// LEVEL_NUM + 1 is the first board of riddle 2.
void RiddleLevels::SetNumber(int number) {
    RiddleManager::CurStageNum = (number - 1) / RiddleManager::LEVEL_NUM + 1;
    RiddleManager::CurSubLevel = (number - 1) % RiddleManager::LEVEL_NUM + 1;
}
void RiddleLevels::Read(StageData& level) const {
    level.LoadCurrentRiddleStage();
}

std::string RiddleLevels::Title() const {
    return engine::Localization::Get("RiddleLevel" + std::to_string(RiddleManager::CurSubLevel));
}

int RiddleLevels::Stars() const {
    return LocalUser::Current.RiddleStars[static_cast<size_t>(Number() - 1)];
}
int RiddleLevels::BestScore() const {
    return LocalUser::Current.RiddleScores[static_cast<size_t>(Number() - 1)];
}

// The play count is the quits and failures so far plus one for this win. The result goes on to
// RiddleManager outside the guard, so the record doesn't hang on the report.
void RiddleLevels::BookWin(const LevelResult& result) {
    engine::Guard("report of a riddle", [&] {
        const StatisticsData::StageStatistics& record = LocalUser::Current.GameStatistics->RiddleStage;
        GA::LogEvent({ReportName(), "_Complete"},
                     LevelReports::Details(result, record.QuitCount + record.GetFailCount() + 1, record.CostCoins,
                                           record.CostItem));
    });
    if (RiddleManager::Instance != nullptr) RiddleManager::Instance->PassCurrentSubLevel(result.Stars, result.Score);
}

// To the map, with the riddle's window over it, whether the level had begun or not.
void RiddleLevels::Leave(bool) {
    ScreenFlow::Current().GotoMap();
    // The window is shown from the loading screen's callback, not at once.
    UILoading::ShowLoading([] { UIWindowManager::Singleton->GetUIWindow<UIRiddle>()->ShowWindow(); });
}

// What is offered waits until the player has closed the riddle's window, too.
void RiddleLevels::OnScreenLeft() {
    MapOffers::AfterLevel(false);
}

void RiddleLevels::OnLevelSetUp() {
    // Asks only for a window that exists, so none is made just to be hidden.
    if (auto* window = UIWindowManager::Singleton->GetUIWindowIfExist<UIRiddle>()) window->HideWindow(false);
    // A start is reported only while the board has no star yet.
    if (GA::IsHeard() && Stars() == 0) GA::LogStage(GA::Status::Start, LevelReports::NameOfLevel());
}

void RiddleLevels::OnLevelBegins() {
    DailyTasksManager::CheckTask(DailyTask::PlayTreasureStage1Time);
}

void RiddleLevels::OnLevelWon() {
    if (!GA::IsHeard()) return;
    // No result is passed in here, so the used items come from the running game.
    const bool hasHelp = GameLogic::Singleton->RuntimeStatistics().useItemCount > 0;
    GA::LogStage(GA::Status::Complete, LevelReports::NameOfLevel(), hasHelp ? "UseItem" : "UnUseItem");
}
