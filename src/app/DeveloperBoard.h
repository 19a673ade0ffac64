// A board on the title screen for those who test the game: it gives coins, hearts and pet points, and jumps to a stage.
// Only development builds have it.
#pragma once

#include "engine/scene/Object.h"

class DeveloperBoard {
public:
    explicit DeveloperBoard(engine::Object board);

    void Show() const { m_board.SetActive(true); }
    // The switches count from the moment when the player enters the game.
    void TakeSwitches() const;

private:
    int Number() const;  // what was typed
    void JumpToStage() const;

    engine::Object m_board;
};
