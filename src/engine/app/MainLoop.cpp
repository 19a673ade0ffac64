#include "engine/app/MainLoop.h"

#include <algorithm>
#include <csignal>
#include <memory>
#include <vector>

#include "engine/app/Input.h"
#include "engine/app/Sound.h"
#include "engine/base/Errors.h"
#include "engine/base/Time.h"
#include "engine/render/Fonts.h"

namespace engine {

namespace {

constexpr int MostFixedSteps = 5;
constexpr int StageCount = static_cast<int>(MainLoop::Stage::Quit) + 1;

struct Step {
    int id, order;
    std::string name;
    std::function<void()> run;
    bool removed = false;
};

struct LoopState {
    // Steps stay where they are while they run; what is added or removed meanwhile waits for the next round.
    std::vector<std::shared_ptr<Step>> stages[StageCount];
    std::vector<std::pair<int, std::shared_ptr<Step>>> added;
    int running = 0;
    bool anyRemoved = false;
    int lastId = 0;
    double fixedTime = 0;  // not yet covered by fixed steps
    bool paused = false, quitRan = false;
    std::shared_ptr<const std::function<void()>> standstill;  // the step of a game that stands still
    int frameRate = 60;
    bool takesTime = false;  // until the next frame
    Callback<bool()> closeQuestion;
};

LoopState& TheLoop() {
    static LoopState state;
    return state;
}

// Also set by signals.
volatile std::sig_atomic_t quitRequested = 0;

void TakeChanges(LoopState& state) {
    if (state.running > 0) return;
    for (auto& [stage, step] : state.added) {
        auto& steps = state.stages[stage];
        const auto place = std::upper_bound(steps.begin(), steps.end(), step->order,
                                            [](int order, const auto& other) { return order < other->order; });
        steps.insert(place, std::move(step));
    }
    state.added.clear();
    if (state.anyRemoved)
        for (auto& steps : state.stages) std::erase_if(steps, [](const auto& step) { return step->removed; });
    state.anyRemoved = false;
}

void RunStage(MainLoop::Stage stage) {
    LoopState& state = TheLoop();
    TakeChanges(state);
    ++state.running;
    const bool rests = stage < MainLoop::Stage::Draw;  // while the game stands still, which a step may bring about
    for (const std::shared_ptr<Step>& step : state.stages[static_cast<int>(stage)])
        if (!step->removed && !(rests && state.standstill)) Guard(step->name, step->run);
    --state.running;
}

void RunSteps(LoopState& state) {
    using Stage = MainLoop::Stage;
    RunStage(Stage::Events);
    state.fixedTime += Time::FrameTime();
    // The small part makes up for sums of decimal fractions that end just below a whole step.
    const int due = static_cast<int>(state.fixedTime / Time::FixedStep + 1e-6);
    state.fixedTime = std::max(0.0, state.fixedTime - due * Time::FixedStep);
    for (int i = 0; i < std::min(due, MostFixedSteps); ++i) RunStage(Stage::FixedStep);
    for (const Stage stage : {Stage::FrameStep, Stage::Routines, Stage::Tweens}) RunStage(stage);
}

}  // namespace

int MainLoop::Add(Stage stage, int order, std::string name, std::function<void()> step) {
    LoopState& state = TheLoop();
    state.added.emplace_back(static_cast<int>(stage),
                             std::make_shared<Step>(Step{++state.lastId, order, std::move(name), std::move(step)}));
    return state.lastId;
}

void MainLoop::Remove(int id) {
    LoopState& state = TheLoop();
    const auto mark = [&](const std::shared_ptr<Step>& step) {
        if (step->id == id) step->removed = state.anyRemoved = true;
    };
    for (const auto& steps : state.stages) std::for_each(steps.begin(), steps.end(), mark);
    for (const auto& [stage, step] : state.added) mark(step);
}

void MainLoop::RunFrame(double seconds) {
    LoopState& state = TheLoop();
    state.takesTime = false;
    Time::Advance(seconds, StandsStill());
    Fonts::Trim();
    Input::Update();
    Sound::Update();
    if (const auto standstill = state.standstill)
        Guard("while the game stands still", *standstill);
    else
        RunSteps(state);
    RunStage(Stage::Draw);
    RunStage(Stage::EndOfFrame);
}

void MainLoop::Redraw() {
    RunStage(Stage::Draw);
}

void MainLoop::SetPaused(bool paused) {
    if (TheLoop().paused == paused) return;
    TheLoop().paused = paused;
    RunStage(paused ? Stage::Pause : Stage::Resume);
}

bool MainLoop::IsPaused() {
    return TheLoop().paused;
}

void MainLoop::StandStill(std::function<void()> step) {
    TheLoop().standstill = std::make_shared<const std::function<void()>>(std::move(step));
}
void MainLoop::GoOn() {
    TheLoop().standstill = nullptr;
}
bool MainLoop::StandsStill() {
    return TheLoop().standstill != nullptr;
}

void MainLoop::RequestQuit() {
    quitRequested = 1;
}
bool MainLoop::QuitRequested() {
    return quitRequested != 0;
}

void MainLoop::Close() {
    bool isAsked = false;
    Guard("question before the end", [&] { isAsked = TheLoop().closeQuestion(); });
    if (!isAsked) RequestQuit();
}
void MainLoop::SetCloseQuestion(Callback<bool()> asks) {
    TheLoop().closeQuestion = std::move(asks);
}

void MainLoop::RunQuit() {
    if (std::exchange(TheLoop().quitRan, true)) return;
    RunStage(Stage::Quit);
}

void MainLoop::SetTargetFrameRate(int framesPerSecond) {
    TheLoop().frameRate = std::clamp(framesPerSecond, 1, 240);
}
int MainLoop::TargetFrameRate() {
    return TheLoop().frameRate / (TheLoop().takesTime ? 2 : 1);
}
void MainLoop::TakeTime() {
    TheLoop().takesTime = true;
}

void MainLoop::Reset() {
    TheLoop() = {};
    quitRequested = 0;
}

}  // namespace engine
