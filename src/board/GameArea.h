// The board of a running level: its cells and pieces, the counters, the random stream, and what the current move still
// owes. What happens on it is done by its workers, each a class with a header of its own, which are listed below. It
// draws nothing: what is done to it is told to its host and view.
//
// The same rules run on the live board (GameBlockArea), which the level controller owns, and on those where moves are
// simulated (AIBlockArea). Where a rule speaks of the level's end, its effects or its score, only the live board takes
// part.
//
// A move: its two pieces are exchanged (ExchangeBlock) and the swap resolved (ProcessExchange). Whatever is eaten goes
// through EatBlock, at once or after a delay. From then on the host pumps the board in steps, until it is still and the
// obstacles have taken their turns, one by one.
#pragma once

#include <deque>
#include <memory>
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

class AreaElements;
class BigGridHits;
class BoardBlasts;
class BoardGravity;
class BoardHits;
class BoardRating;
class CellObstacles;
class DropEnd;
class FallMotion;
class FlameRise;
class FlowerPetals;
class FlyBombAim;
class FlyingBombs;
class LineEater;
class MatchSearch;
class PieceBirths;
class PieceObstacles;
class SwapRules;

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
    WaitingChanges m_delayProcessGridSet;  // hits that reach their cells later

    // The workers. Who calls one includes its header.
    const std::unique_ptr<PieceBirths> Births;             // which piece is born
    const std::unique_ptr<BoardGravity> Gravity;           // where pieces fall and land
    const std::unique_ptr<FallMotion> Motion;              // how they move on their way
    const std::unique_ptr<MatchSearch> Search;             // finds matches and moves
    const std::unique_ptr<LineEater> Lines;                // eats the matches
    const std::unique_ptr<SwapRules> Swaps;                // what a swap does
    const std::unique_ptr<BoardHits> Hits;                 // what a hit on a cell does
    const std::unique_ptr<BoardBlasts> Blasts;             // specials that go off
    const std::unique_ptr<FlyingBombs> FlyBombs;           // the flight of a flying bomb
    const std::unique_ptr<FlyBombAim> Aim;                 // where it lands
    const std::unique_ptr<CellObstacles> Obstacles;        // those that lie in a cell
    const std::unique_ptr<FlowerPetals> Flowers;           // among them
    const std::unique_ptr<BigGridHits> BigGrids;           // those of several cells
    const std::unique_ptr<PieceObstacles> ObstaclePieces;  // those that are pieces
    const std::unique_ptr<AreaElements> Elements;          // what a piece leaves around it
    const std::unique_ptr<DropEnd> Turns;                  // who takes a turn when the board is still
    const std::unique_ptr<FlameRise> Flames;               // flames that were hit
    const std::unique_ptr<BoardRating> Rating;             // how good a board is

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

    // Pieces.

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
    // Swaps the two cells' pieces in the grid, nothing else.
    void ExchangeBlock(Position position1, Position position2) {
        LogicBlock* first = GetBlock(position1);
        SetBlock(position1, GetBlock(position2));
        SetBlock(position2, first);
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
    // Whether any piece is in that state.
    bool HasPiece(BlockState state) const;
    // The same as a piece of the live board; null on the simulated one.
    GameBlock* GetGameBlock(Position p) const;
    // Whether the player could take hold of what stands there.
    bool IsPickable(Position p) const {
        const LogicBlock* block = GetBlock(p);
        return block != nullptr && block->SelectAble();
    }
    // The colour that a cell shows to the match rules: none for a plain piece that falls, nor for a colourless kind.
    TBlockColor GetBlockColor(Position p) const {
        const LogicBlock* block = p.IsOnBoard() ? GetBlock(p) : nullptr;
        if (block == nullptr) return TBlockColor::None;
        const bool shows = block->special == TSpecialBlock::Normal ? !block->IsDroping()
                                                                   : SepcialDropConfig::Of(block->special).hasColor;
        return shows ? block->m_color : TBlockColor::None;
    }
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
    // The piece counts as falling for so long, in its cell: its picture is still on its way.
    void LandAfter(LogicBlock& block, float seconds);

    // Cells.

    GridData& Grid(Position p) { return m_gridDatas[p.x][p.y]; }
    const GridData& Grid(Position p) const { return m_gridDatas[p.x][p.y]; }
    bool HasRopes(int x, int y, TDirection dir) const;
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
    // Finds out anew whether the cell's obstacle can be hit from next door and counts toward a target.
    void RefreshGridData(int x, int y);
    // The first of these, as it was found out.
    bool IsIndirectionEatGrid(int x, int y) const;
    // The cell, and what stands there, remember what hit them last.
    void MarkHit(Position cell, HitType hit);
    // Clears the marks that both keep for one cascade.
    void OnDropEndResetLogicFlag(int x, int y);
    // A cell that has changed without a fall is looked at for a match once the board is idle, or with
    // IdleStateCheckEat.
    void SetIdleStateEatPos(Position pos);

    // Counters.

    GameCounter& GetGameCounter(TBlockColor color) { return m_gameCounter[ToNumber(color)]; }
    SpecialCounter& GetSpecialCounter(TSpecialBlock special);
    bool HasKind(TSpecialBlock special) const { return m_specialDropCounter[ToNumber(special)].currentCount() != 0; }
    // An obstacle of that kind, or a layer of it, is gone.
    void CountDown(TBlockColor color);
    // The piece leaves, or turns into something else: it no longer counts as what it is.
    void CountOff(const LogicBlock& block);
    // The piece becomes one of that kind, counts as such, and takes its hits.
    void TurnInto(LogicBlock& block, TSpecialBlock special);
    // The last two of these, for one that is of its new kind already.
    void CountAndArm(LogicBlock& block);
    // Recounts the special pieces on the board.
    void CalcSpecialCount();
    // Recounts jelly, stone, chocolate and flowers.
    void CalcPowerDownAndGridElements();
    bool IsUnfinished(int slot) const;
    // The target slot of this kind that still lacks pieces, or -1.
    int FindUnFinishedColorCollectIndex(TBlockColor color) const;

    // The pump, every step in this order. CurTime is set before.

    void ProcessDelayProcessGrid();  // hits that are due reach their cells
    void ProcessEatUpdate();         // eaten pieces leave
    void ProcessDropDownMove();      // falling pieces move on
    // What was generated shows between these two (AreaElements).
    bool HasGenerated() const { return !m_genAreaGrid.empty() || !m_genAreaBlocks.empty(); }
    void ProcessDropDown();  // pieces fall, land and match; once all is still, the next turn begins

    // Handed on to the workers, whose headers say more.

    bool CreateBlock(int x, int y, int birthY, bool avoidLine);
    bool DropDown();
    void UpdateSwapLock();
    bool CheckEatLine(Position position, MatchCells& cells, MatchResult& result) const;
    bool IsHaveLine(Position p) const;
    bool EatLine(Position position);
    bool Match3GameZone();
    bool IdleStateCheckEat();
    bool ProcessExchange(Position p0, Position p1);
    void EatBlock(Position position, const EatHit& hit = {});
    void EatNut(int x, int y);
    void BombExplode(Position position, int eatRange, int impactRange, float delay, bool onlyChangeGridOnce);
    void BombExplodeEffect(Position position, int eatRange, int impactRange, bool needFlash);
    void EatALLDirLine(TBlockColor color, Position startPos, bool extraEat, float startDelay, float intervalTime,
                       LineSweep lines);
    void ProcessExplosive(Position position, float dealy);
    Position GetFlyBombTarget(Position startPos) const;
    void HitTreasureBox();
    void InitFlowers();
    void GenAreaElements(Position pos);
    float GenAreaBlockWhenDropEnd();
    bool ProcessFlamesRise();
    int CalcAICode() const;
    int EstimateAIScore() const;

protected:
    void FillPool();
    LogicBlock* TakeFromPool() { return m_capBlockFreeList.Take(); }
    // Takes over all that this board needs to go on from where the other stands, except the pieces and the level.
    void CopyState(const GameArea& area);
    // The changes that wait there wait here too. For a board that has its pieces already.
    void CopyWaitingChanges(const GameArea& area);

private:
    void ResetSpecialCounters();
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
    std::deque<BigGridData> m_bigGridTemplates;
    int m_levelVersion = 0;
};
