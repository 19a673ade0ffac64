// How fast a level plays without a screen, its obstacles and effects included; and whether it leaves the heap alone.

#include <benchmark/benchmark.h>

#include "engine/base/Allocations.h"
#include "engine/base/Log.h"
#include "engine/base/Place.h"
#include "engine/services/Files.h"
#include "play/LevelRunner.h"

namespace {

// Stops the measured time when a level is won: what its end bonus sets off is nobody's move.
class EndOfMoves : public LevelWindows {
public:
    explicit EndOfMoves(benchmark::State& state) : m_state(state) {}

    void Stop() {
        if (!std::exchange(m_isStopped, true)) m_state.PauseTiming();
    }
    void GoOn() {
        m_isStopped = false;
        m_state.ResumeTiming();
    }

private:
    void ShowEndBonus(float) override { Stop(); }

    benchmark::State& m_state;
    bool m_isStopped = false;
};

// One move after the other, each to rest; the next game begins outside the measured time.
void PlayMoves(benchmark::State& state, const std::filesystem::path& file) {
    EndOfMoves end(state);
    LevelRunner game(engine::InProject("assets"));
    game.Logic.SetWindows(&end);
    int seed = 0;
    const auto start = [&] {
        std::shared_ptr<StageData> level = StageData::CreateStageData();
        level->ReadText(*engine::Files::Read(file));
        game.Start(level, ++seed);
    };
    start();
    size_t inPlay = 0;
    for (auto _ : state) {
        const size_t before = engine::AllocationCount;
        if (!game.SwapByHint()) state.SkipWithError("stuck");
        inPlay += engine::AllocationCount - before;
        if (game.LevelOutcome() == LevelRunner::Outcome::Running) continue;
        end.Stop();
        start();
        end.GoOn();
    }
    state.SetItemsProcessed(state.iterations());
    state.counters["allocations"] = static_cast<double>(inPlay);
}

}  // namespace

// Every shipped level, and the small ones that show one obstacle or pair of specials each.
int main(int count, char** arguments) {
    constexpr int Moves = 1000;
    for (const char* folder : {"assets/levels", "tests/levels"})
        for (const auto& file : std::filesystem::directory_iterator(engine::InProject(folder)))
            benchmark::RegisterBenchmark(file.path().stem().c_str(), PlayMoves, file.path())
                ->Iterations(Moves)
                ->Unit(benchmark::kMicrosecond);

    engine::Log::SetSink([](engine::Log::Level, std::string_view) {});
    benchmark::Initialize(&count, arguments);
    benchmark::RunSpecifiedBenchmarks();
}
