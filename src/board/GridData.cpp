/*
 * Resets what a cell remembers: the marks of one cascade, or everything but two kept fields.
 */
#include "board/GridData.h"

void GridData::ForgetHits() {
    hasChangedByEat = hasProcessThingsAround = false;
    hitBy = HitType::None;
}

void GridData::Clear() {
    const Position origin = bigGridAttachTo;
    const TBlockColor bottle = gridColor;
    *this = GridData();
    bigGridAttachTo = origin;
    gridColor = bottle;
}
