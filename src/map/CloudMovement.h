// Lets clouds and the like drift across, in the space of the object above: what leaves at the right comes in again at
// the left.
#pragma once

#include "engine/scene/Component.h"

class CloudMovement : public engine::Component {
public:
    static constexpr int FromX = -35, ToX = 35;

    void OnStart() override;
    void OnUpdate() override;

private:
    float speedX = 0;  // units a second
};
