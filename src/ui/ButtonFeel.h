// Makes a button feel like one: it gives way under the finger, springs back, and clicks. Templates place it before the
// Button, so that the click is heard even where the button's action closes the window.
#pragma once

#include <string>

#include "engine/scene/Tween.h"

class ButtonFeel : public engine::Component {
public:
    float sink = 0;                // how far the things on the button go down with its pressed face
    std::string sound = "Button";  // of a tap; empty for none

    static void Describe(engine::Fields& fields);
    void OnPress(bool down) override;
    void OnClick() override;
    void OnDisable() override;

private:
    bool TakesTaps() const;
    void MoveContent(float distance) const;

    bool m_isDown = false;
    engine::Vector3 m_scale;  // while it is pressed or springs back: its scale at rest
    engine::Ref<engine::TweenScale> m_spring;
};
