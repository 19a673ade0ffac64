// What the parts of the level controller work with that act on the board or tell the screen of it.
#pragma once

#include "board/GameBlockArea.h"
#include "play/LevelView.h"

class GameLogic;

class LevelPart : protected BoardGeometry {
protected:
    explicit LevelPart(GameLogic& logic);

    GameLogic& m_logic;
    GameBlockArea& m_blockArea;
    BoardHost& m_host;            // what the board and the level both work on, such as the running effect
    StageData& PlayingStageData;  // the level as it stands now
    LevelView& m_view;
};
