// How fast the board's rules are: moves simulated to rest, and the search for possible moves.
#include <benchmark/benchmark.h>

#include "board/AIBlockArea.h"
#include "board/GameBlockArea.h"
#include "board/MatchSearch.h"
#include "engine/base/Place.h"
#include "leveldata/CapsConfig.h"

namespace {

class QuietHost : public BoardHost {
public:
    explicit QuietHost(const StageData& level) : m_level(level) { m_gameFlow = TGameFlow::EGameState_Playing; }
    // Has to come before the first LivePlayingStage, which reads through m_area.
    void Play(const GameArea& area) { m_area = &area; }
    const StageData* LoadedLevel() const override { return &m_level; }
    const StageData& LivePlayingStage() const override { return *m_area->PlayingStageData; }

private:
    const StageData& m_level;
    const GameArea* m_area = nullptr;
};

// A full board of 9 x 9 cells with six colours, every column open at its top.
struct FullBoard {
    // Members are built in this order and refer back: the host keeps the level by reference, and
    // the area is given host and view.
    std::unique_ptr<StageData> level = StageData::CreateStageData();
    SilentBoardView view{AnimationLengths(engine::InProject("assets"))};
    QuietHost host{*level};
    GameBlockArea area{host, view};
    AIBlockArea simulated{view};

    explicit FullBoard(int seed) {
        level->ColorCount = 6;
        level->StepLimit = 30;
        // Flags and births have to be in the level before its bounds are fitted and before
        // CopyStageData takes them into the area.
        for (const Position cell : BoardGeometry::AllCells()) level->AddFlag(cell.x, cell.y, GridFlag::GenerateCap);
        for (int x = 0; x < BoardColumns; ++x) level->ExtendBirths[Position::ToInt(x, 0)] = {TSpecialBlock::Normal};
        BoardGeometry::FitBounds(*level);
        BoardGeometry::MeasureBounds();
        host.Play(area);
        area.Clear();
        area.ClearLogic();
        area.m_gameSeed.SetSeed(seed);
        area.PlayingStageData->CopyStageData(*level, false);
        for (const Position cell : BoardGeometry::AllCells()) area.CreateBlock(cell.x, cell.y, -1, true);
    }
};

void SimulateMoveToRest(benchmark::State& state) {
    constexpr int Games = 10'000;  // of many more, one falls on for longer than a simulation does
    FullBoard board(1);
    std::array<BoardMove, 64> moves;
    // The count is held to the 64 places of the array, so that next % count doesn't point past it.
    // The board must offer at least one move.
    const int count = std::min<int>(board.area.Search->FindMoves(moves), moves.size());
    int next = 0;
    for (auto _ : state) {
        // Seeds go from 1 to 10000 and round again: after 10000 the remainder is 0 and next is 1.
        next = next % Games + 1;
        const BoardMove move = moves[next % count];
        board.area.m_gameSeed.SetSeed(next);
        // Each pass starts from the same pieces, as the move is made on the copy. ProcessExchange
        // expects them exchanged already, so ExchangeBlock comes first.
        board.simulated.AICopyArea(board.area);
        board.simulated.ExchangeBlock(move.from, move.to);
        board.simulated.ProcessExchange(move.from, move.to);
        if (!board.simulated.RunToRest(0)) state.SkipWithError("a move never came to rest");
    }
    state.SetItemsProcessed(state.iterations());
}
BENCHMARK(SimulateMoveToRest);

// The copy is part of each simulated move, so its time alone tells how much of SimulateMoveToRest
// is the rules.
void CopyBoard(benchmark::State& state) {
    FullBoard board(1);
    for (auto _ : state) board.simulated.AICopyArea(board.area);
}
BENCHMARK(CopyBoard);

void FindMoves(benchmark::State& state) {
    FullBoard board(1);
    std::array<BoardMove, 64> moves;
    // DoNotOptimize keeps the compiler from dropping a search whose result nobody reads.
    for (auto _ : state) benchmark::DoNotOptimize(board.area.Search->FindMoves(moves));
}
BENCHMARK(FindMoves);

}  // namespace

int main(int count, char** arguments) {
    CapsConfig::Instance = std::make_unique<CapsConfig>();
    benchmark::Initialize(&count, arguments);
    benchmark::RunSpecifiedBenchmarks();
}
