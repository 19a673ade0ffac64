/*
 * Lets scripts play a level through the same touches that a player would make. A command turns its
 * words into cells, the cells into pixels, and posts touches followed by a frame each, so that
 * board, tutorial and boosters react as usual. Most commands return while the board is still
 * moving; "rest" waits for it and reports the state as text that a script can compare. Hint, win
 * and lose build on one another: they make the suggested swap and, for the last two, change the
 * level's counters around it.
 */
#include "app/LevelCommands.h"

#include <sstream>

#include "app/LevelState.h"
#include "board/MatchSearch.h"
#include "core/BackEnd.h"
#include "core/BaseApplication.h"
#include "core/GlobalVars.h"
#include "engine/app/Driver.h"
#include "engine/app/Input.h"
#include "engine/base/Text.h"
#include "engine/render/Screen.h"
#include "leveldata/StageData.h"
#include "map/MapRoles.h"
#include "modes/ChallengeCourse.h"
#include "modes/UIChallengeList.h"
#include "play/AimedItems.h"
#include "play/HastyPlayer.h"
#include "play/LevelPrinter.h"
#include "social/RankManager.h"
#include "tutorial/UIFTUE.h"
#include "ui/UIWindowManager.h"

namespace {

using engine::Driver::Words;

constexpr double Frame = 1.0 / 60;
// 18,000 frames, or five minutes of game time: the limit for each wait in Challenge and for
// WaitForRest.
constexpr int MostFrames = 5 * 60 * 60;

// Looked up anew on each call, since the game may have left the level between two frames; on
// another screen the cast gives null and the command ends with an error.
LevelState& Level() {
    auto* level = dynamic_cast<LevelState*>(GameState::Instance);
    if (level == nullptr) throw engine::Error("no level runs; start level=N begins one");
    return *level;
}

// Without lobby and ticket.
std::string Challenge(Words) {
    const auto until = [](const auto& isMet) {
        // The condition is tested before a frame is run, so what is met already costs no time.
        for (int frame = 0; frame < MostFrames && !isMet(); ++frame) engine::Driver::RunFrames(Frame);
        if (!isMet()) throw engine::Error("the challenge doesn't begin");
    };
    if (RankManager::Instance == nullptr || !ChallengeOffer::Current().Exists())
        throw engine::Error("there is no challenge; start server=local");
    until([] { return BackEnd::Current().CurrLoginState() == KiiLoginState::LoginSuccess; });
    // Pop-ups of the map would otherwise stay open over the challenge.
    BaseApplication::BaseSingleton->mCurGameState->CloseAllPopUpWindow();
    UIChallengeList::InitCloudData();
    // InitCloudData has just set the loading off; Prepare needs its result, so the wait stands
    // between them.
    until([] { return RankManager::Instance->CurLoadingState() != RankManager::LoadingState::Loading; });
    if (!ChallengeCourse::Instance->Prepare()) throw engine::Error("today has no levels");
    ChallengeCourse::Instance->Begin([] {
        if (auto* lobby = UIWindowManager::Singleton->GetUIWindowIfExist<UIChallengeList>()) lobby->HideWindow(false);
    });
    until([] { return BaseApplication::BaseSingleton->CurStateEnum == StateEnum::Game; });
    // Being in the game state isn't enough: the level loads and plays its intro first.
    // m_bAvailable is asked before the board is.
    until([] { return GameLogic::Singleton->m_bAvailable && GameLogic::Singleton->IsMoveAble(); });
    return "stage " + std::to_string(LevelKind::Current().Number());
}

GameLogic& Logic() {
    // Called for its error alone, so that the singleton isn't used without a running level.
    Level();
    return *GameLogic::Singleton;
}

// Reads the two words from `first` on: Swap takes its cells at 0 and 2. Missing words, words that
// aren't numbers and cells outside the level each have their own error.
Position Cell(Words words, size_t first) {
    int numbers[2]{};
    for (int i = 0; i < 2; ++i) {
        if (first + i >= words.size()) throw engine::Error("expected a cell: X Y");
        const std::optional<int> number = engine::ParseNumber<int>(words[first + i]);
        if (!number) throw engine::Error("not a number: " + words[first + i]);
        numbers[i] = *number;
    }
    const Position cell(numbers[0], numbers[1]);
    if (!BoardGeometry::IsUsed(cell)) throw engine::Error("the level has no such cell");
    return cell;
}

engine::Vector2 PixelOf(Position cell) {
    const engine::Vector2 middle{engine::Screen::Width() / 2.0f, engine::Screen::Height() / 2.0f};
    // Cell positions count from the top left and downwards, ToPixel takes them from the middle and
    // upwards. On a screen of 720 by 1280, a cell at 100, 200 becomes -260, 440.
    return engine::Screen::ToPixel({BoardGeometry::GetXPos(cell) - middle.x, middle.y - BoardGeometry::GetYPos(cell)});
}

// The frame lets the game handle this touch before the next is posted. A second call with `down`
// at another pixel moves the finger.
void Touch(engine::Vector2 pixel, bool down) {
    engine::Input::PostTouch(0, pixel, down);
    engine::Driver::RunFrames(Frame);
}

std::string Swap(Words words) {
    const Position from = Cell(words, 0), to = Cell(words, 2);
    // Diagonal neighbours and a cell paired with itself are refused before a finger comes down.
    if (Position::GetSqrtDistance(from, to) != 1) throw engine::Error("the cells are no neighbours");
    if (!Logic().IsMoveAble()) throw engine::Error("nothing can be swapped now");
    // Down on the first cell and on to the second without lifting: the swap begins during this
    // drag.
    Touch(PixelOf(from), true);
    Touch(PixelOf(to), true);
    // Read while the finger is still down, but judged after it is lifted, so a refused swap leaves
    // no touch behind.
    const bool swaps = Logic().IsSwapMoving();
    Touch(PixelOf(to), false);
    const UIFTUE* tutorial = UIWindowManager::Singleton->GetUIWindowIfExist<UIFTUE>();
    if (!swaps && tutorial != nullptr && tutorial->HasFtue())
        throw engine::Error("the tutorial wants another swap; \"hint\" ends it");
    if (!swaps) throw engine::Error("these can't be swapped");
    return {};
}

std::string Tap(Words words) {
    const engine::Vector2 pixel = PixelOf(Cell(words, 0));
    Touch(pixel, true);
    Touch(pixel, false);
    return {};
}

std::string WaitForRest() {
    for (int frame = 0; frame < MostFrames; ++frame) {
        // The outcome is asked before the rest, as a level that is over needn't have a still
        // board. The answers read "won, 3350 points" or "14 moves left, 3350 points".
        const LevelState::Outcome outcome = Level().LastOutcome();
        const std::string points = std::to_string(Logic().GetProgress()) + " points";
        if (outcome != LevelState::Outcome::Running)
            return (outcome == LevelState::Outcome::Won ? "won, " : "lost, ") + points;
        if (Logic().IsAtRest()) return std::to_string(Logic().PlayingStageData.StepLimit) + " moves left, " + points;
        engine::Driver::RunFrames(Frame);
    }
    throw engine::Error("the board does not come to rest");
}

std::string FindFaultyPicture() {
    // Stops at the first piece with a fault; an empty text means that there is none.
    for (const Position cell : BoardGeometry::UsedCells()) {
        const GameBlock* block = Logic().m_blockArea.GetGameBlock(cell);
        const char* fault = block != nullptr ? Logic().View().FaultOf(*block) : nullptr;
        if (fault != nullptr)
            return "the piece on " + std::to_string(cell.x) + " " + std::to_string(cell.y) + " " + fault;
    }
    return {};
}

// A piece may still be coming up when the board is at rest.
void CheckPictures() {
    constexpr int PatientFrames = 30;
    std::string fault;
    // Each round looks again and leaves at once when nothing is wrong. An error needs a fault in
    // all 30 looks, over half a second.
    for (int frame = 0; frame < PatientFrames && !(fault = FindFaultyPicture()).empty(); ++frame)
        engine::Driver::RunFrames(Frame);
    if (!fault.empty()) throw engine::Error(fault);
}

std::string Rest(Words words) {
    const std::string state = WaitForRest();
    // Pictures are checked just while the level runs; once it is over, the state alone counts.
    if (Level().LastOutcome() == LevelState::Outcome::Running) CheckPictures();
    // The expected state is one quoted word and has to match to the letter.
    if (!words.empty() && words[0] != state) throw engine::Error("it is " + state);
    return state;
}

std::string Print(Words) {
    std::ostringstream text;
    LevelPrinter::PrintBoard(text, Logic().m_blockArea);
    return text.str();
}

std::string Moves(Words) {
    std::array<BoardMove, 200> moves;
    // The array holds 200 moves, so the count is cut to what fits.
    const size_t count = std::min<size_t>(Logic().m_blockArea.Search->FindMoves(moves), moves.size());
    std::string text;
    for (size_t i = 0; i < count; ++i) {
        for (const int number : {moves[i].from.x, moves[i].from.y, moves[i].to.x, moves[i].to.y})
            text += std::to_string(number) + " ";
        // Turns the space after the fourth number into the line's end: "3 4 3 5".
        text.back() = '\n';
    }
    return text;
}

// A tutorial would have another move made, and takes the touches where it is.
void EndTutorial() {
    UIFTUE& tutorial = *UIWindowManager::Singleton->GetUIWindow<UIFTUE>();
    if (!tutorial.HasFtue()) return;
    tutorial.FinishFtue();
    // Finishing the tutorial may set the board moving, and its window takes a while to go; a swap
    // made earlier could be refused or caught by it.
    WaitForRest();
    while (tutorial.Visible()) engine::Driver::RunFrames(Frame);
}

std::string Hint(Words) {
    EndTutorial();
    const std::optional<BoardMove> move = Logic().HelpMove();
    if (!move) throw engine::Error("there is no hint");
    const auto [from, to] = *move;
    const std::vector<std::string> cells{std::to_string(from.x), std::to_string(from.y), std::to_string(to.x),
                                         std::to_string(to.y)};
    // Goes through Swap and its touches, so a hint that the board refuses is an error here too.
    Swap(cells);
    return cells[0] + " " + cells[1] + " " + cells[2] + " " + cells[3];
}

std::string LoseLevel(Words) {
    // Set before the hint, so that its swap is the last one. The answer is still what the board
    // comes to, not a fixed "lost".
    Logic().PlayingStageData.StepLimit = 1;
    Hint({});
    return WaitForRest();
}

std::string Rush(Words words) {
    constexpr int Pause = 6;  // frames
    // Without words there are 0 gestures, which is refused below, and the seed is 1. An unreadable
    // word counts as 0.
    int numbers[] = {0, 1};
    for (size_t i = 0; i < std::min(words.size(), std::size(numbers)); ++i)
        numbers[i] = engine::ParseNumber<int>(words[i]).value_or(0);
    const auto [gestures, seed] = numbers;
    if (gestures <= 0) throw engine::Error("expected a number of gestures");
    // The player decides on cells; this callback turns them into touches, where everything but Up
    // means that the finger is down.
    HastyPlayer player(Logic(), seed, [](HastyPlayer::Finger finger, Position cell) {
        Touch(PixelOf(cell), finger != HastyPlayer::Finger::Up);
    });
    // The level may end before the gestures are used up, so its outcome is asked before each.
    for (int i = 0; i < gestures && Level().LastOutcome() == LevelState::Outcome::Running; ++i) {
        player.Act();
        for (int frame = 0; frame < Pause; ++frame) engine::Driver::RunFrames(Frame);
    }
    // The hasty player may have stopped in the middle of a gesture, or while he aimed a booster.
    Touch({}, false);
    if (Level().LastOutcome() == LevelState::Outcome::Running) Logic().Items->CancelExchangeBlock();
    // Reset even when the level is over, so that no booster stays chosen for what comes next.
    GlobalVars::UsingItem = PurchasedItem::None;
    return {};
}

// While the move plays out, all targets are met, also that of chocolate, which may grow by a cell after it.
void MakeLastMove() {
    Hint({});
    // Done after the swap, which needs a board that still takes moves. Each target is written as
    // one more than asked for: 20 becomes 21 and still suffices if the target grows to 21.
    Logic().PlayingStageData.CollectCount = GlobalVars::CurStageData->CollectCount;
    for (int& count : Logic().PlayingStageData.CollectCount) ++count;
}

std::string Win(Words words) {
    if (words.empty()) return WinLevel();
    // An unreadable number counts as 0. In this form the command returns while the level may still
    // be playing out, and so answers nothing.
    const double seconds = engine::ParseNumber<double>(words[0]).value_or(0);
    MakeLastMove();
    engine::Driver::RunFrames(seconds);
    return {};
}

}  // namespace

std::string WinLevel() {
    MakeLastMove();
    return WaitForRest();
}

void RegisterLevelCommands() {
    static bool done = false;
    if (std::exchange(done, true)) return;
    const auto add = engine::Driver::Register;
    add("swap", "swap X Y X2 Y2                  two pieces of a level; start level=N begins one", Swap);
    add("challenge", "challenge                       from the map: begins a run of today's challenge", Challenge);
    add("hint", "hint                            makes the swap that the game would hint at; ends a tutorial", Hint);
    add("cell", "cell X Y                        taps a cell", Tap);
    add("rush", "rush N [SEED]                   lets a hasty player make so many gestures, with boosters", Rush);
    add("rest", "rest [\"14 moves left, 3350 points\"]  until the board is still or the level over, and then so", Rest);
    add("win", "win [SECONDS]                   ends the level as won, after one more move; or comes back meanwhile",
        Win);
    add("lose", "lose                            leaves one move, and makes it", LoseLevel);
    add("board", "board                           prints it", Print);
    add("moves", "moves                           prints all swaps that make a match", Moves);
}
