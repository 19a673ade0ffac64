// What the rules of the board ask of, and report to, whoever runs the level. The level controller is the host of the
// live board; a small counting host serves the board on which moves are simulated. Whatever is left as it is here
// answers as if nobody were there.
#pragma once

#include <array>
#include <string_view>

#include "board/BoardGeometry.h"
#include "board/LevelCall.h"
#include "core/PuzzleEnums.h"

class GameBlock;
class StageData;

enum class TGameFlow : int {
    EGameState_ResortAnim,        // no swap is possible; a notice shows before the shuffle
    EGameState_Playing,           // the player may swap
    EGameState_EffectTime,        // a board effect or an obstacle turn runs
    EGameState_SugarDevirAnim,    // the level is won; the banner shows
    EGameState_EndEatingSpecial,  // end bonus: the remaining specials go off
    EGameState_EndStepRewarding,  // end bonus: the remaining moves become specials
    EGameState_End,
    EGameState_UnStart,
    EGameState_FTUE,  // a tutorial step limits the swaps
};

// What plays out over several ticks between two moves. One at a time runs, in the host's effect slot.
enum class TSpecialEffect : int {
    ENone,
    EAllDir,
    EAllDirBig,
    EEatAColor,
    EEatAllColor,
    EBigBomb,
    EEatAColorNDXBomb,
    EEatAColorNDBomb,
    EEatAColorNDDir,
    EEatAColorNDFlyBomb,
    EResortEffect,
    ERestartEffect,
    EStartEffect,
    EEatAllByFlame,
    EBubbleChangeColor,
    EDoorChanging,
    EL2VirusFission,
    EL3VirusRecovery,
    EAutoPortalMove,
    EJetBloom,
    EInfectEffect,
    EGenAreaBlocks,
    EFlyBomb,
};

// What the current move has cleared.
struct EatenByMove {
    int m_eatIceCount = 0;
    int m_eatCreameCount = 0;
    int m_eatCageCount = 0;
    int m_eatBootleCount = 0;
    int m_eatColorBombCount = 0;
    int m_eatOneStepTimeBomb = 0;  // time bombs with one move left

    void ForgetEaten() { *this = EatenByMove(); }
};

class BoardHost : public EatenByMove {
public:
    virtual ~BoardHost() = default;

    // State that the rules and the host both work on.

    TGameFlow m_gameFlow = TGameFlow::EGameState_UnStart;

    // The running effect, where it starts from, and the colour that it takes.
    TSpecialEffect m_curSpecialEffect = TSpecialEffect::ENone;
    Position m_curSpecialEffectPos;
    TBlockColor m_colorToBomb = TBlockColor::None;

    // By column, the lowest row that a running drop still moves; -1 for none.
    std::array<int, BoardColumns> m_swapLock{};
    // Board time of the last gravity pass that moved anything, or of the last flash sweep.
    double m_lastFlashBlockTime = 0;

    PositionList m_treasureBoxsPos;  // those still closed
    PositionList m_roundDoorPos;

    // Switches of the build and of the level editor.
    bool OpenPlaneBomb = true;     // squares of 2 x 2 make flying bombs
    bool EditStopDroping = false;  // gravity stands still

    // The level as loaded, with the required counts of its targets. The board never changes it. Null before any level.
    virtual const StageData* LoadedLevel() const = 0;
    // The level that the live board plays; the drop schedules of both boards follow its moves and counts.
    virtual const StageData& LivePlayingStage() const = 0;
    // Whether every collect target is met.
    virtual bool IsStageFinish() const { return false; }
    // Whether two pieces slide on their way to a swap, or back.
    virtual bool IsSwapMoving() const { return false; }

    // A swap was valid; its step is spent.
    virtual void OnExchanged() {}
    // A swap was refused; the grid is as before, the pieces have to slide back.
    virtual void ChangeBackSelected(Position p0, Position p1) {}
    // The cascade of a move and all its obstacle turns are over; or that of a change without a move.
    virtual void OnGameDropFinish(bool stepChange) {}
    // The swap's own match made a special, or none; a swap set off a special.
    virtual void TriggerGetBomb() {}
    virtual void TriggerMatchWithoutBomb() {}
    virtual void ClearNoBombCount() {}

    // Fills the effect slot and enters EffectTime, for so many seconds at least.
    virtual void SetSpecialEffectState(TSpecialEffect special, float duration) {}
    void SetSpecialEffectColorAndPos(TBlockColor color, Position pos) {
        m_colorToBomb = color;
        m_curSpecialEffectPos = pos;
    }
    TSpecialEffect GetCurSpecialEffect() const { return m_curSpecialEffect; }
    // The running effect goes on for at least so many seconds from now.
    virtual void HoldEffect(float seconds) {}

    // Scores one match and counts it as a combo.
    virtual void AddCombo(int totalSameCount, Position pos, int kItem) {}
    virtual void AddProgress(int progress, Position pos) {}
    // Counts one piece toward the target of the slot, and flies its picture there.
    virtual void AddCollect(Position pos, int slot, std::string_view spriteName) {}
    // The same by the target's kind; nothing when the level has no such target.
    virtual void TriggerCollect(TBlockColor color, std::string_view spriteName, Position pos) {}

    // A match made a special; the daily tasks count it.
    virtual void OnSpecialMade() {}
    virtual void PlayGenSpecialEffect(TSpecialBlock generated, Position pos, TBlockColor color) {}
    // The eat of a piece begins: its target, its points and its effects are due.
    virtual void PlayEatEffect(GameBlock& block, int x, int y) {}
    // The eat of a piece is over.
    virtual void OnBlockEated(GameBlock& block, int x, int y) {}
    // Pieces or obstacles of a kind were cleared; the achievements count them.
    virtual void AddEatBlock(TBlockColor kind, int count) {}
    // A layer of jelly went: its score, target and effect are due.
    virtual void HitJelly(Position pos) {}
    // The last jelly of a cell went; what is hidden under it is a step nearer to being found.
    virtual void HitHiddenBlock(Position pos) {}
    virtual void PlayDropSound() {}
    virtual void PlayNutDropSound() {}

    // Makes the call once, after so many seconds; at once for 0. A call of a level already left is never made.
    // Without a clock it is made at once.
    virtual void AddDelayFunc(float seconds, LevelCall call) { call(); }
};
