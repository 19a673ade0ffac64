// The board of a running level and everything that happens on it within a move: creation of pieces, gravity, matches,
// hits, blasts, and the chain of turns that ends a move. It draws nothing: what it does is told to its host and view.
//
// The same rules run on two boards, both owned by the level controller: the live one (GameBlockArea) and the one on
// which moves are simulated (AIBlockArea). Where a rule speaks of the level's end, its effects or its score, only the
// live board takes part.
//
// The host pumps the board once a frame: CurTime, ProcessDelayProcessGrid, ProcessEatUpdate, ProcessDropDownMove,
// then the drawing with ShowGenerated, then ProcessDropDown.
#pragma once

#include <array>
#include <deque>
#include <memory>
#include <span>
#include <string_view>
#include <vector>

#include "board/BoardGeometry.h"
#include "board/BoardHost.h"
#include "board/BoardView.h"
#include "board/GameBlock.h"
#include "board/GridData.h"
#include "board/InlineList.h"
#include "board/LogicBlock.h"
#include "board/MyRandom.h"
#include "board/SpecialCounter.h"
#include "core/GameRuntimeStatistics.h"
#include "leveldata/PurchasedItem.h"
#include "leveldata/StageData.h"
#include "leveldata/TableRecords.h"

// A change of a cell that waits for its time.
struct DelayProceedGrid {
    int x = 0;
    int y = 0;
    double startTime = 0;         // board time
    LogicBlock* block = nullptr;  // the piece whose eat caused it, if one did
};

// A piece that an automatic portal carries on; none where the ring has an empty cell.
struct AutoMoveBlock {
    Position from;
    Position to;
    LogicBlock* block = nullptr;
    bool bGap = false;  // the cells are no neighbours
};

// An element that a piece leaves behind around its cell.
struct DelyGen {
    TSpecialBlock genSpecial = TSpecialBlock::Normal;  // what the cell's piece becomes; Normal for a cell flag
    GridFlag genFlag = GridFlag::NotGenerateCap;       // the flag the cell gets; NotGenerateCap for none
    bool genInStopDroping = false;                     // it waits until the board has settled
    float genTime = 0;                                 // seconds until the screen shows it
    int x = 0;
    int y = 0;
    int source = 0;        // the packed cell of the piece
    bool applied = false;  // the board has it; only the screen lacks it
    bool dropped = false;  // the cell could not take it
};

// What a match looks like from the cell it is looked for from.
struct MatchResult {
    TSpecialBlock genSpecial = TSpecialBlock::Normal;  // the special it makes
    Position posToGenSpecial = Position::UnAvailablePos;
    int maxCountInSameDir = 1;  // the longest run
    int sameColorCount = 1;     // cells of the match
    int scoreKItem = 4;
};

// A swap of two neighbours.
struct BoardMove {
    Position from;
    Position to;
};

class GameArea : public BoardGeometry, public DoorStates {
public:
    using MatchCells = std::array<Position, 20>;
    using Path = InlineList<Position, 20>;

    GameArea(BlockAreaType areaType, BoardHost& host, BoardView& view);
    ~GameArea() override;
    GameArea(const GameArea&) = delete;
    GameArea& operator=(const GameArea&) = delete;

    // === State =====================================================================================================
    // Open to the level controller and the obstacle turns, which work on it between the board's own steps.

    const BlockAreaType type;
    double CurTime = 0;                                                       // the board's clock in seconds
    std::array<std::array<LogicBlock*, BoardRows>, BoardColumns> m_blocks{};  // [x][y], null where no piece is
    std::array<std::array<GridData, BoardRows>, BoardColumns> m_gridDatas{};

    // The level as it stands now: cell flags, moves left, counts collected so far.
    const std::unique_ptr<StageData> PlayingStageData = StageData::CreateStageData();
    GameRuntimeStatistics RuntimeStatistics;
    MyRandom m_gameSeed;  // every draw that decides the board

