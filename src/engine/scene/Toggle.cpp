#include "engine/scene/Toggle.h"

#include "engine/scene/Action.h"

namespace engine {

void Toggle::Set(bool on) {
    Apply(on, false);
}
void Toggle::SetQuietly(bool on) {
    Apply(on, true);
}

void Toggle::Apply(bool on, bool quietly) {
    if (m_on == on) return;
    m_on = on;
    ShowMark();
    if (on && Group != 0) {
        Running().Each([&](Toggle& other) {
            if (&other != this && other.Group == Group) other.Apply(false, quietly);
        });
    }
    if (!quietly) RunChange<Toggle>("toggle", m_change, on);
}

void Toggle::ShowMark() {
    if (Mark) Mark->Owner().SetActive(m_on);
}

void Toggle::OnClick() {
    if (m_on && Group != 0 && !CanBeNone) return;
    Set(!m_on);
}

Ref<Toggle> Toggle::OnInGroup(int group) {
    Ref<Toggle> found;
    Running().Each([&](Toggle& toggle) {
        if (toggle.Group == group && toggle.m_on) found = &toggle;
    });
    return found;
}

void Toggle::Describe(Fields& fields) {
    fields.Add("on", &Toggle::m_on)
        .Add("group", &Toggle::Group)
        .Add("canBeNone", &Toggle::CanBeNone)
        .Add("mark", &Toggle::Mark);
}

}  // namespace engine
