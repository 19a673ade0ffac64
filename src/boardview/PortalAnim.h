// The rings of a portal: they grow out of its entrance and sink, or rise into its exit.
#pragma once

#include <array>

#include "engine/scene/Component.h"
#include "engine/scene/Widget.h"

class PortalAnim : public engine::Component {
public:
    bool isStartPortal = false;

    static void Describe(engine::Fields& fields) { fields.Add("isStartPortal", &PortalAnim::isStartPortal); }
    void OnCreate() override;
    void OnUpdate() override;

private:
    std::array<engine::Ref<engine::Widget>, 4> m_rings;
    double m_startTime = 0;
};
