// The end of a new player's first story: a bird flies along the road of the first area, the camera goes with it, and
// the stages appear. Until then the player's head waits on the first stage.
#pragma once

#include "engine/base/Life.h"
#include "engine/scene/Tween.h"

class BirdFlight : public engine::Living {
public:
    // The map may lack the bird.
    BirdFlight(engine::Object map, engine::Object cameraTarget);

    // The story has yet to be told, or its bird has yet to land.
    bool IsDue() const;
    void BeginStory();
    // The first story is over, or another window took its place, and the bird hasn't set out yet.
    bool IsWaiting() const { return m_isStoryTold && !m_isFlying; }
    // The action runs a moment after the camera has arrived at the area's end; the bird is gone then.
    void Fly(float endZ, engine::Call landed);
    bool IsFlying() const { return m_isFlying; }

private:
    void Land(const engine::Call& landed);

    engine::Object m_bird;
    engine::Ref<engine::TweenPosition> m_camMoveTween;
    bool m_isStoryTold = false;  // in this run, and the bird hasn't landed
    bool m_isFlying = false;
};
