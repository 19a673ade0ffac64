/*
 * Plays on its own until a given stage is open. Climb lets the game run in short steps; after each
 * it wins a level that is ready, then taps the first known button in sight. If nothing could be
 * tapped for a while, GoOn closes what is open or enters the next stage. It ends on the map, or
 * with an error when time runs out.
 */
#include "app/ClimbCommand.h"

#include "app/LevelCommands.h"
#include "app/LevelState.h"
#include "core/BaseApplication.h"
#include "core/GlobalVars.h"
#include "engine/app/Driver.h"
#include "engine/app/DriverCommands.h"
#include "engine/base/Errors.h"
#include "engine/base/Text.h"
#include "events/FestivalManager.h"
#include "map/MapController.h"
#include "profile/LocalUser.h"

namespace {

// What is shown or told comes first, then presents, then the way on.
constexpr const char* Taps[] = {"UIFTUE/Anchor/SkipBtn",
                                "UIFTUE/TargetPanel/PlayBtn",
                                "UIFTUE/TargetPanel/PiggyBtn",
                                "UIFTUE/TargetPanel/DailyRewardBtn",
                                "UIFTUE/TargetPanel/OpenBtn",
                                "UIFTUE/TargetPanel/OKBtn",
                                "UIFTUE/TargetPanel/RiddleBtn",
                                "UIFTUE/TargetPanel/Stage1",
                                "UIFTUE/DialogPanel/DialogBoard/ClickLabel",
                                "UIDialog/SkipBtn",
                                "BackroundBox",
                                "BtOK",
                                "BoxBtn",
                                "ButtonClaim",
                                "ButtonGetReward",
                                "UINewItem/Body/OKBtn",
                                "UIUnlockItem/Body/OKBtn",
                                "UIDailyRewards/Body/OKBtn",
                                "UINoticeAlert/Body/MidBtn",
                                "UIDevilRewards/Body/NextLevelBtn",
                                "UIRetry/BackBoard/WinBoard/NextLevelBtn",
                                "UIBlockComplete/Body/ConfirmBtn",
                                "UIStageInfo/StageBoard/PlayBtn"};

// The null tests stand before the uses they guard, and the cast gives null outside a level. A
// level counts only while it is running, can take a move and has no pop-up over it.
bool IsLevelToBeWon() {
    const auto* level = dynamic_cast<LevelState*>(GameState::Instance);
    const GameLogic* logic = GameLogic::Singleton;
    return level != nullptr && BaseApplication::BaseSingleton->CurStateEnum == StateEnum::Game && logic != nullptr &&
           logic->m_bAvailable && !logic->hideTarget && level->LastOutcome() == LevelState::Outcome::Running &&
           logic->IsMoveAble() && logic->HelpMove() && level->GetPopUpWindow() == nullptr;
}

// One tap at most for each call, so the game can react before the next button is tried.
bool TapWhatComes() {
    for (const char* name : Taps)
        if (engine::TapIfVisible(name)) return true;
    return false;
}

// The newest stage, or the next level of the festival whose map is open.
int Next() {
    // With six festival stages finished the answer is 7.
    const FestivalActivity* festival = FestivalManager::Playing();
    return festival != nullptr ? festival->FinishedStageId() + 1 : LocalUser::Current.StageAvailableCount;
}

// Where nothing asks for a tap, the player closes what is open, or goes to the newest stage.
void GoOn() {
    // In other flows without a pop-up nothing is done, and Climb keeps waiting.
    State& state = *BaseApplication::BaseSingleton->mCurGameState;
    if (state.GetPopUpWindow() != nullptr || GlobalVars::CurAppFlow() == TAppFlow::RiddleScreen)
        state.OnBackKey();
    else if (GlobalVars::CurAppFlow() == TAppFlow::Map)
        MapController::Instance->OnStageClicked(0);
}

std::string Climb(engine::Driver::Words words) {
    // Seconds. Longest is measured in steps of Pause, not by a clock, which makes about 4500
    // steps.
    constexpr double Pause = 0.8, Patience = 8, Longest = 3600;
    // A missing or unreadable number becomes 0, which the next line refuses.
    const int goal = words.empty() ? 0 : engine::ParseNumber<int>(words[0]).value_or(0);
    if (goal <= Next()) throw engine::Error("expected a stage that is still to be opened");
    double idleTime = 0;
    for (double time = 0; time < Longest; time += Pause) {
        // An open stage isn't enough: the command also waits for the map, so the script goes on
        // from there.
        if (Next() >= goal && GlobalVars::CurAppFlow() == TAppFlow::Map) return {};
        engine::Driver::RunFrames(Pause);
        if (IsLevelToBeWon()) WinLevel();
        // Each tap starts the wait anew, so GoOn comes after some ten steps in a row without one.
        idleTime = TapWhatComes() ? 0 : idleTime + Pause;
        if (idleTime < Patience) continue;
        GoOn();
        // Gives what GoOn has set off the full patience before it is called again.
        idleTime = 0;
    }
    throw engine::Error("the way ends at stage " + std::to_string(Next()));
}

}  // namespace

void RegisterClimbCommand() {
    engine::Driver::Register(
        "climb", "climb N                         wins stage after stage, up to that one, or a festival's levels",
        Climb);
}
