// A button, or any other object of the screen, that a tutorial talks about: meanwhile it may be drawn before everything
// else, and may have to be tapped.
#pragma once

#include <functional>

#include "engine/scene/Object.h"
#include "ui/PressReceiver.h"

class FtueTarget {
public:
    // Takes the object into the panel.
    void Take(engine::Object object, engine::Object panel);
    // The object stays where it is.
    void TakeInPlace(engine::Object object) { m_curTarget = object; }
    // From now on a tap on it counts, where it takes touches.
    void WaitForTap(std::function<void()> tapped);
    bool WaitsForTap() const { return static_cast<bool>(m_curTargetPressReceiver); }
    // The target returns to its place. Nothing where there is none.
    void Return();

    engine::Object Get() const { return m_curTarget; }

private:
    engine::Object m_curTarget;
    bool m_isRaised = false;
    engine::Object m_targetParent;
    engine::Vector3 m_targetOriPos;
    int m_siblingIndex = 0;
    engine::Ref<PressReceiver> m_curTargetPressReceiver;
};
