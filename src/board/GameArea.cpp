/*
 * Ties the board together: it builds one worker for each task and hands many calls straight on to
 * them. What it does itself is keep the pool of pieces, the counters, the random draws and the
 * copying of one board to another. ProcessDropDown is the heart of a step: gravity, landings,
 * matches at rest and, once nothing moves, the drop end, which may set the board going again. The
 * counters stay right only if a piece is counted off before its kind changes or it goes back to
 * the pool.
 */
#include "board/GameArea.h"

#include "board/AreaElements.h"
#include "board/BigGridHits.h"
#include "board/BoardBlasts.h"
#include "board/BoardGravity.h"
#include "board/BoardHits.h"
#include "board/BoardRating.h"
#include "board/CellObstacles.h"
#include "board/DropEnd.h"
#include "board/FallMotion.h"
#include "board/FlameRise.h"
#include "board/FlowerPetals.h"
#include "board/FlyBombAim.h"
#include "board/FlyingBombs.h"
#include "board/GameUitil.h"
#include "board/LineEater.h"
#include "board/MatchSearch.h"
#include "board/PieceBirths.h"
#include "board/PieceObstacles.h"
#include "board/SwapRules.h"
#include "engine/base/Log.h"

namespace {

constexpr int PooledBlocks = 100;
// Generations that may wait before the board asks the heap for room.
constexpr size_t GenerationsRoom = 512;

// Joins the listed flags at compile time, so RefreshGridData can dismiss a cell without obstacles
// with a single test.
constexpr GridFlag AnyIndirectionEat = [] {
    GridFlag any = GridFlag::None;
    for (const GridFlag flag : GameUitil::IndirectionEatGridFlag) any = any | flag;
    return any;
}();
static_assert(AnyIndirectionEat == (AnyJelly | HitFromBeside), "IndirectionEatGridFlag lacks an obstacle");

// Whether each special kind drops by the list, but for those that have a way of their own to come.
constexpr bool AllKindsDrop = [] {
    std::array<int, ToNumber(TSpecialBlock::Max)> listed{};
    for (const TSpecialBlock kind : {TSpecialBlock::Normal, TSpecialBlock::Nut, TSpecialBlock::InBoxCollect,
                                     TSpecialBlock::InBoxEmpty, TSpecialBlock::PaintBucket})
        ++listed[ToNumber(kind)];
    for (const TSpecialBlock kind : GameUitil::SpecialDropPrioritylevel) ++listed[ToNumber(kind)];
    // Exactly once: a kind missing from both lists fails the check, and so does one that stands in
    // both.
    return std::ranges::all_of(listed, [](int times) { return times == 1; });
}();
static_assert(AllKindsDrop, "SpecialDropPrioritylevel lacks a kind of piece");

}  // namespace

// The workers receive a board that is still being built, and FlyingBombs already asks the view for
// a duration. The members for host and view therefore have to be declared before the workers,
// since the order of declaration decides.
GameArea::GameArea(BlockAreaType areaType, BoardHost& host, BoardView& view)
    : m_host(host),
      m_view(view),
      type(areaType),
      Births(std::make_unique<PieceBirths>(*this)),
      Gravity(std::make_unique<BoardGravity>(*this)),
      Motion(std::make_unique<FallMotion>(*this)),
      Search(std::make_unique<MatchSearch>(*this)),
      Lines(std::make_unique<LineEater>(*this)),
      Swaps(std::make_unique<SwapRules>(*this)),
      Hits(std::make_unique<BoardHits>(*this)),
      Blasts(std::make_unique<BoardBlasts>(*this)),
      FlyBombs(std::make_unique<FlyingBombs>(*this)),
      Aim(std::make_unique<FlyBombAim>(*this)),
      Obstacles(std::make_unique<CellObstacles>(*this)),
      Flowers(std::make_unique<FlowerPetals>(*this)),
      BigGrids(std::make_unique<BigGridHits>(*this)),
      ObstaclePieces(std::make_unique<PieceObstacles>(*this)),
      Elements(std::make_unique<AreaElements>(*this)),
      Turns(std::make_unique<DropEnd>(*this)),
      Flames(std::make_unique<FlameRise>(*this)),
      Rating(std::make_unique<BoardRating>(*this)) {
    // The index is the number of the kind, which is how GetSpecialCounter finds its counter.
    for (size_t i = 0; i < m_specialDropCounter.size(); ++i)
        m_specialDropCounter[i] = SpecialCounter(static_cast<TSpecialBlock>(i), *this);
    m_genAreaBlocks.reserve(GenerationsRoom);
    m_genAreaGrid.reserve(GenerationsRoom);
}

