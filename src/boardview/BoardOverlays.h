// What developers and the level editor see on the board: coordinates, hit points, portal links and births. Each is
// drawn anew every frame, for as long as its switch is on.
#pragma once

#include "leveldata/Position.h"

class BoardOverlays {
public:
    // Once a frame.
    void Draw();

private:
    static void DrawCoordinates();
    void DrawBirths(Position cell);
    static void DrawEditorLabels();

    int m_pieceTemplate = -1;  // of the drawer: pictures of pieces lie in the board's atlas; -1 until it is needed
};
