// How fast a level plays without a screen, its obstacles and effects included; and whether it leaves the heap alone.

#include <benchmark/benchmark.h>

#include "engine/base/Allocations.h"
#include "engine/base/Log.h"
#include "engine/base/Place.h"
#include "engine/services/Files.h"
#include "play/LevelRunner.h"

namespace {

// One move after the other, each to rest, on a shipped level; the next game begins outside the measured time.
void PlayMoves(benchmark::State& state, const std::filesystem::path& file) {
    LevelRunner game(engine::InProject("assets"));
    int seed = 0;
    const auto start = [&] {
        std::shared_ptr<StageData> level = StageData::CreateStageData();
        level->ReadText(*engine::Files::Read(file));
        game.Start(level, ++seed);
    };
    start();
    size_t inPlay = 0, frames = 0;
    for (auto _ : state) {
        const size_t before = engine::AllocationCount;
        const double time = game.Logic.Now();
        if (!game.SwapByHint()) state.SkipWithError("stuck");
        inPlay += engine::AllocationCount - before;
        frames += static_cast<size_t>((game.Logic.Now() - time) * 60);
        if (game.LevelOutcome() == LevelRunner::Outcome::Running) continue;
        state.PauseTiming();
        start();
        state.ResumeTiming();
    }
    state.SetItemsProcessed(state.iterations());
    state.counters["allocations"] = static_cast<double>(inPlay);
    state.counters["frames"] = benchmark::Counter(static_cast<double>(frames), benchmark::Counter::kAvgIterations);
}

void Register(const std::filesystem::path& file) {
    constexpr int Moves = 1000;
    benchmark::RegisterBenchmark(file.stem().c_str(), PlayMoves, file)
        ->Iterations(Moves)
        ->Unit(benchmark::kMicrosecond);
}

}  // namespace

// Some shipped levels, and the small ones that show one obstacle or pair of specials each.
int main(int count, char** arguments) {
    const std::filesystem::path root = engine::InProject();
    for (const int level : {1, 5, 10, 15, 20})
        Register(root / "assets" / "levels" / ("Level" + std::to_string(level) + ".txt"));
    for (const auto& file : std::filesystem::directory_iterator(root / "tests" / "levels")) Register(file.path());

    engine::Log::SetSink([](engine::Log::Level, std::string_view) {});
    benchmark::Initialize(&count, arguments);
    benchmark::RunSpecifiedBenchmarks();
}