// It stands here because unique_ptr needs the workers' complete types to delete them, and these
// are included above.
GameArea::~GameArea() = default;

void GameArea::Clear() {
    // Copied, not moved: so the lists keep the room that they have reserved.
    static const BoardFlow NoFlow;
    static const TurnLists NoTurns;
    // The casts limit the assignment to one base each, so pieces and cells stay as they are;
    // FreeAllBlocks and ClearLogic see to those.
    static_cast<BoardFlow&>(*this) = NoFlow;
    static_cast<TurnLists&>(*this) = NoTurns;
    m_delayProcessGridSet.Clear();
    RuntimeStatistics = GameRuntimeStatistics();
    ResetSpecialCounters();
    LevelChanged();
}

// Pointers handed out by KeepBigGridData end here, so nothing may use one afterwards.
void GameArea::ClearLogic() {
    for (const Position cell : AllCells()) Grid(cell).Clear();
    m_bigGridTemplates.clear();
}

void GameArea::ResetGameCounters() {
    ResetSpecialCounters();
    m_gameCounter.fill(GameCounter());
}

// Nuts are reset by themselves because SpecialDropPrioritylevel doesn't list them, as the check
// above ensures. PlayingStageData must be set, since GetSpecialCounter may read its StepLimit.
void GameArea::ResetSpecialCounters() {
    GetSpecialCounter(TSpecialBlock::Nut).Reset();
    for (const TSpecialBlock special : GameUitil::SpecialDropPrioritylevel) GetSpecialCounter(special).Reset();
}

void GameArea::SetSeed(int seed) {
    engine::Log::Info("Game Seed:" + std::to_string(seed));
    m_gameSeed.SetSeed(seed);
}

// Withdraws the turns and births that are still waiting, so that none of them starts after the end
// of the stage.
void GameArea::OnStageFinished() {
    m_needJetingBlock = false;
    m_needGrowChocolate = false;
    m_needSuperVirusRecovery = false;
    m_needVirusFission = false;
    m_needVirusInfect = false;
    m_genItems.Clear();
    m_genAreaBlocks.clear();
    StopDropping = false;
}

void GameArea::GenerateGrass() {
    if (SpecialBlockData* blocks = SpecialBlocks()) blocks->GenerateGrass();
}

void GameArea::ProcessSpecialWhenHit(Position p) {
    if (SpecialBlockData* blocks = SpecialBlocks()) blocks->ProcessSpecialWhenHit(p);
}

// The pointer leads into m_bigGridTemplates and is good until ClearLogic, provided that the
// container doesn't move its elements when it grows.
const BigGridData* GameArea::KeepBigGridData(BigGridData data) {
    return &m_bigGridTemplates.emplace_back(std::move(data));
}

// The cast holds because a board of the game type has GameBlock pieces. Other boards answer null,
// as does an empty cell.
GameBlock* GameArea::GetGameBlock(Position p) const {
    return IsGameType() ? static_cast<GameBlock*>(GetBlock(p)) : nullptr;
}

// Takes one draw either way. A colour listed twice among four weights comes half the time; without
// weights and with 5 colours, 12 gives 12 % 5 + 1 = 3. ColorCount must not be 0 then.
TBlockColor GameArea::GetRandomColor() {
    const int number = m_gameSeed.Next();
    const auto& weights = PlayingStageData->colorWeight;
    if (!weights.empty()) return weights[static_cast<size_t>(number) % weights.size()];
    return static_cast<TBlockColor>(number % PlayingStageData->ColorCount + 1);
}

Position GameArea::FindRandomPos(TBlockColor excludeColor, std::span<const Position> excludePos) {
    // Drawn before the search, so the stream moves on by one even if no cell is found. With 5
    // cells, a draw of 17 takes the one at index 2.
    const int draw = m_gameSeed.Next();
    PositionList cells;
    for (const Position cell : UsedCells()) {
        const LogicBlock* block = GetBlock(cell);
        if (block == nullptr || block->CurState() != BlockState::Normal || block->special != TSpecialBlock::Normal)
            continue;
        if (excludeColor != TBlockColor::None && block->m_color == excludeColor) continue;
        if (std::ranges::find(excludePos, cell) == excludePos.end()) cells.Add(cell);
    }
    return cells.Empty() ? Position::UnAvailablePos : cells[draw % cells.Count()];
}

// The piece is not deleted but goes back to the pool. The counters are left alone; DisplaceBlock
// is the way that counts it off as well.
void GameArea::MakeBlockFree(int x, int y) {
    LogicBlock* block = m_blocks[x][y];
    // Also keeps a piece from entering the pool twice when a cell is freed again.
    if (block == nullptr) return;
    m_capBlockFreeList.Add(block);
    block->SetTransPos(2000, 2000, 0);
    block->Reset();
    SetBlock({x, y}, nullptr);
}

