// The level controller: runs every level in turn, from its opening board to its outcome. It owns the live board and the
// one on which moves are simulated, turns touches into swaps, pumps the board every frame and every fixed step, holds
// the slot of the running board effect, and keeps score and targets.
//
// Its members sit in files by theme: the life of a level in play/, what plays out between two moves in obstacles/.
// How it all looks is told to the LevelView; heads, windows, tutorials, features and the player's belongings join
// through the small interfaces beside this file, and a level plays the same without any of them.
#pragma once

#include <array>
#include <random>
#include <vector>

#include "board/AIBlockArea.h"
#include "board/BoardHost.h"
#include "board/GameBlockArea.h"
#include "board/GameBlock.h"
#include "engine/base/Math.h"
#include "leveldata/PurchasedItem.h"
#include "play/LevelHead.h"
#include "play/LevelListener.h"
#include "play/LevelPlayer.h"
#include "play/LevelView.h"
#include "play/LevelWindows.h"
#include "play/MoveGate.h"

// Why a level was lost.
enum class TGameFailReason : int {
    None,
    ScoreNotEnough,
    TimeBombIsBombed,
    StepLimit,
    CanNotRestore,  // the shuffle found no board with a move
    StepLimitAndTimeBombIsBombed,
    QuitBySelf,
};

class GameLogic : public BoardGeometry, public BoardHost {
public:
    // The one controller; null before the first level.
    static inline GameLogic* Singleton = nullptr;

    // Throws where there is one already.
    explicit GameLogic(LevelView& view);
    ~GameLogic() override;
    GameLogic(const GameLogic&) = delete;
    GameLogic& operator=(const GameLogic&) = delete;

    // === Who plays along ===========================================================================================
    // Null takes one away again.

    void SetHead(LevelHead* head) { m_gameHeadUI = head != nullptr ? head : &m_noHead; }
    void SetChallengeHead(LevelHead* head) { m_gameChallengeHeadUI = head != nullptr ? head : &m_noHead; }
    void SetWindows(LevelWindows* windows) { m_windows = windows != nullptr ? windows : &m_noWindows; }
    void SetMoveGate(MoveGate* gate) { m_gate = gate != nullptr ? gate : &m_noGate; }
    void SetPlayer(LevelPlayer* player) { m_player = player != nullptr ? player : &m_noPlayer; }
    void AddListener(LevelListener* listener) { m_listeners.push_back(listener); }
    void RemoveListener(LevelListener* listener) { std::erase(m_listeners, listener); }
    // The logical size of the screen, and its height in device pixels. Touches and the place of the board follow it.
    void SetScreen(int width, int height, int pixelHeight);
    // Seeds the choice of cells for boosters, which is otherwise different in every run.
    void SeedBoosters(int seed) { m_uirandom.seed(static_cast<uint32_t>(seed)); }

    // The head of the mode that is played.
    LevelHead& Head() const;
    LevelView& View() const { return m_view; }

    // === The life of a level =======================================================================================
    // Init, PlayStartEffect, then Update until ClearGame. A restart begins with ClearGame.

    // Sets up the level in GlobalVars::CurStageData. A seed below 0 takes the level's own; 0 makes a new board each
    // time.
    void Init(int seed = -1);
    // Brings the board on screen. Play starts 2.2 s later, or when the player lifts a finger.
    void PlayStartEffect();
    // Once a frame. It makes the level's fixed steps itself. What fails ends a step and is thrown on at the end of the
    // frame, for the caller to log.
    void Update();
    // Leaves the level. Calls that it still waited for are never made.
    void ClearGame();

    void PauseGame();
    void ResumeGame(bool needShowUI);
    void ShowUI();
    void HideUI(bool hideHead);
    // Whole seconds since play began.
    int GetStagePlayTime() const;

    // A level is set up.
    bool m_bAvailable = false;
    // 0 before the intro, 1 while it plays, 2 once play has started.
    int m_bReadyToStart = 0;
    // The doors have come in; until then they show only their frames.
    static inline bool DoorInitFinish = false;
    // The intro runs: the head keeps its targets hidden.
    bool hideTarget = false;

    GameBlockArea m_blockArea;
    AIBlockArea m_aiBlockArea;
    // The level as it stands now: moves left, counts collected so far.
    StageData& PlayingStageData;
    GameRuntimeStatistics& RuntimeStatistics() { return m_blockArea.RuntimeStatistics; }
    InlineList<TBlockColor, 8> m_canUseColorList;  // the colours in play

