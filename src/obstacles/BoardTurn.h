// What the turns between two moves work with. Each obstacle that acts then has a class of its own; it acts at once and
// answers for how many seconds that can be watched.
#pragma once

#include "board/GameBlockArea.h"
#include "play/LevelView.h"

class GameLogic;

class BoardTurn : protected BoardGeometry {
protected:
    explicit BoardTurn(GameLogic& logic);

    GameLogic& m_logic;
    GameBlockArea& m_blockArea;
    StageData& PlayingStageData;  // the level as it stands now
    LevelView& m_view;
};