    // Gravity.
    int m_dropingCount = 0;                 // pieces falling now
    int EatingBlockCount = 0;               // pieces being eaten now
    bool Dropping = false;                  // the cascade and the turns of a move are under way
    bool m_needProcessDropDownEnd = false;  // the board has changed and must settle again
    bool StopDropping = false;
    bool m_bDropFromLeft = true;  // the side from which slides are tried first
    bool m_bSlopeLocked = false;
    std::array<int, BoardColumns> m_slopeDropLock{};  // by column, the row from which no slide may enter yet
    bool m_isEatingBigBlock = false;                  // a big grid is leaving; the board waits

    // The move and the turns it owes.
    bool m_stepChange = false;       // a real move started the cascade
    bool m_isExchangeMatch = false;  // the next match is the swap's own
    int m_curEatingID = 100;
    bool m_hasAutoPortal = false;
    bool m_needAutoPortalMove = false;
    bool m_needVirusInfect = false;
    bool m_needVirusFission = false;
    bool m_needSuperVirusRecovery = false;
    bool m_needGrowChocolate = false;
    bool m_needBubbleChangeColor = false;
    bool m_needDoorChange = false;
    bool m_needJetingBlock = false;
    bool m_timeBombIsBombed = false;
    int m_chocolateMachineGrownLeftStep = 0;  // growths to skip
    Position m_chocolateMachinePos = Position::UnAvailablePos;

    // What the turns work with.
    PositionList m_idleStateCheckList;  // cells to look at for a line once the board is idle
    InlineList<AutoMoveBlock, BoardCellCount> m_autoMoveList;
    float AutoMoveDuration = 0.4f;
    InlineMap<int, int, BoardCellCount> m_virusInfects;  // infected cell, and the cell the virus came from
    InlineList<int, BoardCellCount> m_normalCanUsePosList;
    InlineList<int, BoardCellCount> m_bombCanUsePosList;
    InlineMap<Position, InlineList<Position, 3>, BoardCellCount> m_jetMap;  // jet bottles and their targets
    InlineMap<int, PurchasedItem, BoardCellCount> m_genItems;               // items won, by packed cell
    InlineList<Path, BoardCellCount> flamesPaths;  // the cells each risen flame passed, and its last
    PositionList arriveFlames;
    bool flamesRising = false;  // the screen still shows them rise
    // Generations that wait for the board to settle, and those that only the screen still has to show.
    std::vector<DelyGen> m_genAreaBlocks;
    std::vector<DelyGen> m_genAreaGrid;

    // Flying bombs.
    PositionList m_flyBombTargetExceptList;
    const float m_flyBombDuration;
    // The colours of the two pieces of a swap; they tint its blasts.
    TBlockColor exchangeColor = TBlockColor::None;
    TBlockColor currentColor = TBlockColor::None;

    // === The level =================================================================================================

    bool IsGameType() const { return type == BlockAreaType::GameBlock; }
    BoardHost& Host() const { return m_host; }
    BoardView& View() const { return m_view; }

    // Back to the state before a level: counters, turns and queues. Pieces, cells and colour counters stay.
    void Clear();
    // Empties what is known of the cells.
    void ClearLogic();
    // What a level before this one may have left and Clear keeps: the turns owed, their waiting counts, and the
    // counters by colour. For the set-up of a level; the counters also before each new fill of its opening board.
    void ResetTurns();
    void ResetGameCounters();
    // Turns the live board's keys into plain pieces.
    void ClearKeys();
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

    // Keeps the template of a big grid for as long as the board may refer to it.
    const BigGridData* KeepBigGridData(BigGridData data);

    // === Pieces and counters =======================================================================================

