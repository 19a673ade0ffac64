// The board of a running level and everything that happens on it within a move: creation of pieces, gravity, matches,
// hits, blasts, and the chain of turns that ends a move. It draws nothing: what it does is told to its host and view.
//
// The same rules run on the live board (GameBlockArea), which the level controller owns, and on those where moves are
// simulated (AIBlockArea). Where a rule speaks of the level's end, its effects or its score, only the live board takes
// part.
//
// A move: its two pieces are exchanged (ExchangeBlock) and the swap resolved (ProcessExchange). Whatever is eaten goes
// through EatBlock, at once or after a delay. From then on the host pumps the board in steps: CurTime is set, the
// changes of cells that are due are made (ProcessDelayProcessGrid), eaten pieces and falling ones move on
// (ProcessEatUpdate, ProcessDropDownMove), what was generated is shown (ShowGenerated), and ProcessDropDown lets pieces
// fall into the gaps, where they may match again. Once all is still, the obstacles take their turns, one by one, and
// the host is told that the move is closed.
#pragma once

#include <deque>
#include <memory>
#include <optional>
#include <span>
#include <string_view>

#include "board/BlockPool.h"
#include "board/BoardHost.h"
#include "board/BoardState.h"
#include "board/BoardView.h"
#include "board/CellSet.h"
#include "board/GameBlock.h"
#include "board/MatchResult.h"
#include "board/SpecialCounter.h"
#include "board/WaitingChanges.h"
#include "core/GameRuntimeStatistics.h"
#include "leveldata/StageData.h"
#include "leveldata/TableRecords.h"

// A hit on one cell: what its piece shows, plays and does if that eats it, and how far it reaches.
struct EatHit {
    std::string_view effect = "";
    std::string_view audio = "";
    std::string_view anim = "";
    float delay = 0;
    bool onlyChangeGridOnce = false;  // the cell is taken at most once in a cascade
    bool eatSpecial = true;           // a special that is eaten goes off
};

// Which way a blast of whole lines clears.
enum class LineSweep { Both, Columns, Rows };

class BoardGravity;
class FallMotion;
class FlyBombAim;
class LineEater;
class MatchSearch;

class GameArea : public BoardGeometry, public BoardState, public TurnLists, public DoorStates {
    BoardHost& m_host;  // first: the workers take them when they are made
    BoardView& m_view;

public:
    GameArea(BlockAreaType areaType, BoardHost& host, BoardView& view);
    ~GameArea() override;
    GameArea(const GameArea&) = delete;
    GameArea& operator=(const GameArea&) = delete;

    const BlockAreaType type;
    bool IsGameType() const { return type == BlockAreaType::GameBlock; }
    BoardHost& Host() const { return m_host; }
    BoardView& View() const { return m_view; }

    // [x][y], null where no piece is. SetBlock puts pieces there.
    std::array<std::array<LogicBlock*, BoardRows>, BoardColumns> m_blocks{};
    // The level as it stands now: cell flags, moves left, counts collected so far.
    const std::unique_ptr<StageData> PlayingStageData = StageData::CreateStageData();
    GameRuntimeStatistics RuntimeStatistics;

    // Its workers. Who calls one includes its header.
    const std::unique_ptr<BoardGravity> Gravity;
    const std::unique_ptr<FallMotion> Motion;
    const std::unique_ptr<MatchSearch> Search;
    const std::unique_ptr<LineEater> Lines;
    const std::unique_ptr<FlyBombAim> Aim;

    // The life of a level.

    // Forgets all that went on in a level. Pieces, cells, clock and colour counters stay.
    void Clear();
    // Empties what is known of the cells.
    void ClearLogic();
    // Nothing has been counted yet: neither colours nor kinds. For each fill of an opening board.
    void ResetGameCounters();
    void SetSeed(int seed);
    // The level is won: the turns still owed are cancelled.
    void OnStageFinished();

    // Something was changed that stays as it is while a level plays, such as portals or drop schedules. The level
    // editor says so; a simulation then copies the whole level anew.
    void LevelChanged() { ++m_levelVersion; }
    int LevelVersion() const { return m_levelVersion; }
    // The board that is hitting, or asking, a special block of its level right now.
    static GameArea* Acting() { return s_acting; }
    // The level's special blocks, null without any. What they do from here on, they do to this board.
    SpecialBlockData* SpecialBlocks();
    void GenerateGrass();
    void ProcessSpecialWhenHit(Position p);
    // Keeps the template of a big grid for as long as the board may refer to it.
    const BigGridData* KeepBigGridData(BigGridData data);

