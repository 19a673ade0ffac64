// A button sits beside a collider, usually on a sprite.
//
//     window.Get<Button>("CloseBtn")->SetClick([this] { Close(); });
#pragma once

#include <string>

#include "engine/scene/Action.h"
#include "engine/scene/Widget.h"

namespace engine {

class Button : public Component {
public:
    // Runs at a tap, guarded; it may take the object that was tapped. Replaces the former action.
    void SetClick(ClickAction action) { m_click = std::move(action); }
    // What a tap does; nothing while the button is disabled or takes no taps.
    void Click();

    // SetEnabled(false) greys the button and stops its taps. This stops the taps alone, and leaves its look.
    void SetTakesTaps(bool takes) { m_takesTaps = takes; }
    bool TakesTaps() const { return m_takesTaps && WasSeen(); }

    // For what costs the player something: it takes no finger before he could see it, and none that goes on tapping
    // where another button was, until that has rested, or has gone on for so long that it is meant. One that was tapped
    // too early or disabled is grey until then.
    bool MustBeSeen = false;
    // A tap does something else from now on, which has to be seen first, too.
    void BeginAnew() { m_secondsThere = m_secondsSeen = 0; }
    // Whoever takes something from the player for good says what. If the tap that it comes of went to a button that
    // needn't be seen, that is logged as missing.
    static void ExpectSeen(std::string_view loss);

    // The widget that is tinted and that shows the sprites: the one on its object unless set.
    Ref<Widget> Target() const;
    void SetTarget(Ref<Widget> target);

    // Sprite names for its states; an empty one leaves the normal sprite. All take effect at once.
    void SetSprites(const std::string& normal, const std::string& pressed = {}, const std::string& disabled = {});
    Color PressedTint{0.72f, 0.72f, 0.72f, 1}, DisabledTint{0.5f, 0.5f, 0.5f, 1};

    static void Describe(Fields& fields);
    void OnCreate() override { Show(); }
    void OnEnable() override { BeginAnew(); }
    void OnUpdate() override;
    void OnDisable() override;
    void OnSwitch() override { Show(); }
    void OnPress(bool down) override;
    void OnClick() override;
    void KeepTexturesAtHand() const override;

private:
    // From the first frame of a window that grows: nobody sees sooner what a button costs, and taps on there.
    static constexpr double Sight = 0.9;

    bool WasSeen() const { return !MustBeSeen || m_secondsSeen >= Sight; }
    void Show();

    ClickAction m_click;
    Ref<Widget> m_target;
    std::string m_normalSprite, m_pressedSprite, m_disabledSprite;
    bool m_takesTaps = true;
    bool m_pressed = false;
    bool m_isGrey = false;
    double m_secondsThere = 0, m_secondsSeen = 0;  // the second ones without what a finger that taps on has taken
};

}  // namespace engine