    LogicBlock* GetBlock(Position p) const { return m_blocks[p.x][p.y]; }
    // Stands a piece on the cell, or none.
    void SetBlock(Position p, LogicBlock* block) {
        m_blocks[p.x][p.y] = block;
        if (block == nullptr) return;
        block->x = p.x;
        block->y = p.y;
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

    GameCounter& GetGameCounter(TBlockColor color) { return m_gameCounter[ToNumber(color)]; }
    SpecialCounter& GetSpecialCounter(TSpecialBlock special);
    // Recounts the special pieces on the board.
    void CalcSpecialCount();
    // Recounts jelly, stone, chocolate and flowers.
    void CalcPowerDownAndGridElements();

    // The first target that is not met, and what it still needs.
    TBlockColor GetUnFinishedCollectColor() const;
    int GetUnFinishedCountToCollect() const;
    int GetUnFinishedCollectColorCount() const;
    // Finds out anew whether the cell's obstacle can be hit from next door and counts toward a target.
    void RefreshGridData(int x, int y);
    bool IsIndirectionEatGrid(int x, int y) const;

    // What covers a cell. A shielded cell lets no hit through to its piece and obstacles; a held one has a treasure box
    // or a collect box.
    bool IsShielded(Position p) const;
    bool IsHeldInBox(Position p) const;
    bool IsBehindClosedDoor(Position p) const;
    bool IsCovered(Position p) const { return IsShielded(p) || IsHeldInBox(p) || IsBehindClosedDoor(p); }
    bool IsDoorOpen(int x, int y) const override { return m_gridDatas[x][y].doorOpen; }

    // Fills the cell with a new piece. `birthY` is the row of the birth cell. With `avoidLine`, for the opening board,
    // it makes no special and answers false when every colour forms a line.
    bool CreateBlock(int x, int y, int birthY, bool avoidLine, int inVisibleBeforeY = -1);
    TBlockColor GetRandomColor();
    TBlockColor GetNextColor(TBlockColor color) const;
    // Whether the piece is part of a run of three or more.
    bool IsHaveLine(Position p) const;
    // A new piece, which the board owns.
    virtual LogicBlock* CreateBlock() = 0;
    // The next free piece of the pool, made ready.
    virtual LogicBlock* GetFreeCapBlock() = 0;
    // Gives the cell's piece back to the pool.
    void MakeBlockFree(int x, int y);
    void MakeBlockFree(Position p) { MakeBlockFree(p.x, p.y); }
    // Reports a collected element at a cell.
    virtual void Collect(TBlockColor color, Position collectPos) = 0;

    // === Gravity ===================================================================================================

    // One gravity pass; true when anything moved or was created.
    bool DropDown();
    bool KeepDroping(int x, int y);
    bool CheckPosCanDropDown(int x, int y, bool checkRopes, TDirection dir) const;
    bool CheckPosCanDropIndirect(int x, int y) const { return y < m_slopeDropLock[x]; }
    bool RopeStopIndirect(Position fromPos, Position pos, TDirection fromDir) const;
    bool UpdateSlopeLock();
    void UpdateSwapLock();
    // Every frame: moves the falling pieces on.
    void ProcessDropDownMove();
    // Every frame: settles the board, and ends the drop once nothing moves.
    void ProcessDropDown();

    // === Matches ===================================================================================================

    // Looks for a match through the cell. Changes nothing but `cells`, of which `sameColorCount` are valid.
    bool CheckEatLine(Position position, MatchCells& cells, MatchResult& result) const;
    // Finds the match through the cell and eats it.
    bool EatLine(Position position);
    // The same for every piece on the board.
    bool Match3GameZone();
    void SetIdleStateEatPos(Position pos);
    bool IdleStateCheckEat();
    // Swaps the two cells' pieces in the grid, nothing else.
    void ExchangeBlock(Position position1, Position position2) {
        LogicBlock* first = GetBlock(position1);
        SetBlock(position1, GetBlock(position2));
        SetBlock(position2, first);
    }
    // Lists the swaps that the player could make; answers how many there are, which may be more than fit.
    int FindMoves(std::span<BoardMove> moves);

    // === A swap and its blasts =====================================================================================

    // Resolves a swap whose pieces stand exchanged already. False when it was refused and undone.
    bool ProcessExchange(Position p0, Position p1);
    void EatAColor(TBlockColor color, Position startPos, bool bExchange, float delay);
    void BigXBomb(TBlockColor color, Position pos, bool onlyChangeGridOnce);
    // dir: 3 the row, 2 the column, -1 both. With `extraEat` three wide.
    void EatALLDirLine(TBlockColor color, Position startPos, bool extraEat, float startDelay, float intervalTime,
                       int dir);
    void EatDirLine(TBlockColor color, Position startPos, float startDelay, float intervalTime, TDirection dir,
                    bool onlyChangeGridOnce);
    void BombExplode(Position position, int eatRange, int impactRange, float delay, bool onlyChangeGridOnce);
    void EatAllByFlame(LogicBlock& block);
    void EatNut(int x, int y);
    void ProcessExplosive(Position position, float dealy);

    void StartFlyBomb(Position starPos, float dely, TSpecialBlock flySpecial);
    Position GetFlyBombTarget(Position startPos);
    int GetFlyBomScore(int x, int y) const;
    void FlyBombExplode(Position position, float delay, bool onlyChangeGridOnce);
    void AddFlyBombCollect(float dely, std::string_view effectName, Position pos);

    // === Eating ====================================================================================================

    // Anything that clears or hits one cell goes through here. With `onlyChangeGridOnce` the cell is taken at most once
    // in a cascade; with `eatSpecial` a special that is eaten goes off.
    void EatBlock(Position position, std::string_view eatEffectName, std::string_view audioName,
                  std::string_view animName, float delay, bool onlyChangeGridOnce, bool eatSpecial);
    // One hit on a piece; true when it is to be eaten now.
    bool HitToEatBlock(LogicBlock& block);
    // The splash of an eaten cell onto its neighbours.
    void EatAround(int x, int y, const DelayProceedGrid& grid);

    void AddDelayProceedGrid(int x, int y, float delay, LogicBlock* block);
    // Every frame: carries out the changes of cells that are due.
    void ProcessDelayProcessGrid();
    void ProcessEatChanges(const DelayProceedGrid& processGrid);
    // Every frame: moves the pieces being eaten on.
    void ProcessEatUpdate();
    // Lands the pieces that have reached their cells and looks for new lines; true when any landed.
    bool ProcessMoveEnd();

    // === The end of a drop =========================================================================================

    // Starts the next turn that is due, or closes the move.
    void OnDropEnd();
    bool OnDropEndValidateTimeBombIsBombed(int x, int y) const;
    // Clears the marks that a cell and its piece keep for one cascade.
    void OnDropEndResetLogicFlag(int x, int y);
    bool ProcessFlamesRise();
    void OnJetBlockEnd(int jetCount);

    // === Hits on obstacles =========================================================================================

    void HitJelly(Position pos);
    void HitStone(Position pos);
    void HitCage(Position pos);
    void HitChocolate(Position pos);
    void HitSyrup(Position pos, float dely);
    void HitCollectBox(Position pos);
    void HitTreasureBox();
    void HitJetBottle(int x, int y);
    void HitFishBirth(Position pos);

    void HitVirus(Position pos);
    void HitFissionVirus(Position pos);
    void HitSuperVirus(Position pos, float dely);
    void HitRandomBox(Position pos);
    void HitRandomItemBox(Position pos);
    void HitWenXiang(Position pos);
    void HitBee(int x, int y);
    void HitFlame(Position pos);

    void InitFlowers();
    bool HitFlower(Position pos, TBlockColor hitColor);
    void HitBigGrid(Position pos, bool bChangeClearAroundFlag);
    void RemoveBigGrid(Position pos, bool bDropDown, float delay);

    // === What pieces generate around them ==========================================================================

    void GenAreaElements(Position pos);
    // The board effect that carries out what has waited for the board to settle.
    void GenAreaBlockWhenDropEnd();
    // Every frame, with the drawing: lets the screen show what was generated, and forgets it.
    void ShowGenerated(bool nothingMoving);
    void GenRandomBox(LogicBlock& block, Position p);

    // === Simulation ================================================================================================

    // Adds up the pieces and where they stand: boards that differ seldom have the same code.
    int CalcAICode() const;
    // 999 when one move completes the first target not met, 200 when two specials can be swapped, 100 when a colour
    // bomb can, else 0.
    int EstimateAIScore();

protected:
    void FillPool();
    LogicBlock* TakeFromPool();
    // Takes over all that this board needs to go on from where the other stands, except the pieces and the level.
    void CopyState(const GameArea& area);
    void CopyWaitingChanges(const GameArea& area);

private:
    static constexpr int PooledBlocks = 100;

    // What became of a hit on a neighbour's obstacle.
    enum class Splash { Taken, Passed };
    struct PieceScore {
        int bonus = 0;
        int value = 0;
    };
    struct CellScore {
        int value = 0;
        int target = 0;
    };

    bool IsUnfinished(int slot) const;
    int FirstUnfinishedSlot() const;
    int StoneLayersAt(Position p) const;
    bool HasSpecialBlock(SpecialType type, Position p) const;
    void GenerateGrass();
    void ProcessSpecialWhenHit(Position p);
    void MarkHit(Position cell, HitType hit);
    void PutIntoPool(LogicBlock& block);
    void ForgetWaitingChanges();

    TSpecialBlock ChooseSpecial(int x, int birthY);
    void GiveKind(LogicBlock& block);
    void CountAndArm(LogicBlock& block);
    bool AvoidLine(LogicBlock& block);

    bool SweepStraight();
    bool MoveOneSideways();
    bool DropDownStraight(int x);
    bool RefillColumn(int x);
    bool DropDownPortal(int x);
    bool DropDownIndirect(int x);
    bool IsEmptyRefillCell(int x, int y) const;
    int LowestFreeRow(int x, int y) const;
    void StartFall(LogicBlock& block, Position from);
    void MoveTo(LogicBlock& block, Position to);
    void Transfer(Position source, Position to, Position drawnFrom);
    void ProcessBlockOffsetMove(LogicBlock& block, Position to);

    bool IsMatchCell(Position p, TBlockColor color) const;
    bool FindSquare(Position position, TBlockColor color, bool runIsVertical, MatchCells& cells,
                    MatchResult& result) const;
    void PlaceSpecial(const MatchCells& cells, MatchResult& result) const;
    void MakeMatchSpecial(Position position, const MatchCells& cells, const MatchResult& match);
    bool CanSwap(Position cell, Position neighbour, TDirection dir) const;
    bool IsMove(Position cell, Position neighbour);

    static bool IsSpecialPair(TSpecialBlock s0, TSpecialBlock s1);
    bool ResolvePlainSwap(Position p0, Position p1);
    void ResolveSpecialPair(Position p0, Position p1, TSpecialBlock s0, TSpecialBlock s1);
    void ResolveRainbowPair(Position p0, Position p1, TSpecialBlock s0, TSpecialBlock s1);
    void ResolveBombPair(Position p0, Position p1);
    void CommitExchange();
    void EatPair(Position p, std::string_view effect, std::string_view audio = "");
    void FocusCamera(Position p);
    void WipeColor(TBlockColor color, Position startPos, float delay);

    void Detonate(LogicBlock& block, Position position, float delay, bool onlyChangeGridOnce, bool firstEat);
    TBlockColor MostFrequentColor() const;
    bool IsSparedByEffect(const LogicBlock& block) const;
    void AbsorbRay(LogicBlock& block, Position cell, float time);
    void ShowRayHit(Position cell, TBlockColor color, float flashDelay, float pushDelay);

    void LandFlyBomb(Position target, float landing, TSpecialBlock carried, TBlockColor color);
    bool CanLandOn(Position cell, Position startPos) const;
    Position PickOne(const PositionList& cells);
    Position AimBelowNut(Position startPos, Position target);
    PieceScore ScorePiece(Position p) const;
    CellScore ScoreCell(Position p) const;

    bool HitCellObstacle(Position p);
    void HitPiece(LogicBlock& block, const DelayProceedGrid& processGrid);
    void HitObstaclePiece(const LogicBlock& block, Position p, float delay);
    Splash SplashObstacle(Position p, TBlockColor color, const LogicBlock* eaten);
    void SplashPiece(Position p);
    void FinishEat(const LogicBlock& block, Position p);
    void ChangeEatenPiece(TSpecialBlock special, Position p);
    bool CanSlideFurther(Position p) const;
    void Land(LogicBlock& block);
    void LeaveByExit(Position p);

    static bool TakeFlag(bool& flag);
    void StartTurn(TSpecialEffect effect);
    bool IsSpreadingDue();
    void ResetMoveMarks();
    void CloseMove();
    void RiseFlame(LogicBlock& flame, Position cell);
    Position NextForFlame(Position cell) const;

    void CountDown(TBlockColor color);
    void AskForDropWhenStill();
    void OpenCell(Position p, GridFlag obstacle);
    void CloseFishBirth(Position pos);
    void TearDownBigGrid(Position pos, Position origin, bool bDropDown);
    void DrawPetals(const FlowerColors& wanted, FlowerColors& petals);
    bool CanDrawOtherThan(const FlowerColors& petals) const;
    int PetalToClear(const FlowerColors& petals, TBlockColor hitColor) const;
    bool IsPetalWanted(TBlockColor petal) const;
    bool IsAnyPetalWanted() const;

    void CreateLine(bool isColumn, Position center, int posStart, int posEnd, int data);
    void CreateCircle(Position posStart, int circleNum, int data);
    void CreateReachElements(int data, int& dealIndex, Position cell, Position centerPos, float animSpace);
    bool AddJelly(Position cell, GridFlag jelly);
    bool CanGenerateAt(const DelyGen& generation) const;
    bool IsGenerationDue() const;
    int DrawBoxOutcome();

    static std::optional<int> RatePair(TSpecialBlock kind, TSpecialBlock other);
    int CountTowardTarget(Position searched) const;

    static inline GameArea* s_acting = nullptr;

    BoardHost& m_host;
    BoardView& m_view;
    std::array<SpecialCounter, ToNumber(TSpecialBlock::Max)> m_specialDropCounter;
    std::array<GameCounter, ToNumber(TBlockColor::MaxCount)> m_gameCounter;

    // The pool, first in, first out, as a ring.
    std::vector<LogicBlock*> m_capBlockFreeList;
    size_t m_firstFree = 0;
    size_t m_freeCount = 0;

    // The changes that wait on each cell, newest first: chains through one common store.
    struct WaitingChange {
        DelayProceedGrid change;
        int next = -1;
    };
    std::vector<WaitingChange> m_changes;
    int m_freeChange = -1;
    std::array<std::array<int, BoardRows>, BoardColumns> m_delayProcessGridSet{};
    int m_waitingChanges = 0;

    std::deque<BigGridData> m_bigGridTemplates;
    int m_levelVersion = 0;
};

// The live board. The level controller owns it and draws it through its view.
class GameBlockArea : public GameArea, public EditedBoard {
public:
    GameBlockArea(BoardHost& host, BoardView& view);
    ~GameBlockArea() override;

    using GameArea::CreateBlock;
    LogicBlock* CreateBlock() override;
    LogicBlock* GetFreeCapBlock() override;
    void Collect(TBlockColor color, Position collectPos) override;

    // For the writer of level files.
    std::optional<Piece> PieceAt(int x, int y) const override;
    Cell CellAt(int x, int y) const override;

private:
    std::deque<GameBlock> m_pieces;
};