    // --- Tutorials ---
    bool bHaveFtue = false;  // this level runs one; its boosters wait for its end
    void StopFTUE() { m_bStopFTUE = true; }
    void SetFailedFTUE(bool failed) { m_bFailedFTUE = failed; }
    // Shows the tutorial step that belongs to the moves used so far.
    void CheckFTUE();

    // === Flow ======================================================================================================

    static constexpr float SugarDevirAnimTime = 0.3f;          // the win banner, before the bonus
    static constexpr float StepRewardInterval = 0.06f;         // between two left-over moves
    static constexpr float ShowNoPossibleExhangeTextTime = 1;  // the no-move notice, before the shuffle
    static constexpr float ShowHelpTimeInterval = 3;           // idle seconds before a hint
    static constexpr float ShowHelpAnimDuration = 2;

    TGameFlow GetGameFlow() const { return m_gameFlow; }
    void ChangeFlow(TGameFlow flow);
    // With `checkFlow`, false unless the player may play.
    bool IsNothingMoving(bool checkFlow) const;
    // No piece falls or is being eaten.
    bool IsBoardStill() const { return m_blockArea.m_dropingCount == 0 && m_blockArea.EatingBlockCount == 0; }
    bool IsStageFinish() const override;
    // Whether a new swap may start now.
    bool IsMoveAble() const;

    void SetSpecialEffectState(TSpecialEffect special, float duration) override;
    void OnGameDropFinish(bool stepChange) override;

    // === The end of a level ========================================================================================

    TGameFailReason GetFailReason() const { return m_failReason; }
    void SetGameFailReason(TGameFailReason reason) { m_failReason = reason; }
    void CheckStageFinish();
    // The level has a limit of moves, and none is left.
    bool CheckLimit() const;
    bool CheckGetEnoughScore() const;
    void EndGameFailed();
    void PlayEndGameAnim(bool win);
    // Lifts the board to make room for a window, or lowers it; answers the seconds that takes.
    float GameEndTweenUp(bool forward);
    // Pays the whole bonus for left-over moves at once and ends the level.
    void QuickEnd();
    // Gives the level more moves. Their flight to the head follows with PlayAddStepAnim.
    void AddStep(int steps);
    void PlayAddStepAnim();

    int m_extraStepAdded = 0;  // moves just added whose flight has not ended
    int m_passStageLeftStep = 0;
    int GetFreeItemCount = 0;  // items won on the board

    // A random plain piece's cell, by one draw of the board's stream; unavailable when there is none.
    Position FindRandomPos(TBlockColor excludeColor = TBlockColor::None, std::span<const Position> excludePos = {});
    // Fills the board's two lists of pieces that spreading obstacles may take.
    void FindNormalCanUsePosAndBombCanUsePosThenToList();

    // === Score and targets =========================================================================================

    int GetProgress() const { return m_progress; }
    Position LastGetProgressPos;  // of the last score gain
    bool m_gettingExtraScore = false;

    void AddCombo(int totalSameCount, Position pos, int kItem) override;
    void AddProgress(int progress, Position pos) override;
    // The target slot of this kind, or -1; and the first that still lacks pieces.
    int FindColorCollectIndex(TBlockColor color) const;
    int FindUnFinishedColorCollectIndex(TBlockColor color) const;
    void AddCollect(Position pos, int slot, std::string_view spriteName) override;
    void AddCollect(Position pos, int slot, std::string_view spriteName, std::string_view destParticle);
    void TriggerCollect(TBlockColor color, std::string_view spriteName, Position pos) override;
    void PlayCollectTarget(int slot, std::string_view destParticle);
    // Chocolate has grown: its target asks for one more.
    void RefreshChocoCollects();
    // How much more often helpful pieces drop on this stage.
    float GetDifficultyAmplification() const;
    int selfGrowBlockIndex = -1;  // the slot of self-grown chocolate

    // === Touches and swaps =========================================================================================
    // Positions are device pixels from the bottom left.

    void OnTouchBegin(int finger, engine::Vector2 pixel);
    void OnTouchMove(int finger, engine::Vector2 pixel);
    void OnTouchEnd(int finger, engine::Vector2 pixel);
    void OnTap(int finger, engine::Vector2 pixel, bool overUi);
    // The cell under a touch, or the unavailable one.
    Position GetBlockByTouch(int x, int y) const;
    // Starts the swap of two neighbours.
    void MoveSelected(Position p1, Position p2);
    void SetClickMoveSelectedPos(Position cell);
    bool IsSwapMoving() const override { return timerMoveBlock.has_value(); }
    // Nothing will change on the board until the player does something.
    bool IsAtRest() const;

