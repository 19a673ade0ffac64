// Deals the movable pieces of the board anew, until there is a move. Without one after many tries the level is lost.
#pragma once

#include "play/LevelPart.h"

class BoardShuffle : private LevelPart {
public:
    explicit BoardShuffle(GameLogic& logic) : LevelPart(logic) {}

    // The next turn shuffles the board.
    void PlayAutoResortEffect();
    float EffectStateResort();
    // Whether that has brought a move.
    bool HasSucceeded() const { return m_resortSuccess; }
    // Deals the pieces once, unseen; true when the board has a move, or a line that could not be avoided.
    bool AutoResort();

private:
    bool m_resortSuccess = false;
};
