// What developers and the level editor see on the board: coordinates, hit points, portal links and births. Each is
// drawn anew every frame, for as long as its switch is on.
#pragma once

#include <string>

#include "leveldata/Position.h"

class BoardOverlays {
public:
    // What the level editor says over the board: in the first line what its brush does, in the second what that sets.
    static inline std::string EditStageModeStr, EditGridModeStr;
    static inline bool ShowFlagInfo = false;  // the bombs that a nest still has
    static inline bool ShowXYInfo = false;    // coordinates

    // Once a frame.
    void Draw();

private:
    static void DrawCoordinates();
    void DrawBirths(Position cell);
    void DrawEditorHints();
    static void DrawPortals();

    // Of the drawer, -1 until it is needed: pictures of pieces, which lie in the board's atlas, and lines of text.
    int m_pieceTemplate = -1, m_hintTemplate = -1;
};
