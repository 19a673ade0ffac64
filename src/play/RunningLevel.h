// What the level controller remembers of the level that it runs. It is made new when a level is left, so that nothing
// of one comes into the next.
#pragma once

#include "play/LevelResult.h"

// What others may know.
struct LevelFacts {
    bool bHaveFtue = false;       // there is a tutorial; the boosters wait for its end
    bool m_bStopFTUE = false;     // there is none, or no further step of it
    bool hideTarget = false;      // the intro runs: the head keeps its targets hidden
    int m_extraStepAdded = 0;     // moves just added whose flight has not ended
    int m_passStageLeftStep = 0;  // moves left when the level was won
    int GetFreeItemCount = 0;     // items won on the board
};

// What is its own business.
struct RunningLevel {
    // Flow. Times are on the level's clock.
    enum class Opening { NotShown, Intro, Over };
    Opening m_bReadyToStart = Opening::NotShown;
    double m_curStateStartTime = 0;
    double m_readyToStartTime = 0;
    double m_boardSeenTime = 0;  // from then on the player may swap
    double m_gameStartTimeReal = 0;
    double m_nextCheckGameZoneTime = 0;
    bool m_idleBoardChecked = false;  // the last look at the idle board changed nothing
    bool m_bHurryAnimPlayed = false;
    bool m_bFailedFTUE = false;

    // The end.
    TGameFailReason m_failReason = TGameFailReason::None;
    bool m_isLosing = false;
};