    // Cells and pieces.

    LogicBlock* GetBlock(Position p) const { return m_blocks[p.x][p.y]; }
    // Stands a piece on the cell, or none.
    void SetBlock(Position p, LogicBlock* block) {
        m_blocks[p.x][p.y] = block;
        m_pieces.Put(p, block != nullptr);
        if (block == nullptr) return NoteState(p, BlockState::Normal);
        block->x = p.x;
        block->y = p.y;
        OnStateChanged(*block);
    }
    // The cells where pieces stand; and those of them that fall, have reached their cell, or are being eaten.
    const CellSet& Pieces() const { return m_pieces; }
    const CellSet& Falling() const { return m_falling; }
    const CellSet& Arrived() const { return m_arrived; }
    const CellSet& Eaten() const { return m_eaten; }
    // Rises with each change of what a cell's piece does.
    unsigned StateChanges() const { return m_stateChanges; }
    // Each piece tells it.
    void OnStateChanged(LogicBlock& block) {
        if (GetBlock(block.Cell()) != &block) return;
        NoteState(block.Cell(), block.CurState());
        if (block.CurState() == BlockState::Moving) block.EarliestLanding = m_nextLandingTime = 0;
    }
    // The same as a piece of the live board; null on the simulated one.
    GameBlock* GetGameBlock(Position p) const;
    GridData& Grid(Position p) { return m_gridDatas[p.x][p.y]; }
    const GridData& Grid(Position p) const { return m_gridDatas[p.x][p.y]; }
    static bool CheckPosAvailable(Position p) { return p.IsOnBoard(); }
    bool HasRopes(int x, int y, TDirection dir) const;
    // The colour that a cell shows to the match rules: none for a plain piece that falls, nor for a colourless kind.
    TBlockColor GetBlockColor(Position p) const {
        const LogicBlock* block = CheckPosAvailable(p) ? GetBlock(p) : nullptr;
        if (block == nullptr) return TBlockColor::None;
        const bool shows = block->special == TSpecialBlock::Normal ? !block->IsDroping()
                                                                   : SepcialDropConfig::Of(block->special).hasColor;
        return shows ? block->m_color : TBlockColor::None;
    }

    // Whether the player could take hold of what stands there.
    bool IsPickable(Position p) const {
        const LogicBlock* block = GetBlock(p);
        return block != nullptr && block->SelectAble();
    }
    // Whether any piece is in that state.
    bool HasPiece(BlockState state) const;

    // What covers a cell. A shielded cell lets no hit through to its piece and obstacles; a held one has a treasure box
    // or a collect box.
    bool IsShielded(Position p) const {
        const auto& blocks = PlayingStageData->specialBlockData;
        return blocks != nullptr && !blocks->CanHitOtherBlock(p);
    }
    bool IsHeldInBox(Position p) const {
        return PlayingStageData->CheckFlag(p.x, p.y, GridFlag::TreasureBox | GridFlag::CollectBox);
    }
    bool IsBehindClosedDoor(Position p) const {
        return PlayingStageData->CheckFlag(p.x, p.y, GridFlag::RoundDoor) && !Grid(p).doorOpen;
    }
    bool IsCovered(Position p) const { return IsShielded(p) || IsHeldInBox(p) || IsBehindClosedDoor(p); }
    bool IsDoorOpen(int x, int y) const override { return m_gridDatas[x][y].doorOpen; }
    // The target slot of this kind that still lacks pieces, or -1.
    int FindUnFinishedColorCollectIndex(TBlockColor color) const;
    bool IsUnfinished(int slot) const;
    // Finds out anew whether the cell's obstacle can be hit from next door and counts toward a target.
    void RefreshGridData(int x, int y);
    // The first of these, as it was found out.
    bool IsIndirectionEatGrid(int x, int y) const;