    void OnExchanged() override;
    void ChangeBackSelected(Position p0, Position p1) override;

    // === Hints =====================================================================================================

    // Looks for the best possible move and keeps it as the hint; false when there is no move.
    bool Help();
    void ClearHelpPoint();
    // The swap that the hint shows; for HelpCells() not empty only.
    BoardMove HelpMove() const { return m_helpMove; }
    std::span<const Position> HelpCells() const { return {m_saveHelpBlocks.data(), size_t(m_saveHelpBlocksCount)}; }
    double m_lastHelpTime = 0;  // of the last search or showing; 0 switches hints off

    // Developer checks on the simulated board: a swap that would have won, a forecast of the running cascade, and a
    // search for a seed that brings a good board.
    void AICheckFUUU();
    bool AICheckFUUU(Position curPos, Position targetPos);
    void AITest();
    void AICalc();

    // === Boosters and items ========================================================================================

    // The boosters of this level's start. A tutorial calls it at its end.
    void AddPreGameItems();
    // Places one booster; false when it can't be. `isAds`: it costs the player nothing.
    bool AddPregameItem(PurchasedItem item, bool isAds);
    // Flies the placed boosters in.
    void PlayPreItemAnim();

    bool CanHammerEat(Position cell) const;
    // Whether the hammer did something; else it is not spent.
    bool HammerEat(Position cell);
    void ItemEatAColor(TBlockColor color);
    void SelectFirstExchangeBlock(Position cell);
    void CancelExchangeBlock();
    void SelectSecondExchangeBlock(Position second, std::function<void()> done);
    // The shuffle item.
    void PlayAutoResortEffect();

    // === Board effects and eats ====================================================================================

    // Deals the movable pieces anew; true when the board has a move, or a line that could not be avoided.
    bool AutoResort();
    void TriggerGetBomb() override;
    void TriggerMatchWithoutBomb() override;
    void ClearNoBombCount() override { RuntimeStatistics().noBombStepCount = 0; }
    void OnSpecialMade() override;
    void PlayGenSpecialEffect(TSpecialBlock generated, Position pos, TBlockColor color) override;
    void PlayEatEffect(GameBlock& block, int x, int y) override;
    void OnBlockEated(GameBlock& block, int x, int y) override;
    void AddEatBlock(TBlockColor kind, int count) override;
    void HitJelly(Position pos) override;
    void HitHiddenBlock(Position pos) override;
    void BombExplodeEffect(Position position, int eatRange, int impactRange, bool needFlash) override;
    void PlayDropSound() override;
    void PlayNutDropSound() override;

    // === Obstacles =================================================================================================

    // Set-up, from the tables of the playing level. The level editor repeats it after an edit.
    void InitIndirectionEatGrid();
    void InitTreasureBox();
    void InitFishBirth();
    void InitJetBottle();
    void InitRoundDoor();
    void InitRopes();
    void InitHiddenBlocks();
    void InitSpecialBlocks();
    void InitSpecialCollects();
    // Places a big grid with its origin at the cell, if it fits there.
    void AddBigGrid(BigGridData data, Position origin);
    // Fits the used rectangle to the playing level's cells.
    void CalcRuntimeGameArea() { FitBounds(PlayingStageData); }

    // The continue offer gives time bombs more moves, or lets them go off; answers how long that plays.
    void AddTimeBombCountDownStep(int step);
    float PlayTimeBombBombedAnimation();

    // === Time ======================================================================================================

    // Seconds of the level's own clock, on which the board runs too. It goes with the game clock, but starts anew with
    // every level, and a swap on a resting board sets it to a round time. So a game depends on its seed and its moves
    // alone, and not on when they are made.
    double Now() const;
    // As on the board: at most one such call is made a frame, in the order in which they were asked for.
    void AddDelayFunc(float seconds, LevelCall call) override;
    // Makes the call when an animation of this length has ended: never inside this call, also for a length of 0.
    void WhenEnded(float seconds, LevelCall call);
    // A call that a window can keep: it does nothing once this level was left.
    LevelCall OfThisLevel(void (GameLogic::*next)());

