// The camera over the map. It stands over a point of the road and moves along z only: it follows the finger, and eases
// to where it is sent.
#pragma once

#include <algorithm>

#include "engine/base/Life.h"
#include "engine/scene/Object.h"

class MapCamera {
public:
    explicit MapCamera(engine::Object target) : m_target(target) {}

    // How far it goes in an area.
    void SetLimitsOf(int area);
    float StartPos() const { return m_startPos; }
    float EndPos() const { return m_endPos; }

    // Eases there, or stands there at once; never beyond a limit.
    void MoveTo(float z);
    void PutTo(float z);
    // The action runs when the camera has arrived; until then the map takes no touches.
    void SetArrival(engine::Call action);
    bool IsFlying() const { return static_cast<bool>(m_moveToCallback); }
    // Runs the action of a camera that has arrived; false where there is nothing to run.
    bool RunArrival();

    // A frame of easing.
    void Update();

    // The finger, in device pixels from the bottom.
    void BeginDrag(float fingerY);
    void Drag(float fingerY);
    void EndDrag() { m_dragEndTime = 0; }
    bool IsAtEnd() const { return m_targetZ == m_endPos; }
    bool IsAtStart() const { return m_targetZ == m_startPos; }
    // The finger pulls beyond a limit, or has done so before in this drag; and it has for a while.
    bool IsPulled() const { return m_dragEndTime > 0; }
    bool IsPulledBeyond() const;

private:
    float Clamped(float z) const { return std::clamp(z, m_startPos, m_endPos); }

    engine::Object m_target;
    float m_startPos = -150, m_endPos = 240;
    float m_targetZ = 61;  // where it eases to
    engine::Call m_moveToCallback;
    bool m_needDealCallback = false;  // it has arrived
    float startZ = 0, fingerStartY = 0;
    double m_dragEndTime = 0;  // from here on the finger pulls at a limit; real time, 0 while it doesn't
};
