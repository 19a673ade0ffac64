// The level controller: runs every level in turn, from its opening board to its outcome. It owns the live board, pumps
// it every frame and every fixed step, and decides how the level goes on and ends. All else that happens in a level is
// done by the parts that it lists, each a class of its own.
//
// How it all looks is told to the LevelView; heads, windows, tutorials, features and the player's belongings join
// through the small interfaces beside this file, and a level plays the same without any of them.
//
// The public part goes by theme: who plays along, the life of a level, the level and its board, the parts, the state of
// play, the end, time. Each group of private functions names the file it is written in.
#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "board/BoardHost.h"
#include "board/GameBlockArea.h"
#include "engine/base/Math.h"
#include "play/LevelEditing.h"
#include "play/LevelHead.h"
#include "play/LevelKind.h"
#include "play/LevelListener.h"
#include "play/LevelPlayer.h"
#include "play/LevelView.h"
#include "play/LevelWindows.h"
#include "play/MoveGate.h"
#include "play/Partner.h"
#include "play/RunningLevel.h"

class AimedItems;
class BoardEffects;
class BoardShuffle;
class BoardTouches;
class DeveloperChecks;
class EatEffects;
class EndBonus;
class LevelClock;
class LevelScore;
class MoveHints;
class PieceSwap;
class PlayerSkill;
class StartBoosters;
class StatisticsData;
class TimeBombTurns;
class VirusTurns;

class GameLogic : public LevelFacts, private BoardGeometry, private BoardHost, private RunningLevel {
    LevelView& m_view;  // first, as the next one: the parts take them when they are made
    const std::unique_ptr<LevelClock> m_clock;

public:
    // The one controller; null before the first level.
    static inline GameLogic* Singleton = nullptr;

    // Throws where there is one already.
    explicit GameLogic(LevelView& view);
    ~GameLogic() override;
    GameLogic(const GameLogic&) = delete;
    GameLogic& operator=(const GameLogic&) = delete;

    // Who plays along; null takes one away again.
    void SetHead(LevelHead* head) { m_gameHeadUI.Set(head); }
    void SetChallengeHead(LevelHead* head) { m_gameChallengeHeadUI.Set(head); }
    void SetWindows(LevelWindows* windows) { m_windows.Set(windows); }
    void SetMoveGate(MoveGate* gate) { m_gate.Set(gate); }
    void SetPlayer(LevelPlayer* player) { m_player.Set(player); }
    void SetEditor(LevelEditing* editor) { m_editor.Set(editor); }
    void AddListener(LevelListener* listener) { m_listeners.push_back(listener); }
    void RemoveListener(LevelListener* listener) { std::erase(m_listeners, listener); }
    // Tells the kind of level, and the listeners where the level counts for the player.
    template <typename Event, typename... Arguments>
    void Tell(Event event, Arguments... arguments) {
        (LevelKind::Current().*event)(arguments...);
        if (!LevelKind::Current().CountsForPlayer()) return;
        for (LevelListener* listener : m_listeners) (listener->*event)(arguments...);
    }
    LevelView& View() const { return m_view; }
    // The head of the mode that is played.
    LevelHead& Head() const;
    LevelWindows& Windows() const { return *m_windows; }
    // The logical size of the screen, and its height in device pixels. Touches and the place of the board follow it.
    void SetScreen(int width, int height, int pixelHeight);
    // Where a touch is in board units, which have the same scale both ways.
    Position ToReference(engine::Vector2 pixel) const;

    // The life of a level is Init, PlayStartEffect, then Update until ClearGame. A restart begins with ClearGame.

    // Sets up the level in GlobalVars::CurStageData. A seed below 0 takes the level's own; 0 makes a new board each
    // time.
    void Init(int seed = -1);
    // Brings the board on screen. Play starts 2.2 s later, or when the player lifts a finger.
    void PlayStartEffect();
    // Play begins, where the intro still runs; else false.
    bool EndIntro();
    // In place of the intro: the board is there, and play starts at once.
    void StartAtOnce();
    // Once a frame. It makes the level's steps that are due, and draws. What fails ends its part of a step and is
    // thrown on at the end of the frame, for the caller to log.
    void Update();
    // Leaves the level. Calls that it still waited for are never made.
    void ClearGame();
    // Touches and tutorials wait meanwhile. What is under way on the board goes on.
    void PauseGame();
    void ResumeGame(bool needShowUI);
    // The head and the windows around the board.
    void ShowUI();
    void HideUI(bool hideHead);