    const StageData* LoadedLevel() const override;
    const StageData& LivePlayingStage() const override { return PlayingStageData; }

private:
    template <typename Event, typename... Arguments>
    void Tell(Event event, Arguments... arguments) {
        for (LevelListener* listener : m_listeners) (listener->*event)(arguments...);
    }
    static StageData& CurStageData();
    static bool IsChallenge();

    // --- Lifetime (GameLogic.cpp) ---
    void InitRes();
    void ReleaseAll();
    void ClearLogic();
    void FreeAllBlocks();
    bool CheckNeedFTUE() const;
    void StartClock(double time);
    void RunDueCalls();
    static std::string NormalStageName(int stage);

    // --- Opening board (LevelSetUp.cpp) ---
    void InitLogic(int seed);
    void ResetRunStatistics();
    void CopyLevel();
    void SeedBoard(int seed);
    int ChooseFirstColumn();
    void FillDesignedColors();
    void FillRandomly(int firstColumn);
    bool TryFill(int firstColumn);
    bool HasMatch() const;
    void PlacePresetSpecials();
    void PlaceInitialDrops();
    void ReportLevelStart();

    // --- Start of play (StartOfPlay.cpp) ---
    void StartGame();
    void OnTargetsShown();
    void PlayStartBlockAnim();

    // --- Flow (GameFlow.cpp) ---
    void FixedUpdate();
    void FrameUpdate();
    void ProcessState();
    void CheckIdleBoard();
    void FlashBoard(Position start, float interval);
    void DrawGraphics();
    void GrantWonItems();
    void ReportProgressSignals();
    void KeepRecords();

    // --- End (EndOfLevel.cpp) ---
    void WinLevel();
    void ReportWin(int usedSteps);
    void StartEndBonus();
    void EatRemainingSpecials();
    void FinishEndBonus();
    void StartStepRewards();
    void RewardSteps();
    void LandStepReward(Position cell);
    void RaiseProgress(int points);
    void PopUpResult();
    void PopUpResultAfterStory();
    void PopUpFailure();

    // --- Touches (Touches.cpp) ---
    Position ToReference(int x, int y) const;
    bool IsPickable(Position cell) const;
    bool IsSwapLocked(Position a, Position b) const;
    void CountWrongClick();
    void CountWrongMove();
    void DropTouchHighLight();
    bool SwapByTap(Position cell);
    bool CanAimAt(PurchasedItem item, Position cell) const;
    void ClearSelected();
    void ProcessMoveBlock();
    void ProcessMoveBlock(Position from, Position to, float remaining);
    void EmitBeeParticles(Position p1, Position p2);

    // --- Hints (Hints.cpp) ---
    void ProcessHelp();
    void ShowHelpAnim();
    bool IsTargetColor(Position cell) const;
    bool CanHelpWith(Position cell) const;
    bool HelpWithPair(Position cell, Position next, int& best);
    void HelpWithLine(Position cell, Position next, int& best);

    // --- Items (Items.cpp) ---
    void CountHammer();
    bool HammerPiece(Position cell);
    bool HammerObstacle(Position cell);
    void FissionByHammer(LogicBlock& block, Position cell);
    void InGameItemExchangeUse(Position second);

    // --- Board effects (obstacles/) ---
    void ProcessEffectTime(double timePast);
    void RunEffect(double timePast);
    void EndEffect();
    // The running effect lasts at least so long.
    void RaiseEffectDuration(float seconds);
    void FocusOn(Position cell, bool hasColor, float delay);
    void EffectStateRainbow();
    void WipeCell(Position cell, Position origin, float openTime);
    void EffectStateRainbowWithSpecial();
    TSpecialBlock SpecialOfEffect() const;
    void BreakCage(Position cell);
    void EatRainbowSpecial();
    void EffectStateFlame();
    void EffectStateDirBig(double timePast);
    void EffectStateResort();
    static bool MayResort(const LogicBlock* block);
    void CollectEaten(const GameBlock& block, Position cell);
    void ShowEat(GameBlock& block, Position cell);

