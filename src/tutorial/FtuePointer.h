// The hand of a tutorial. On the board it shows a swap again and again; on the map it taps on a button.
#pragma once

#include "engine/scene/Sprite.h"
#include "engine/scene/Tween.h"
#include "leveldata/Position.h"

namespace engine {
class Camera;
}

class FtuePointer {
public:
    void Bind(engine::Object hand);

    void Hide();
    void ShowSwap(Position from, Position to);
    // The hand stands so far from the target.
    void PointAt(engine::Object target, engine::Ref<engine::Camera> camera, engine::Vector3 offset = {});
    // Once a frame.
    void Update();

private:
    void PointFromInside() const;
    void ShowMoment(int64_t time) const;

    engine::Ref<engine::Sprite> m_hand;
    engine::Ref<engine::TweenScale> m_tapping;
    Position m_from, m_to;
    int64_t m_pointerStartTime = 0;  // on the game clock, in milliseconds
    engine::Object m_target;         // none while a swap is shown
    engine::Vector3 m_offset;
    engine::Ref<engine::Camera> m_camera;
};