void GameArea::FreeAllBlocks() {
    for (const Position cell : AllCells()) MakeBlockFree(cell);
}

void GameArea::DisplaceBlock(Position p) {
    // This has to come first, as it reads the kind and colour of a piece that is then reset.
    if (const LogicBlock* block = GetBlock(p)) CountOff(*block);
    MakeBlockFree(p);
}

// Makes a piece wait in its own cell as if it were falling. With no way to go it arrives in the
// first step at or after its start time, and until then FallMotion counts it as on its way.
void GameArea::LandAfter(LogicBlock& block, float seconds) {
    // A piece that falls already is in the count; adding it again would keep the board from ever
    // coming to rest.
    if (!block.IsDroping()) ++m_dropingCount;
    block.SetCurState(BlockState::Moving);
    block.droppingFrom = block.Cell();
    block.DropingStartTime = CurTime + seconds;
}

SpecialCounter& GameArea::GetSpecialCounter(TSpecialBlock special) {
    SpecialCounter& counter = m_specialDropCounter[ToNumber(special)];
    // 0 stands for a counter not yet started, which then begins at the level's current StepLimit.
    if (counter.lastDropStep == 0) counter.lastDropStep = PlayingStageData->StepLimit;
    return counter;
}

// For something destroyed: it leaves the board and adds to the total. CountOff only takes it from
// the board.
void GameArea::CountDown(TBlockColor color) {
    GameCounter& counter = GetGameCounter(color);
    --counter.currentCount;
    counter.SetTotalDestoryCount(counter.totalDestoryCount() + 1);
}

// Plain pieces are counted by colour, special ones by kind. Nuts also have a count for each
// nutIndex of 1 or 2.
void GameArea::CountOff(const LogicBlock& block) {
    if (block.special == TSpecialBlock::Normal) {
        --GetGameCounter(block.m_color).currentCount;
        return;
    }
    SpecialCounter& counter = GetSpecialCounter(block.special);
    counter.AddScheduled(-1);
    if (block.special == TSpecialBlock::Nut && block.nutIndex == 1) --counter.nut1;
    if (block.special == TSpecialBlock::Nut && block.nutIndex == 2) --counter.nut2;
}

void GameArea::TurnInto(LogicBlock& block, TSpecialBlock special) {
    // Must come before the change, because it reads the old kind. A plain red piece that becomes a
    // bomb leaves the count of its colour and joins that of the bombs.
    CountOff(block);
    block.special = special;
    if (special == TSpecialBlock::Normal)
        ++GetGameCounter(block.m_color).currentCount;
    else
        CountAndArm(block);
}

// Expects the new kind to be set already, since counter, hit count and IndirectionEat follow from
// it.
void GameArea::CountAndArm(LogicBlock& block) {
    SpecialCounter& counter = GetSpecialCounter(block.special);
    counter.AddScheduled(1);
    block.IndirectionEat = counter.Config().needIndirectionEat;
    block.specialHitCount = counter.Config().hitCount;
}

void GameArea::CalcSpecialCount() {
    constexpr auto& Kinds = GameUitil::SpecialDropPrioritylevel;
    // The recount starts from zero, so it may be repeated. Kinds outside the list, such as nuts,
    // keep the count they have.
    for (const TSpecialBlock special : Kinds) GetSpecialCounter(special).SetCurrentCount(0);
    for (const Position cell : UsedCells()) {
        const LogicBlock* block = GetBlock(cell);
        if (block != nullptr && std::find(Kinds.begin(), Kinds.end(), block->special) != Kinds.end())
            GetSpecialCounter(block->special).AddCurrentCount(1);
    }
}