    // --- Obstacle turns (obstacles/) ---
    void EffectBubbleChangeColor(int x, int y);
    void EffectProcessRoundDoor();
    void ProcessTimeBombCountDown();
    void ProcessPortalMoveStart(double timePast);
    void ProcessPortalMoveEnd();
    bool CanBeltMove(Position cell) const;
    void CarryBlock(Position from, Position to);
    void EffectBlockOnPortalMoveAgile(Position to, GameBlock& block, bool bGap);
    void JetBlock();
    bool CanJetHit(const LogicBlock& block) const;
    void ChooseJetTargets(PositionList& candidates);
    void EffectJetBottleCreatBlock();
    void LandJet(Position cell);
    bool CanSpreadTo(Position cell) const;
    void FillUsableCells();
    void ClearUsableCells();
    bool VirusInfect();
    void MoveVirus(Position cell);
    void JumpSuperVirus(Position cell);
    void EffectVirusInfect(Position from, Position to);
    void ShowVirus(Position cell);
    bool VirusFission();
    void EffectVirusFission(Position from, Position to);
    void EffectSuperVirusRecovery();
    void RecoverSuperVirus(Position cell);
    void VirusRandomWink();
    void GenChocolate();
    void GrowChocolate(Position source, Position target);
    void EffectChocolateGrow(Position growFrom, Position growTo);
    void PlaceHiddenBlock(HiddenBlock& block);
    void CollectHiddenBlock(const HiddenBlock& block);

    LevelView& m_view;
    LevelHead m_noHead;
    LevelWindows m_noWindows;
    MoveGate m_noGate;
    LevelPlayer m_noPlayer;
    LevelHead* m_gameHeadUI = &m_noHead;
    LevelHead* m_gameChallengeHeadUI = &m_noHead;
    LevelWindows* m_windows = &m_noWindows;
    MoveGate* m_gate = &m_noGate;
    LevelPlayer* m_player = &m_noPlayer;
    std::vector<LevelListener*> m_listeners;

    int m_screenWidth = 640;
    int m_screenHeight = 1136;
    int m_screenPixelHeight = 1136;

    // Calls that wait, in the order in which they were asked for.
    struct WaitingCall {
        double time = 0;
        LevelCall call;
    };
    double m_clockStart = 0;  // on the game clock
    double m_stepsStart = 0;  // of the fixed steps counted
    int m_steps = 0;
    std::vector<WaitingCall> m_delayCalls;
    std::vector<WaitingCall> m_endCalls;
    double m_callsRunAt = 0;
    int m_levelNumber = 0;  // rises with every level that is left

    // Flow. Times are on the level's clock.
    double m_curStateStartTime = 0;
    double m_readyToStartTime = 0;
    double m_gameStartTimeReal = 0;
    double m_nextCheckGameZoneTime = 0;
    bool m_idleBoardChecked = false;  // the last look at the idle board changed nothing
    double m_lastPlayDropSoundTime = 0;
    double m_lastPlayDropNutSoundTime = 0;
    bool m_bHurryAnimPlayed = false;
    bool m_bStopFTUE = false;
    bool m_bFailedFTUE = false;
    bool m_resortSuccess = false;

    // The end.
    TGameFailReason m_failReason = TGameFailReason::None;
    double m_lastEndingActTime = 0;  // when the bonus last brought anything
    double m_lastStepRewardTime = 0;
    int m_stepRewardCount = 0;
    TSpecialBlock m_endStepRewordEffect = TSpecialBlock::EatLineDir1;
    bool m_quickEnd = false;
    bool m_inEndBonus = false;

    // Score.
    int m_progress = 0;
    int m_comboCount = 0;
    int m_comboSoundCount = 0;
    double m_comboSoundPlayTime = 0;
    double m_lastCollectTime = 0;
    float m_defaultDely = 0;

    // Touches and the running swap.
    Position m_touchMoveSelectPos = Position::UnAvailablePos;
    Position m_clickMoveSelectPos = Position::UnAvailablePos;
    Position touchBeginPos = Position::UnAvailablePos;  // in logical units
    Position touchBeginGrid = Position::UnAvailablePos;
    std::array<Position, 2> m_selectedPos{};
    std::optional<double> timerMoveBlock;  // when the pieces began to slide
    float m_exchangeMoveTime = 0;
    bool m_changeBack = false;

    // Hints.
    std::array<Position, 20> m_saveHelpBlocks{};
    int m_saveHelpBlocksCount = 0;
    BoardMove m_helpMove;
    int AIResultCode = 0;

    // Boosters and items.
    struct PreGameItems {
        Position pos;
        PieceName img;
    };
    std::vector<PreGameItems> m_pregameItemHintBlocks;  // their icons have yet to fly in
    std::minstd_rand m_uirandom;
    int m_useHammerCount = 0;
    Position m_firstSelectedExchangePos = Position::UnAvailablePos;
    bool m_isUsingExchangeItem = false;
    std::function<void()> m_exchangeDone;
};