    // Fills the cell with a new piece. `birthY` is the row of the birth cell. With `avoidLine`, for the opening board,
    // it makes no special and answers false when every colour forms a line.
    bool CreateBlock(int x, int y, int birthY, bool avoidLine);
    // Puts a plain piece of that colour onto an empty cell.
    void PlaceBlock(Position cell, TBlockColor color);
    TBlockColor GetRandomColor();
    // A random plain piece's cell, by one draw of the stream; unavailable when there is none.
    Position FindRandomPos(TBlockColor excludeColor = TBlockColor::None, std::span<const Position> excludePos = {});
    // A new piece, which the board owns.
    virtual LogicBlock* CreateBlock() = 0;
    // The next free piece of the pool, made ready.
    virtual LogicBlock* GetFreeCapBlock() = 0;
    // Gives the cell's piece back to the pool.
    void MakeBlockFree(int x, int y);
    void MakeBlockFree(Position p) { MakeBlockFree(p.x, p.y); }
    void FreeAllBlocks();
    // As MakeBlockFree, when something else takes the cell: the piece no longer counts among those on the board.
    void DisplaceBlock(Position p);
    // The piece leaves, or turns into something else: it no longer counts as what it is.
    void CountOff(const LogicBlock& block);
    // The piece becomes one of that kind, counts as such, and takes its hits.
    void TurnInto(LogicBlock& block, TSpecialBlock special);

    GameCounter& GetGameCounter(TBlockColor color) { return m_gameCounter[ToNumber(color)]; }
    SpecialCounter& GetSpecialCounter(TSpecialBlock special);
    // Recounts the special pieces on the board.
    void CalcSpecialCount();
    // Recounts jelly, stone, chocolate and flowers.
    void CalcPowerDownAndGridElements();

    // The pump, every step in this order.

    void ProcessDelayProcessGrid();
    void ProcessEatUpdate();
    void ProcessDropDownMove();
    bool HasGenerated() const { return !m_genAreaGrid.empty() || !m_genAreaBlocks.empty(); }
    void ShowGenerated(bool nothingMoving);
    void ProcessDropDown();

    // One gravity pass; true when anything moved or was created.
    bool DropDown();
    // Notes for the player's touches how far down each column is busy.
    void UpdateSwapLock();

    // Matches and swaps.

    // Looks for a match through the cell. Changes nothing but `cells`, of which `sameColorCount` are valid.
    bool CheckEatLine(Position position, MatchCells& cells, MatchResult& result) const;
    // Finds the match through the cell and eats it.
    bool EatLine(Position position);
    // The same for every piece on the board.
    bool Match3GameZone();
    // A cell that has changed without a fall is looked at once the board is idle, or with IdleStateCheckEat.
    void SetIdleStateEatPos(Position pos);
    bool IdleStateCheckEat();
    // Whether the piece is part of a run of three or more.
    bool IsHaveLine(Position p) const;

    // Swaps the two cells' pieces in the grid, nothing else.
    void ExchangeBlock(Position position1, Position position2) {
        LogicBlock* first = GetBlock(position1);
        SetBlock(position1, GetBlock(position2));
        SetBlock(position2, first);
    }
    // Resolves a swap whose pieces stand exchanged already. False when it was refused and undone.
    bool ProcessExchange(Position p0, Position p1);

    // Hits and blasts.

    // Anything that clears or hits one cell goes through here.
    void EatBlock(Position position, const EatHit& hit = {});
    // Every cell within so many steps. The impact range draws only.
    void BombExplode(Position position, int eatRange, int impactRange, float delay, bool onlyChangeGridOnce);
    // Flashes the cells within a blast and pushes the pieces around it.
    void BombExplodeEffect(Position position, int eatRange, int impactRange, bool needFlash);
    // With `extraEat` three wide.
    void EatALLDirLine(TBlockColor color, Position startPos, bool extraEat, float startDelay, float intervalTime,
                       LineSweep lines);
    void ProcessExplosive(Position position, float dealy);
    // Collects the nut on the cell.
    void EatNut(int x, int y);
    // Where a flying bomb that starts here would land. The choice draws from the board's stream.
    Position GetFlyBombTarget(Position startPos);

    // One hit on the obstacle that lies on a cell. Answers whether that changed anything; none where there is nothing
    // to hit. A flower takes a match only in the colours of its petals.
    std::optional<bool> HitObstacle(Position pos, TBlockColor color, bool isFromBeside);
    void HitJelly(Position pos);
    void EatAround(int x, int y, const DelayProceedGrid& grid);
    // A key was eaten: every treasure box is hit.
    void HitTreasureBox();
    // Gives the flowers their petals.
    void InitFlowers();

    // The turns after a move.

