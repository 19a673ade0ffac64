// One thing that a tutorial says, and what it shows with it: a swap to make, cells or a part of the level's head raised
// out of the dark, or a button to tap.
#pragma once

#include <string>
#include <vector>

#include "leveldata/Position.h"

class TableRow;

struct FTUEData {
    // What else is raised, or how the cells are; as the files have it.
    enum HighLight : int { Blocks, Backgrounds, Cells, CollectBottle, Baskets };

    std::string headImage;  // who speaks
    std::string FTUEName;
    std::string dialog;
    std::string pic;                                      // shown beside the words; "None" for none
    Position from = Position::UnAvailablePos, to = from;  // the swap; unavailable without one
    bool bHighLightBackground = false, bHighLightBlock = false;
    int hightLightUI = Blocks;
    std::vector<Position> highLightPosList;
    int dialogPos = 0;
    int picturePos = 9;         // the place of the picture, 1 to 9
    std::string pointToObject;  // empty for none
    std::string waitForWindow;  // it is said over that window; empty for none

    // A row: step, name, words, from, to, cells "x,y,x,y", and where it has more: picture, highlight, places of the
    // words and of the picture, object, window. "None" leaves a field out. Throws where a row can't be read.
    explicit FTUEData(const TableRow& row);

    bool HasSwap() const { return from.IsAvailable(); }
};