    // The level and its board.

    bool m_bAvailable = false;  // a level is set up
    GameBlockArea m_blockArea;
    // The level as it stands now: moves left, counts collected so far.
    StageData& PlayingStageData;
    // The level as it was loaded: the limit of moves, the required counts.
    const StageData* LoadedLevel() const override;
    // Those of the player; null where nobody keeps them, or the level doesn't count.
    static StatisticsData* Statistics();
    GameRuntimeStatistics& RuntimeStatistics() { return m_blockArea.RuntimeStatistics; }
    // Fits the used rectangle to the playing level's cells.
    void CalcRuntimeGameArea() { FitBounds(PlayingStageData); }

    // The parts of a level. Who calls one includes its header.
    const std::unique_ptr<StartBoosters> Boosters;   // that the player takes along
    const std::unique_ptr<BoardTouches> Touches;     // his fingers on the board
    const std::unique_ptr<PieceSwap> Swap;           // two pieces on their way to each other's cells
    const std::unique_ptr<AimedItems> Items;         // boosters that he aims at the board
    const std::unique_ptr<MoveHints> Hints;          // the best possible move
    const std::unique_ptr<PlayerSkill> Skill;        // what the level tells of him
    const std::unique_ptr<BoardEffects> Effects;     // what plays out between two moves
    const std::unique_ptr<BoardShuffle> Shuffle;     // where no move is left
    const std::unique_ptr<TimeBombTurns> TimeBombs;  // count down with each move
    const std::unique_ptr<VirusTurns> Viruses;       // spread after it
    const std::unique_ptr<LevelScore> Score;         // points, combos and collect targets
    const std::unique_ptr<EndBonus> Bonus;           // what a won level pays for what is left over
    const std::unique_ptr<DeveloperChecks> Checks;   // what only developers switch on

    // For the many files that need nothing else of them, nor their headers.
    int GetProgress() const;
    std::optional<BoardMove> HelpMove() const;
    void ClearHelpPoint();

    // The state of play.
    TGameFlow GetGameFlow() const { return m_gameFlow; }
    void ChangeFlow(TGameFlow flow);
    // A board effect is over: play goes on, or the end bonus.
    void GoOnAfterEffect();
    using BoardHost::GetCurSpecialEffect;
    // Whether every collect target is met.
    bool IsStageFinish() const override;
    // The target slot of this kind, or -1.
    int FindColorCollectIndex(TBlockColor color) const;
    // Whether a new swap may start now.
    bool IsMoveAble() const;
    // The same, or as soon as the running one has ended.
    bool TakesTouches() const;
    // The player swaps two neighbours.
    void MoveSelected(Position p1, Position p2);
    bool IsSwapMoving() const override;
    // No piece falls or is being eaten.
    bool IsBoardStill() const { return m_blockArea.m_dropingCount == 0 && m_blockArea.EatingBlockCount == 0; }
    // Nothing will change on the board until the player does something.
    bool IsAtRest() const;

    // The level shows no further step of its tutorial.
    void StopFTUE() { m_bStopFTUE = true; }
    // The tutorial's steps are those for a player who has failed here before.
    void SetFailedFTUE(bool failed) { m_bFailedFTUE = failed; }
    // The pieces flash one after the other, from that cell on.
    void FlashBoard(Position start, float interval);

    // The end of a level.
    LevelResult Result() const;
    TGameFailReason GetFailReason() const { return m_failReason; }
    void SetGameFailReason(TGameFailReason reason) { m_failReason = reason; }
    // The level has a limit of moves, and none is left.
    bool CheckLimit() const;
    // Ends it: the board leaves, or waits for the offer to go on; then the result or the offer is shown.
    void EndGameWon();
    void EndGameFailed(TGameFailReason reason);
    void PlayEndGameAnim(bool win);
    // The level was lost, and its board slides away or has gone.
    bool IsLosing() const { return m_isLosing; }
    // Plays on after a loss: with so many more moves, on the time bombs that were lost by, or both.
    void GoOn(int moves);
    // Gives the level more moves. Their flight to the head follows with PlayAddStepAnim.
    void AddStep(int steps);
    void PlayAddStepAnim();

