// Where pieces fall: straight down, out of birth cells, through portals and sideways into gaps; and how they land. In
// the grid a piece moves to its new cell at once; FallMotion carries it there. The board calls it when something may
// have room to fall.
#pragma once

#include "board/BoardWorker.h"
#include "board/CellSet.h"

class LogicBlock;

class BoardGravity : private BoardWorker {
public:
    explicit BoardGravity(GameArea& board) : BoardWorker(board) {}

    // Lets every piece fall that can; true when anything moved or was created.
    bool RunGravity();
    // Lands the pieces that have reached their cells, or lets them go on; each that lands is looked at for a line.
    void ProcessMoveEnd();
    // If a nut has reached an exit there, it leaves the board. A swap can bring one, too.
    void LeaveByExit(Position p);

    // Notes down to which row each column is closed to slides, since pieces above still move. True when that has
    // changed.
    bool UpdateSlopeLock();
    // Notes for the player's touches how far down each column is busy.
    void UpdateSwapLock();

private:
    using Rows = CellSet::Rows;

    // What stays as it is while the level plays.
    struct Ground {
        int levelVersion = -1;
        CellSet cells;
        CellSet births;       // of any kind
        CellSet plainBirths;  // among them
        CellSet portalEnds;
        CellSet exits;  // of nuts
    };
    // What is locked to slides stays so until a piece changes its state.
    struct Slopes {
        bool isKnown = false;
        unsigned stateChanges = 0;     // of the pieces, when it was found out
        bool isLastRowActive = false;  // in some column nothing else is; that alone counts as a change each time
    };

    static Rows UsedRows();
    void SurveyGround();
    bool SurveySlopes();

    Rows BusyIn(int x) const;
    // Those that could set out; locked ones are among them.
    Rows StandingIn(int x) const;
    Rows GapsIn(int x) const;
    // Those that slides may enter.
    Rows OpenGapsIn(int x) const;
    bool CheckPosCanDropDown(int x, int y, bool checkRopes, TDirection dir) const;
    bool CheckPosCanDropIndirect(int x, int y) const;
    bool RopeStopIndirect(Position fromPos, Position pos, TDirection fromDir) const;
    bool IsOpenForRefill(int x, int y) const;
    int LowestFreeRow(int x, int y) const;

    bool SweepStraight();
    bool DropDownStraight(int x);
    bool KeepDroping(int x, int y);
    bool RefillColumn(int x);
    bool MoveOneSideways();
    bool DropDownPortal(int x);
    bool DropDownIndirect(int x);
    void StartFall(LogicBlock& block, Position from);
    void MoveTo(LogicBlock& block, Position to);
    void Transfer(Position source, Position to, Position drawnFrom);

    bool CanSlideFurther(Position p) const;
    void Land(LogicBlock& block);

    Ground m_ground;
    Slopes m_slopes;
};
