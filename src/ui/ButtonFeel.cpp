/*
 * Makes a button give way under the finger: OnPress shrinks it and lowers its content, and the
 * release lets it spring back. m_scale keeps the size at rest, and m_isDown keeps the content's
 * shifts in pairs.
 */
#include "ui/ButtonFeel.h"

#include "core/GameAudio.h"
#include "engine/scene/Button.h"
#include "ui/UIEffectPlayer.h"

namespace {

constexpr float PressedScale = 0.94f, SpringSeconds = 0.26f;

engine::Vector3 Flat(const engine::Vector3& scale, float factor) {
    return {scale.x * factor, scale.y * factor, scale.z};
}

}  // namespace

bool ButtonFeel::TakesTaps() const {
    const engine::Ref<engine::Button> button = Owner().Get<engine::Button>();
    return button && button->IsEnabled() && button->TakesTaps();
}

void ButtonFeel::MoveContent(float distance) const {
    for (const engine::Object child : Owner().Children()) child.SetLocalY(child.LocalPosition().y + distance);
}

void ButtonFeel::OnPress(bool down) {
    // A release is accepted even if the button has stopped taking taps; otherwise it would stay
    // pressed.
    if (down == m_isDown || (down && !TakesTaps())) return;
    // A button that is still coming in has a scale of its own.
    const engine::Ref<UIEffectPlayer> effect = Owner().Get<UIEffectPlayer>();
    if (down && effect && effect->IsPlaying()) return;

    m_isDown = down;
    MoveContent(down ? -sink : sink);
    if (!m_spring) {
        m_spring = Owner().Add<engine::TweenScale>();
        m_spring->Duration = SpringSeconds;
        // Overshoots and settles: for a scale of 1 it goes from 0.94 to about 1.05, then 0.985,
        // then 1.
        m_spring->Ease = {{0, 0, 0, 0}, {0.4f, 1.9f, 0, 0}, {0.72f, 0.75f, 0, 0}, {1, 1, 0, 0}};
        m_spring->Stop();
    }
    if (down) {
        // While the spring runs, the scale is a passing one and must not become the size at rest.
        if (!m_spring->IsRunning()) m_scale = Owner().LocalScale();
        m_spring->Stop();
        Owner().SetLocalScale(Flat(m_scale, PressedScale));
    } else {
        m_spring->Set(Flat(m_scale, PressedScale), m_scale, SpringSeconds);
        m_spring->Restart();
        // In full size until the next frame: the tap counts as far as the button reached when it began.
        Owner().SetLocalScale(m_scale);
    }
}

void ButtonFeel::OnClick() {
    if (!sound.empty() && TakesTaps()) GameAudio::PlaySound(sound);
}

void ButtonFeel::OnDisable() {
    // The release may not come any more, so content and scale are put back here.
    if (m_isDown) MoveContent(sink);
    if (m_isDown || (m_spring && m_spring->IsEnabled())) Owner().SetLocalScale(m_scale);
    if (m_spring) m_spring->Stop();
    m_isDown = false;
}

void ButtonFeel::Describe(engine::Fields& fields) {
    fields.Add("sink", &ButtonFeel::sink).Add("sound", &ButtonFeel::sound);
}