    // Clears the marks that a cell and its piece keep for one cascade.
    void OnDropEndResetLogicFlag(int x, int y);
    // Lets the flames that were hit rise. True when one has reached a torch: it burns the board.
    bool ProcessFlamesRise();
    // Seconds from the arrival of a flame at its torch until its fire sets out for the cell.
    static float FlameDelay(Position torch, Position cell);
    // How a flame is shown that leaves the cell upwards, or by the portal that ends there.
    std::string_view FlameFlightFrom(Position cell) const;
    // The piece counts as falling for so long, in its cell: its picture is still on its way.
    void LandAfter(LogicBlock& block, float seconds);
    // Plans what the piece on the cell leaves around it when it goes.
    void GenAreaElements(Position pos);
    // Carries out what has waited for the board to settle; answers how long that can be watched.
    float GenAreaBlockWhenDropEnd();

    // Ratings of a board at rest.

    // Adds up the pieces and where they stand: boards that differ seldom have the same code.
    int CalcAICode() const;
    // 999 when one move completes the first target not met, 200 when two specials can be swapped, 100 when a colour
    // bomb can, else 0.
    int EstimateAIScore();

protected:
    void FillPool();
    LogicBlock* TakeFromPool() { return m_capBlockFreeList.Take(); }
    // Takes over all that this board needs to go on from where the other stands, except the pieces and the level.
    void CopyState(const GameArea& area);
    // The changes that wait there wait here too. For a board that has its pieces already.
    void CopyWaitingChanges(const GameArea& area);

private:
    // What became of a hit on a neighbour's obstacle.
    enum class Splash { Taken, Passed };
    // What a hit on a cell reaches.
    enum class HitTarget { Nothing, Cell, Piece };

    // The level and its targets (GameArea.cpp)
    void ResetSpecialCounters();
    int FirstUnfinishedSlot() const;
    TBlockColor GetUnFinishedCollectColor() const;
    int GetUnFinishedCountToCollect() const;

    // New pieces (GameAreaCreation.cpp)
    TSpecialBlock ChooseSpecial(int x, int birthY);
    LogicBlock& TakeBlock(Position cell, TBlockColor color);
    void ShowNew(LogicBlock& block);
    void GiveKind(LogicBlock& block);
    void CountAndArm(LogicBlock& block);
    bool AvoidLine(LogicBlock& block);
    TBlockColor GetNextColor(TBlockColor color) const;

    // A swap and what two specials do (GameAreaSwap.cpp)
    void ForgetHits();
    bool ResolvePlainSwap(Position p0, Position p1);
    void ResolveSpecialPair(Position p0, Position p1, TSpecialBlock s0, TSpecialBlock s1);
    void ResolveRainbowPair(Position p0, Position p1, TSpecialBlock s0, TSpecialBlock s1);
    void ResolveBombPair(Position p0, Position p1);
    void CommitExchange();
    void EatPair(Position p, std::string_view effect, std::string_view audio = "");
    void FocusCamera(Position p);
    void EatAColor(TBlockColor color, Position startPos);
    void WipeColor(TBlockColor color, Position startPos, float delay);
    void BigXBomb(TBlockColor color, Position pos, bool onlyChangeGridOnce);

    // Specials that go off (GameAreaBlasts.cpp)
    void Detonate(LogicBlock& block, Position position, float delay, bool onlyChangeGridOnce, bool firstEat);
    TBlockColor MostFrequentColor() const;
    void EatRays(TSpecialBlock special, TBlockColor color, Position from, float delay, bool onlyChangeGridOnce);
    void EatDirLine(TBlockColor color, Position startPos, float startDelay, float intervalTime, TDirection dir,
                    bool onlyChangeGridOnce);
    bool IsSparedByEffect(const LogicBlock& block) const;
    void AbsorbRay(LogicBlock& block, Position cell, float time);
    void ShowRayHit(Position cell, TBlockColor color, float flashDelay, float pushDelay);
    void MarkHit(Position cell, HitType hit);
    void EatAllByFlame(LogicBlock& block);

    // Flying bombs (GameAreaFlyBombs.cpp)
    void StartFlyBomb(Position starPos, float dely, TSpecialBlock flySpecial);
    void LandFlyBomb(Position target, float landing, TSpecialBlock carried, TBlockColor color);
    void FlyBombExplode(Position position, float delay, bool onlyChangeGridOnce);
    void AddFlyBombCollect(float dely, std::string_view effectName, Position pos);

    // The life of a hit (GameAreaEating.cpp)
    HitTarget TargetOfHit(Position p) const;
    bool HitToEatBlock(LogicBlock& block);
    void AddDelayProceedGrid(int x, int y, float delay, LogicBlock* block);
    void ProcessEatChanges(const DelayProceedGrid& processGrid);
    bool HitCellObstacle(Position p);
    void HitPiece(LogicBlock& block, const DelayProceedGrid& processGrid);
    void HitObstaclePiece(const LogicBlock& block, Position p);
    void FinishEat(const LogicBlock& block, Position p);
    void ChangeEatenPiece(TSpecialBlock special, Position p);

