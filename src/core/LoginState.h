// The state outside levels (the title screen, the map and what is reached from it), as lower rooms call it.
#pragma once

#include "core/State.h"

class LoginState : public State {
public:
    // The map state; null until it is entered for the first time.
    static inline LoginState* Instance = nullptr;

    LoginState() { Instance = this; }
    ~LoginState() override { Instance = nullptr; }

    virtual void PopChallengeListUI() = 0;
    virtual void PopUpInviteFriend() = 0;
    virtual void RemoveLoadingPanel() = 0;
};
