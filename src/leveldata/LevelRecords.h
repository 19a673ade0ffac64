// The small records of which a level's tables are made.
#pragma once

#include "core/PuzzleEnums.h"
#include "engine/base/OrderedMap.h"
#include "leveldata/Position.h"

// A portal or a link of a conveyor belt. A level lists each one twice, by the cell it leaves and by the cell it enters.
struct Portal {
    static constexpr int Invisible = 0;
    static constexpr int Visible = 1;
    static constexpr int ConveyorBelt = 2;

    Position from{-99999, 0};
    Position to{-99999, 0};
    int flag = 0;
    // Marks of the running belt; a copied portal starts without them.
    bool bStoped = false;
    bool bProcessed = false;

    Portal() = default;
    Portal(Position fromCell, Position toCell, int kind) : from(fromCell), to(toCell), flag(kind) {}
    Portal(const Portal& other) : from(other.from), to(other.to), flag(other.flag) {}
    Portal& operator=(const Portal&) = default;
};

// When the pieces of one special kind drop onto the board.
struct SpecialEditorDropConfig {
    // What must hold of another colour or element before a drop; 0 asks for nothing.
    struct RelationConfig {
        int destoryCount = 0;  // more than so many were destroyed since the last drop
        int leftCount = 0;     // fewer than so many stand on the board
    };

    int initNum = 0;     // while fewer stand on the board, a birth need not wait for the spacing
    int dropSpace = 0;   // moves between spaced births; 0 for none
    int minCount = 0;    // while fewer stand on the board, the next refill brings one
    int maxCount = 0;    // spaced births stop at so many; 0 for no bound
    int spaceCount = 0;  // births each time the spacing has passed; 0 means one
    engine::OrderedMap<TBlockColor, RelationConfig> relation;
};

// What a special kind generates around itself when it is hit.
struct AreaGenConfig {
    int elementType = 0;  // the board's code of the element
    int actionType = 0;   // 1 along its row, 2 along its column, 3 both, 4 a ring around it
    int range = 0;        // 0 for the whole row or column, or a ring of radius 1
};
