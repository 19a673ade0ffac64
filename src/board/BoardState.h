// What a board is in the middle of. The level controller and the obstacle turns work on it too, between the board's own
// steps.
#pragma once

#include <array>
#include <limits>
#include <vector>

#include "board/BoardGeometry.h"
#include "board/GridData.h"
#include "board/InlineList.h"
#include "board/MyRandom.h"
#include "core/PurchasedItem.h"
#include "leveldata/GridFlag.h"

class LogicBlock;

// A piece that an automatic portal carries on; none where the ring has an empty cell.
struct AutoMoveBlock {
    Position from;
    Position to;
    LogicBlock* block = nullptr;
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

// Board times at which something is due. They may come a little early, so that no rounding makes them late.
constexpr double Never = std::numeric_limits<double>::infinity();
constexpr double ForecastMargin = 1e-4;

// What is going on in a level. GameArea::Clear makes all of it new.
struct BoardFlow {
    static constexpr int FreeSlope = 10;  // of a column that slides may enter anywhere

    // Something has changed: with its next step the board lets pieces fall and match until it is at rest again.
    void Wake() { m_needProcessDropDownEnd = true; }

    // Gravity.
    int m_dropingCount = 0;                 // pieces falling now
    int EatingBlockCount = 0;               // pieces being eaten now
    double m_nextEatTime = 0;               // until then nothing happens to those being eaten
    double m_nextLandingTime = 0;           // until then none of those that fall arrives
    bool m_needProcessDropDownEnd = false;  // it is awake
    bool StopDropping = false;              // nothing falls until the blasts of a swap are laid out
    bool m_isEatingBigBlock = false;        // a big grid is leaving; the board waits
    bool m_bDropFromLeft = true;            // the side from which slides are tried first
    bool m_bSlopeLocked = false;            // pieces move or are missing in some column
    // By column, the row from which no slide may enter yet.
    std::array<int, BoardColumns> m_slopeDropLock = [] {
        std::array<int, BoardColumns> free;
        free.fill(FreeSlope);
        return free;
    }();

    // The move, and the turns that it owes.
    bool Dropping = false;           // its cascade and its turns are under way
    bool m_stepChange = false;       // a swap started them, no booster or effect
    bool m_isExchangeMatch = false;  // the next match is the swap's own
    // The colours of its two pieces; they tint its blasts.
    TBlockColor exchangeColor = TBlockColor::None;
    TBlockColor currentColor = TBlockColor::None;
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

    PositionList m_idleStateCheckList;  // cells to look at for a line once the board is idle
    InlineList<AutoMoveBlock, BoardCellCount> m_autoMoveList;
    std::vector<DelyGen> m_genAreaBlocks;  // generations that wait for the board to settle
};

// What another board needs, besides the pieces and the level, to go on from the same point.
struct BoardState : BoardFlow {
    double CurTime = 0;   // the board's clock in seconds
    MyRandom m_gameSeed;  // every draw that decides the board
    std::array<std::array<GridData, BoardRows>, BoardColumns> m_gridDatas{};
};

// What a turn prepares for its own later steps, or for the screen. A simulation ends before any turn. GameArea::Clear
// makes all of it new.
struct TurnLists {
    using Path = InlineList<Position, 20>;

    InlineMap<int, PurchasedItem, BoardCellCount> m_genItems;  // items won, by packed cell
    InlineList<Path, BoardCellCount> flamesPaths;              // the cells each risen flame passed, and its last
    PositionList arriveFlames;                                 // the torches that flames have reached
    float flameFlight = 0;                                     // seconds until all that rise stand on their last cells
    double flamesRiseUntil = 0;                                // until then nobody sees the pieces on their way
    std::vector<DelyGen> m_genAreaGrid;                        // generations that only the screen still has to show
};