    // The level's own clock in seconds, on which the board runs too, and calls that wait on it.
    double Now() const;
    // The moment that a frame shows, which may lie between two steps.
    double PictureTime() const;
    void AddDelayFunc(float seconds, LevelCall call) override;
    void WhenEnded(float seconds, LevelCall call);
    // A call that a window can keep: it does nothing once this level was left.
    template <typename Next>
    LevelCall OfThisLevel(Next next) const {
        return [next, level = s_levelNumber] {
            if (level == s_levelNumber) next();
        };
    }

private:
    static StageData& CurStageData();

    const StageData& LivePlayingStage() const override { return PlayingStageData; }

    // BoardReports.cpp
    void SetSpecialEffectState(TSpecialEffect special, float duration) override;
    void HoldEffect(float seconds) override;
    void AddCombo(int totalSameCount, Position pos, int kItem) override;
    void AddProgress(int progress, Position pos) override;
    void AddCollect(Position pos, int slot, std::string_view spriteName) override;
    void TriggerCollect(TBlockColor color, std::string_view spriteName, Position pos) override;
    void PlayEatEffect(GameBlock& block, int x, int y) override;
    void OnBlockEated(GameBlock& block, int x, int y) override;
    void AddEatBlock(TBlockColor kind, int count) override;
    void HitJelly(Position pos) override;
    void HitHiddenBlock(Position pos) override;
    void OnSpecialMade() override;
    void PlayGenSpecialEffect(TSpecialBlock generated, Position pos, TBlockColor color) override;
    void TriggerGetBomb() override;
    void TriggerMatchWithoutBomb() override;
    void ClearNoBombCount() override;
    void PlayDropSound() override;
    void PlayNutDropSound() override;

    // GameLogic.cpp
    void InitRes();
    void InitLogic(int seed);
    void StartStatistics();
    void ReleaseAll();
    void ClearLogic();
    // Whole seconds since play began, those of tutorial steps left out.
    int GetStagePlayTime() const;
    bool CheckNeedFTUE() const;

    // StartOfPlay.cpp
    void StartGame();
    void StartPlaying();
    void OnTargetsShown();
    void PlayStartBlockAnim();
    // Shows the tutorial step that belongs to the moves used so far.
    void CheckFTUE();

    // Moves.cpp
    void OnExchanged() override;
    void ChangeBackSelected(Position p0, Position p1) override;
    void OnGameDropFinish(bool stepChange) override;
    void ProcessMoveBlock();
    void KeepRecords();

    // GameFlow.cpp
    // With `checkFlow`, false unless the player may play.
    bool IsNothingMoving(bool checkFlow) const;
    void Decide();
    void MoveBoard();
    void ProcessState();
    void CheckIdleBoard();
    void ProcessHelp();
    void DrawGraphics();
    void GrantWonItems();

    // EndOfLevel.cpp
    void CheckStageFinish();
    bool CheckGetEnoughScore() const;
    // Lifts the board to make room for a window, or lowers it; answers the seconds that takes.
    float GameEndTweenUp(bool forward);
    void WinLevel();
    void ReportWin(int usedSteps);
    void PopUpFailure();

    Partner<LevelHead> m_gameHeadUI;
    Partner<LevelHead> m_gameChallengeHeadUI;
    Partner<LevelWindows> m_windows;
    Partner<MoveGate> m_gate;
    Partner<LevelPlayer> m_player;
    Partner<LevelEditing> m_editor;
    std::vector<LevelListener*> m_listeners;

    int m_screenWidth = 640;
    int m_screenHeight = 1136;
    int m_screenPixelHeight = 1136;

    static inline int s_levelNumber = 0;  // rises with every level that is left

    const std::unique_ptr<EatEffects> m_eatEffects;

    double m_lastPlayDropSoundTime = 0;  // on the application clock, as the next one
    double m_lastPlayDropNutSoundTime = 0;
};
