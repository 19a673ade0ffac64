// A bar that shows how much of something is there, and a slider, whose value the player can drag.
#pragma once

#include <functional>

#include "engine/scene/Widget.h"

namespace engine {

enum class BarDirection { LeftToRight, RightToLeft, BottomToTop, TopToBottom };

class ProgressBar : public Component {
public:
    // As it was set; drawn between 0 and 1.
    float Value() const { return m_value; }
    // Runs the change action when the value changes, unless an action of some bar is running already.
    void SetValue(float value);
    void SetChange(std::function<void(float value)> action) { m_change = std::move(action); }

    // What grows with the value: a filled sprite by its fill amount, any other widget by its size.
    Ref<Widget> Foreground;
    Object Thumb;  // stands at the end of the foreground
    BarDirection Direction = BarDirection::LeftToRight;

    static void Describe(Fields& fields);
    void OnCreate() override { Show(); }

protected:
    // The foreground at 1, in the space of its parent.
    Rect FullRect() const;

private:
    void Show();
    void Measure();
    void Resize(float value);
    void PlaceThumb(float value);

    float m_value = 1;
    std::function<void(float)> m_change;
    // The foreground at 1; a size of 0 until it is known.
    Vector2 m_fullSize;
    Vector3 m_fullPosition;
};

class Slider : public ProgressBar {
public:
    int Steps = 0;  // the player's values snap to that many places; 0 for any value

    static void Describe(Fields& fields);
    void OnPress(bool down) override;
    void OnDrag(Vector2 worldDelta) override;

private:
    void SetFromTouch();
};

}  // namespace engine
