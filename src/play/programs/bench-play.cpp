// How fast a level plays without a screen, its obstacles and effects included; and whether it leaves the heap alone.

#include <benchmark/benchmark.h>

#include "engine/base/Allocations.h"
#include "engine/base/Log.h"
#include "play/LevelRunner.h"

namespace {

// One move after the other, each to rest, on a shipped level; the next game begins outside the measured time.
void PlayMoves(benchmark::State& state) {
    LevelRunner game(PROJECT_ROOT "/assets");
    int seed = 0;
    const auto start = [&] {
        std::shared_ptr<StageData> level = StageData::CreateStageData();
        level->ReadFile("Level" + std::to_string(state.range(0)));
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
BENCHMARK(PlayMoves)->Arg(1)->Arg(5)->Arg(10)->Arg(15)->Arg(20)->Unit(benchmark::kMicrosecond);

}  // namespace

int main(int count, char** arguments) {
    engine::Log::SetSink([](engine::Log::Level, std::string_view) {});
    benchmark::Initialize(&count, arguments);
    benchmark::RunSpecifiedBenchmarks();
}