    // Its splash onto the cells beside it (GameAreaSplash.cpp)
    Splash SplashObstacle(Position p, TBlockColor color, const LogicBlock* eaten);
    void SplashPiece(Position p);

    // The end of a drop (GameAreaDropEnd.cpp)
    void OnDropEnd();
    void StartTurn(TSpecialEffect effect);
    bool IsSpreadingDue();
    void CountMove();
    bool OnDropEndValidateTimeBombIsBombed(int x, int y) const;
    void CloseMove();
    void RiseFlame(LogicBlock& flame, Position cell);
    Position NextForFlame(Position cell) const;
    float DropPassedPieces(const Path& path);

    // Obstacles of cells (GameAreaObstacles.cpp)
    void CountDown(TBlockColor color);
    void AskForDropWhenStill();
    void OpenCell(Position p, GridFlag obstacle);
    void HitCage(Position pos);
    bool HitJetBottle(int x, int y);
    void HitChocolate(Position pos);
    void HitStone(Position pos);
    void HitCollectBox(Position pos);
    void HitSyrup(Position pos, float dely);
    void HitFishBirth(Position pos);
    void CloseFishBirth(Position pos);
    void ClearKeys();

    // Flowers (GameAreaFlowers.cpp)
    bool HitFlower(Position pos, TBlockColor hitColor);
    void DrawPetals(const FlowerColors& wanted, FlowerColors& petals);
    bool CanDrawOtherThan(const FlowerColors& petals) const;
    int PetalToClear(const FlowerColors& petals, TBlockColor hitColor) const;
    bool IsPetalWanted(TBlockColor petal) const;
    bool IsAnyPetalWanted() const;

    // Big grids (GameAreaBigGrids.cpp)
    bool HitBigGrid(Position pos, bool bChangeClearAroundFlag);
    void RemoveBigGrid(Position pos, bool bDropDown, float delay);
    void TearDownBigGrid(Position pos, Position origin, bool bDropDown);

    // Pieces that are obstacles (GameAreaPieces.cpp)
    void HitVirus(Position pos);
    void HitFissionVirus(Position pos);
    void HitSuperVirus(Position pos);
    void HitRandomItemBox(Position pos);
    void HitWenXiang(Position pos);
    void HitBee(int x, int y);
    void HitFlame(Position pos);

    // Random boxes (GameAreaRandomBoxes.cpp)
    void HitRandomBox(Position pos);
    void GenRandomBox(LogicBlock& block, Position p);
    int DrawBoxOutcome();

    // What pieces generate around them (GameAreaGeneration.cpp)
    void CreateLine(bool isColumn, Position center, int posStart, int posEnd, int data);
    void CreateCircle(Position posStart, int circleNum, int data);
    void CreateReachElements(int data, int& dealIndex, Position cell, Position centerPos, float animSpace);
    bool AddJelly(Position cell, GridFlag jelly);
    bool CanGenerateAt(const DelyGen& generation) const;
    bool IsGenerationDue() const;

    // Ratings (GameAreaRating.cpp)
    int CountTowardTarget(Position searched) const;

    void NoteState(Position p, BlockState state) {
        ++m_stateChanges;
        m_falling.Put(p, state == BlockState::Moving);
        m_arrived.Put(p, state == BlockState::MovingEnd);
        m_eaten.Put(p, state == BlockState::Eating);
    }

    static inline GameArea* s_acting = nullptr;

    std::array<SpecialCounter, ToNumber(TSpecialBlock::Max)> m_specialDropCounter;
    std::array<GameCounter, ToNumber(TBlockColor::MaxCount)> m_gameCounter;
    CellSet m_pieces;
    CellSet m_falling, m_arrived, m_eaten;
    unsigned m_stateChanges = 0;
    BlockPool m_capBlockFreeList;
    WaitingChanges m_delayProcessGridSet;
    std::deque<BigGridData> m_bigGridTemplates;
    int m_levelVersion = 0;

    const float m_flyBombDuration;
    // The colours of the two pieces of a swap; they tint its blasts.
    TBlockColor exchangeColor = TBlockColor::None;
    TBlockColor currentColor = TBlockColor::None;
};
