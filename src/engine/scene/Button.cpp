#include "engine/scene/Button.h"

#include "engine/base/Log.h"
#include "engine/base/Time.h"
#include "engine/scene/Sprite.h"
#include "engine/scene/Touch.h"

namespace engine {

namespace {

Ref<Button> s_clicked;  // whose action runs

}  // namespace

void Button::Click() {
    if (!IsEnabled() || !m_takesTaps || !m_click) return;
    const ClickAction action = m_click;  // it may replace itself
    const Object tapped = Owner();
    const Ref<Button> outer = std::exchange(s_clicked, this);
    Guard("click on " + tapped.Name(), [&] { action(tapped); });
    s_clicked = outer;
}

void Button::ExpectSeen(std::string_view loss) {
    if (!s_clicked || s_clicked->MustBeSeen) return;
    Log::Missing("mustBeSeen of the button " + s_clicked->Owner().Name() + ", which costs " + std::string(loss));
}

Ref<Widget> Button::Target() const {
    return m_target ? m_target : Owner().Get<Widget>();
}

void Button::SetTarget(Ref<Widget> target) {
    if (const Ref<Widget> old = Target()) old->Tint = {};
    m_target = target;
    Show();
}

void Button::SetSprites(const std::string& normal, const std::string& pressed, const std::string& disabled) {
    m_normalSprite = normal;
    m_pressedSprite = pressed;
    m_disabledSprite = disabled;
    Show();
}

void Button::OnDisable() {
    m_pressed = false;
    Show();
}

void Button::OnUpdate() {
    constexpr double Known = 2;  // by then, whoever still taps there means it
    if (MustBeSeen) {
        const bool isVisible = Owner().FinalAlpha() > 0;
        m_secondsThere = isVisible ? m_secondsThere + Time::FrameTime() : 0;
        // A finger that is down counts as of when it came.
        if (!m_pressed)
            m_secondsSeen = !isVisible ? 0 : m_secondsThere < Known ? m_secondsSeen + Time::FrameTime() : Sight;
    }
    if (m_isGrey && WasSeen()) Show();
}

void Button::OnPress(bool down) {
    constexpr double Glance = 0.4;  // is enough for whoever then moves his finger to the button
    constexpr double Rest = 0.4;    // between two taps, for the second to be a new one
    m_pressed = down;
    if (down && !WasSeen()) {
        const bool isMeant = m_secondsSeen >= Glance && Touch::ComesFromElsewhere();
        m_secondsSeen = isMeant ? Sight : std::min(m_secondsSeen, Sight - Rest);
        m_isGrey = !isMeant;
    }
    Show();
}

void Button::OnClick() {
    if (TakesTaps()) Click();
}

void Button::Show() {
    m_isGrey = !IsEnabled() || (m_isGrey && !WasSeen());
    const Ref<Widget> target = Target();
    if (!target) return;
    const bool isPressed = m_pressed && TakesTaps();
    target->Tint = m_isGrey ? DisabledTint : isPressed ? PressedTint : Color();
    auto* sprite = dynamic_cast<Sprite*>(&*target);
    if (sprite == nullptr) return;
    const std::string& wanted = m_isGrey ? m_disabledSprite : isPressed ? m_pressedSprite : m_normalSprite;
    if (m_normalSprite.empty() && !wanted.empty()) m_normalSprite = sprite->SpriteName();
    const std::string& shown = wanted.empty() ? m_normalSprite : wanted;
    if (!shown.empty()) sprite->SetSprite(shown);
}

// A finger may be on its way to one that runs.
void Button::KeepTexturesAtHand() const {
    const auto* sprite = dynamic_cast<const Sprite*>(Target().TryGet());
    if (sprite == nullptr || sprite->GetAtlas() == nullptr) return;
    for (const std::string* name : {&m_normalSprite, &m_pressedSprite, &m_disabledSprite}) {
        const AtlasSprite* other = sprite->GetAtlas()->Find(*name);
        if (other == nullptr) continue;
        other->Page->KeepAtHand();
        if (IsRunning()) other->Page->ReadAhead();
    }
}

void Button::Describe(Fields& fields) {
    fields.Add("target", &Button::m_target)
        .Add("normalSprite", &Button::m_normalSprite)
        .Add("pressedSprite", &Button::m_pressedSprite)
        .Add("disabledSprite", &Button::m_disabledSprite)
        .Add("pressedTint", &Button::PressedTint)
        .Add("disabledTint", &Button::DisabledTint)
        .Add("takesTaps", &Button::m_takesTaps)
        .Add("mustBeSeen", &Button::MustBeSeen);
}

}  // namespace engine
