// What a running board knows of one cell besides the level's cell flags.
#pragma once

#include "board/InlineList.h"
#include "core/PuzzleEnums.h"
#include "leveldata/Position.h"

struct BigGridData;

// The petals of a flower; a cleared one is None.
using FlowerColors = InlineList<TBlockColor, 8>;

struct GridData {
    // The cell has passed its hit on to the four cells around it.
    bool hasProcessThingsAround = false;
    // The big grid that covers the cell, and the grid's origin. The live board keeps the template.
    const BigGridData* bigGridData = nullptr;
    Position bigGridAttachTo;
    static constexpr int EmptyBottleHits = 3;  // that fill a jet bottle
    // Hits left of a jet bottle (at 0 it is full), treasure box, fish birth or big grid (at its origin).
    int hp = 0;
    // The cell's obstacle was changed by an eat in the current cascade.
    bool hasChangedByEat = false;
    FlowerColors flowerColor;
    // The colour of a jet bottle.
    TBlockColor gridColor = TBlockColor::None;
    // -1 or above 0 when the cell has an obstacle that can be hit from next door.
    int IndirectionEatCount = 0;
    HitType hitBy = HitType::None;
    // The cell's obstacle counts toward a target that is not complete yet.
    bool IsCollectTarget = false;
    // Settles of the board since something last happened in the cell.
    int noActionStep = 0;
    // The round door: whether it is open, how many turns it stays so, and whether it changes right now.
    bool doorOpen = false;
    int doorOpenRound = 0;
    int doorCloseRound = 0;
    int doorRound = 0;
    bool doorChange = false;

    // Clears the marks that the cell keeps for one cascade.
    void ForgetHits();
    // Back to an empty cell. The colour of a jet bottle and the origin of a big grid stay.
    void Clear();
};
