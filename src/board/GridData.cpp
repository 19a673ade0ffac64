#include "board/GridData.h"

void GridData::Clear() {
    const Position origin = bigGridAttachTo;
    const TBlockColor bottle = gridColor;
    *this = GridData();
    bigGridAttachTo = origin;
    gridColor = bottle;
}
