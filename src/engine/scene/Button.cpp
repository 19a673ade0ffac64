#include "engine/scene/Button.h"

#include "engine/scene/Sprite.h"

namespace engine {

void Button::Click() {
    if (!IsEnabled() || !m_takesTaps || !m_click) return;
    const ClickAction action = m_click;  // it may replace itself
    const Object tapped = Owner();
    Guard("click on " + tapped.Name(), [&] { action(tapped); });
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

void Button::OnPress(bool down) {
    m_pressed = down && m_takesTaps;
    Show();
}

void Button::Show() {
    const Ref<Widget> target = Target();
    if (!target) return;
    target->Tint = !IsEnabled() ? DisabledTint : m_pressed ? PressedTint : Color();
    auto* sprite = dynamic_cast<Sprite*>(&*target);
    if (sprite == nullptr) return;
    const std::string& wanted = !IsEnabled() ? m_disabledSprite : m_pressed ? m_pressedSprite : m_normalSprite;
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
        .Add("takesTaps", &Button::m_takesTaps);
}

}  // namespace engine
