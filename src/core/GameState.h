// The state in which a level is played, as the rooms below the level's windows call it.
#pragma once

#include "core/State.h"

class GameState : public State {
public:
    // The level state; null until a level is entered for the first time.
    static inline GameState* Instance = nullptr;

    GameState() { Instance = this; }
    ~GameState() override { Instance = nullptr; }

    // Asks to leave the level; with `confirm`, a challenge asks the player first.
    virtual void PopUpQuitGameUI(bool confirm) = 0;
    virtual void QuitChallenge(bool submitData) = 0;
    // Gives the level up as lost.
    virtual void QuitGame() = 0;
    // The offer to continue a lost level, and its variant without an offer.
    virtual void PopUpGameEndUI() = 0;
    virtual void PopUpGameEndSpecialUI() = 0;
    // The level's result, or what comes before it.
    virtual void PopUpRetryUI(bool bShowReduceHeart) = 0;
    virtual void PopUpChallengeStageUI(bool refresh) = 0;
    virtual void BackToMap() = 0;
};
