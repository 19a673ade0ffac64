// What a level tells of how hard the player finds it: his mistakes, the chances that he sees or misses, moves that
// bring nothing, his pace. It counts them in the statistics of the run and reports each signal to the player's record.
#pragma once

#include "board/GameArea.h"
#include "play/LevelPlayer.h"
#include "play/Partner.h"

class PlayerSkill {
public:
    PlayerSkill(GameArea& board, const Partner<LevelPlayer>& player) : m_board(board), m_player(player) {}

    // The player has touched what he can't swap.
    void CountWrongClick();
    // He makes a swap. The best one would have matched so many cells.
    void StartMove(int cellsOfHint);
    // The swap was undone.
    void CountWrongMove();
    // The swap stands, and its match made a special piece, or none.
    void TriggerGetBomb();
    void TriggerMatchWithoutBomb();
    // The move is over.
    void ReportProgressSignals();
    // The level is won, with so many moves.
    void ReportPace(int usedSteps);

    // How much more often helpful pieces drop on a stage that he fails again and again.
    float GetDifficultyAmplification() const;

private:
    GameArea& m_board;
    const Partner<LevelPlayer>& m_player;
    int m_cellsOfMissedHint = 0;
};
