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
#include "board/BoardCells.h"
#include "board/BoardHost.h"
#include "board/BoardView.h"
#include "board/GameBlock.h"
#include "board/MatchResult.h"
#include "board/WaitingChanges.h"
#include "core/GameRuntimeStatistics.h"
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

class GameArea : public BoardCells, public TurnLists {
    BoardHost& m_host;  // first: the workers take them when they are made
    BoardView& m_view;

public:
    GameArea(BlockAreaType areaType, BoardHost& host, BoardView& view);
    ~GameArea() override;

    const BlockAreaType type;
    bool IsGameType() const { return type == BlockAreaType::GameBlock; }
    BoardHost& Host() const { return m_host; }
    BoardView& View() const { return m_view; }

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
    // The level's special blocks, null without any.
    SpecialBlockData* SpecialBlocks() const { return PlayingStageData->specialBlockData.get(); }
    void GenerateGrass();
    void ProcessSpecialWhenHit(Position p);
    // Keeps the template of a big grid for as long as the board may refer to it.
    const BigGridData* KeepBigGridData(BigGridData data);

    // Pieces.

    // The same as a piece of the live board; null on the simulated one.
    GameBlock* GetGameBlock(Position p) const;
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

    // Counters and targets.

    GameCounter& GetGameCounter(TBlockColor color) { return m_gameCounter[ToNumber(color)]; }
    SpecialCounter& GetSpecialCounter(TSpecialBlock special);
    bool HasKind(TSpecialBlock special) const { return m_specialDropCounter[ToNumber(special)].currentCount() != 0; }
    // An obstacle of that kind, or a layer of it, is gone.
    void CountDown(TBlockColor color);
    // The piece leaves, or turns into something else: it no longer counts as what it is.
    void CountOff(const LogicBlock& block);
    // The piece becomes one of that kind, counts as such, and takes its hits.
    void TurnInto(LogicBlock& block, TSpecialBlock special);
    // The same for one that is of its new kind already, and counts as nothing.
    void CountAndArm(LogicBlock& block);
    // Recounts the special pieces on the board.
    void CalcSpecialCount();
    // Recounts jelly, stone, chocolate and flowers.
    void CalcPowerDownAndGridElements();
    bool IsUnfinished(int slot) const;
    // The target slot of this kind that still lacks pieces, or -1.
    int FindUnFinishedColorCollectIndex(TBlockColor color) const;
    // Finds out anew whether the cell's obstacle can be hit from next door and counts toward a target.
    void RefreshGridData(int x, int y);

    // A step of the board: CurTime is set, then these follow in this order.

    void ProcessDelayProcessGrid();  // hits that are due reach their cells
    void ProcessEatUpdate();         // eaten pieces leave
    void ProcessDropDownMove();      // falling pieces move on
    void ProcessDropDown();          // pieces set out, land and match; once all is still, the next turn begins
    // Before the last of them, whether the screen has to be told of new elements (AreaElements).
    bool HasGenerated() const { return !m_genAreaGrid.empty() || !m_genAreaBlocks.empty(); }

    // Lines that hand on to the workers, whose headers say more.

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

    std::array<SpecialCounter, ToNumber(TSpecialBlock::Max)> m_specialDropCounter;
    std::array<GameCounter, ToNumber(TBlockColor::MaxCount)> m_gameCounter;
    BlockPool m_capBlockFreeList;
    std::deque<BigGridData> m_bigGridTemplates;
    int m_levelVersion = 0;
};
