// The ways between the screens, for every room that leads the player on. The application answers. Each names the new
// flow, moves the cameras and the map, and starts the music; see TAppFlow.
#pragma once

#include "engine/base/Role.h"

class ScreenFlow : public engine::Role<ScreenFlow> {
public:
    // From a level to the map, behind the loading cover.
    virtual void GotoMap() {}
    // The same without a cover, where the map is there already.
    virtual void BackToMap() {}
    // The screen of a level. What follows is a change to the level state.
    virtual void EnterGame() {}
    // From the title screen to the map, in this order.
    virtual void EnterLoading() {}
    virtual void EnterToMapStep1() {}
    virtual void EnterToMapStep2() {}
    // From the map to the title screen, in this order.
    virtual void BackToLoginUIStep1() {}
    virtual void BackToLoginUIStep2() {}
    // All of it, and the title screen is there.
    virtual void BackToTitle() {}
    virtual void EnterChallengeScreen() {}

    // The tune outside of levels and challenges.
    virtual const char* MapMusic() const { return "MapMusic"; }

    // What has been built.
    virtual bool HasMap() const { return false; }
    virtual bool HasLevel() const { return false; }
};