void GameArea::CalcPowerDownAndGridElements() {
    // Jelly and syrup are both cleared although just one of them is filled below. The big grids
    // and Bee are only set to zero here.
    for (const TBlockColor color :
         {TBlockColor::Stone, TBlockColor::Jelly, TBlockColor::Syrup, TBlockColor::SelfGrowBlock, TBlockColor::Flower,
          TBlockColor::BigGrid1, TBlockColor::BigGrid2, TBlockColor::Bee})
        GetGameCounter(color).currentCount = 0;

    const StageData& level = *PlayingStageData;
    // In a level that collects syrup, the jelly layers count as syrup.
    const TBlockColor jelly =
        GameUitil::FindCollectSlot(level, TBlockColor::Syrup) >= 0 ? TBlockColor::Syrup : TBlockColor::Jelly;
    const std::pair<GridFlag, TBlockColor> elements[] = {{AnyStone, TBlockColor::Stone},
                                                         {AnyJelly, jelly},
                                                         {GridFlag::Chocolate, TBlockColor::SelfGrowBlock},
                                                         {GridFlag::Flower, TBlockColor::Flower}};
    constexpr GridFlag AnyElement = AnyStone | AnyJelly | GridFlag::Chocolate | GridFlag::Flower;
    for (const Position cell : AllCells()) {
        if (!level.CheckFlag(cell.x, cell.y, AnyElement)) continue;
        // A cell can add to several counters, and it adds its layers rather than one: jelly under
        // chocolate goes into both counts.
        for (const auto& [flags, color] : elements)
            if (level.CheckFlag(cell.x, cell.y, flags))
                GetGameCounter(color).currentCount += level.LayersAt(cell.x, cell.y, flags);
    }
}

// The level in play counts up to the goal in the loaded one: 7 of 10 is unfinished, 10 of 10 is
// not. The slot must be valid, so callers check for -1 first.
bool GameArea::IsUnfinished(int slot) const {
    return PlayingStageData->CollectCount[slot] < m_host.LoadedLevel()->CollectCount[slot];
}

// Goes past finished slots, so when two slots have the same colour the second is found once the
// first is full. Answers -1 when there is nothing left to collect.
int GameArea::FindUnFinishedColorCollectIndex(TBlockColor color) const {
    for (int slot = 0; slot < StageData::CollectSlots; ++slot)
        if (PlayingStageData->CollectColors[slot] == color && IsUnfinished(slot)) return slot;
    return -1;
}

// Works out anew what a cell's flags mean for hits: a count of 0 without such an obstacle, -1 with
// one. FlyBombAim rates cells by IsCollectTarget, so this has to follow a change of the flags or
// of what is collected.
void GameArea::RefreshGridData(int x, int y) {
    GridData& grid = m_gridDatas[x][y];
    grid.IndirectionEatCount = 0;
    grid.IsCollectTarget = false;
    if (!PlayingStageData->CheckFlag(x, y, AnyIndirectionEat)) return;

    grid.IndirectionEatCount = -1;
    for (const GridFlag flag : GameUitil::IndirectionEatGridFlag) {
        if (!PlayingStageData->CheckFlag(x, y, flag)) continue;
        const TBlockColor kind = GameUitil::GetColorByGridFlag(flag, Position::ToInt(x, y), m_host.LoadedLevel());
        const int slot = GameUitil::FindCollectSlot(*PlayingStageData, kind);
        // One unfinished kind is enough; the other flags can't change the answer.
        if (slot >= 0 && IsUnfinished(slot)) {
            grid.IsCollectTarget = true;
            return;
        }
    }
}

void GameArea::ProcessDelayProcessGrid() {
    Hits->ProcessDelayProcessGrid();
}

void GameArea::ProcessEatUpdate() {
    Hits->ProcessEatUpdate();
}

void GameArea::ProcessDropDownMove() {
    Motion->ProcessDropDownMove();
}

void GameArea::ProcessDropDown() {
    if (!m_needProcessDropDownEnd) return;
    // Cleared before the work, so that a call to Wake during it is kept for the next step.
    m_needProcessDropDownEnd = false;

    Gravity->RunGravity();
    Gravity->ProcessMoveEnd();
    // Matches are looked for only at rest. If one was found and nothing has begun to fall, the
    // board has to ask for the next step itself.
    if (m_dropingCount == 0 && EatingBlockCount == 0 && !m_idleStateCheckList.Empty() && IdleStateCheckEat() &&
        m_dropingCount == 0)
        Wake();
    if (IsGameType()) UpdateSwapLock();

    // UpdateSlopeLock stands first so that it runs in each pass that gets here; behind another
    // condition it would sometimes be skipped.
    if (Gravity->UpdateSlopeLock() || m_dropingCount != 0 || EatingBlockCount != 0 || m_bSlopeLocked ||
        m_isEatingBigBlock)
        return;
    if (m_host.IsSwapMoving() || !m_delayProcessGridSet.Empty()) {
        // The drop end waits for the swap and for the hits that are under way; nothing else would ask for it again.
        Wake();
        return;
    }
    // The drop end answers what has been asked for so far. Clearing the request before the call
    // keeps one that OnDropEnd makes itself.
    m_needProcessDropDownEnd = false;
    Turns->OnDropEnd();
}

bool GameArea::CreateBlock(int x, int y, int birthY, bool avoidLine) {
    return Births->CreateBlock(x, y, birthY, avoidLine);
}

