/*
 * Settles which panel draws a drawable; setting one makes the drawing order old, because its
 * entries hold the panel.
 */
#include "engine/scene/Drawable.h"

#include "engine/scene/DrawOrder.h"
#include "engine/scene/Panel.h"

namespace engine {

Ref<Panel> Drawable::GetPanel() const {
    return m_ownPanel ? m_ownPanel : Ref<Panel>(DrawOrder::PanelOf(OwnerNode()));
}

void Drawable::SetPanel(Ref<Panel> panel) {
    m_ownPanel = panel;
    DrawOrder::Get().Changed();
}

void Drawable::Describe(Fields& fields) {
    fields.Add("depth", &Drawable::m_depth).Add("panel", &Drawable::m_ownPanel);
}

}  // namespace engine
