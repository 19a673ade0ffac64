// Hides its object and all below it until the pictures and letters are there that they show. So nothing comes without
// them, and no frame has to wait for one.
#pragma once

#include "engine/scene/Component.h"

namespace engine {

class Curtain : public Component {
public:
    // Comes down if one is missing, and goes up by itself once it is there.
    void Lower();
    bool IsDown() const { return m_isDown; }

    float OwnAlpha() const override { return m_isDown ? 0 : 1; }
    void OnUpdate() override;

private:
    void SetDown(bool down);

    bool m_isDown = false;
};

}  // namespace engine