// Gravity alone, without landings, matches or a drop end; answers whether it moved anything.
bool GameArea::DropDown() {
    const bool moved = Gravity->RunGravity();
    if (IsGameType()) UpdateSwapLock();
    return moved;
}

void GameArea::UpdateSwapLock() {
    Gravity->UpdateSwapLock();
}

bool GameArea::CheckEatLine(Position position, MatchCells& cells, MatchResult& result) const {
    return Search->CheckEatLine(position, cells, result);
}

bool GameArea::IsHaveLine(Position p) const {
    return Search->IsHaveLine(p);
}

bool GameArea::EatLine(Position position) {
    return Lines->EatLine(position);
}

bool GameArea::Match3GameZone() {
    return Lines->Match3GameZone();
}

bool GameArea::IdleStateCheckEat() {
    return Lines->IdleStateCheckEat();
}

bool GameArea::ProcessExchange(Position p0, Position p1) {
    return Swaps->ProcessExchange(p0, p1);
}

void GameArea::EatBlock(Position position, const EatHit& hit) {
    Hits->EatBlock(position, hit);
}

void GameArea::EatNut(int x, int y) {
    Hits->EatNut(x, y);
}

void GameArea::BombExplode(Position position, int eatRange, int impactRange, float delay, bool onlyChangeGridOnce) {
    Blasts->BombExplode(position, eatRange, impactRange, delay, onlyChangeGridOnce);
}

void GameArea::BombExplodeEffect(Position position, int eatRange, int impactRange, bool needFlash) {
    Blasts->BombExplodeEffect(position, eatRange, impactRange, needFlash);
}

void GameArea::EatALLDirLine(TBlockColor color, Position startPos, bool extraEat, float startDelay, float intervalTime,
                             LineSweep lines) {
    Blasts->EatALLDirLine(color, startPos, extraEat, startDelay, intervalTime, lines);
}

void GameArea::ProcessExplosive(Position position, float dealy) {
    Blasts->ProcessExplosive(position, dealy);
}

// Although const, this draws from the board's stream when it finds candidates, so an extra
// question changes later draws.
Position GameArea::GetFlyBombTarget(Position startPos) const {
    return Aim->GetFlyBombTarget(startPos);
}

void GameArea::HitTreasureBox() {
    Obstacles->HitTreasureBox();
}

void GameArea::InitFlowers() {
    Flowers->InitFlowers();
}

void GameArea::GenAreaElements(Position pos) {
    Elements->GenAreaElements(pos);
}

float GameArea::GenAreaBlockWhenDropEnd() {
    return Elements->GenAreaBlockWhenDropEnd();
}

bool GameArea::ProcessFlamesRise() {
    return Flames->ProcessFlamesRise();
}

int GameArea::CalcAICode() const {
    return Rating->CalcAICode();
}

int GameArea::EstimateAIScore() const {
    return Rating->EstimateAIScore();
}

// Fills the pool with new pieces, reset like those that MakeBlockFree returns. Each call adds
// another 100.
void GameArea::FillPool() {
    for (int i = 0; i < PooledBlocks; ++i) {
        LogicBlock* block = CreateBlock();
        m_capBlockFreeList.Add(block);
        block->Reset();
    }
}

// Takes over the state and the counters but not the pieces. The two settings after the assignment
// must stay behind it, or it would overwrite them.
void GameArea::CopyState(const GameArea& area) {
    static_cast<BoardState&>(*this) = area;
    m_isEatingBigBlock = false;  // here big grids leave at once
    m_genAreaGrid.clear();       // and nobody draws
    // CopyFrom is used because a counter is made for its own board; plain assignment, as in the
    // constructor, would bring in the other board's.
    for (size_t kind = 0; kind < m_specialDropCounter.size(); ++kind)
        m_specialDropCounter[kind].CopyFrom(area.m_specialDropCounter[kind]);
    m_gameCounter = area.m_gameCounter;
}

// A change that waits for a piece there waits for its copy here.
void GameArea::CopyWaitingChanges(const GameArea& area) {
    // Run this after the pieces have been copied. The set first holds pointers to the other
    // board's pieces, and each is then exchanged for the piece on the same cell here.
    m_delayProcessGridSet = area.m_delayProcessGridSet;
    m_delayProcessGridSet.ReplaceBlocks([&](const LogicBlock* block) {
        const Position cell = block->Cell();
        // A piece that has left its cell over there has no copy to wait for, so its entry gets
        // null.
        return area.GetBlock(cell) == block ? GetBlock(cell) : nullptr;
    });
}
