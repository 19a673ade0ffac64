#include "map/CloudMovement.h"

#include "engine/base/Random.h"
#include "engine/base/Time.h"

void CloudMovement::OnStart() {
    speedX = 1 + engine::Random::Range(0.4f, 0.6f);
}

void CloudMovement::OnUpdate() {
    const float x = Owner().LocalPosition().x + static_cast<float>(engine::Time::FrameTime()) * speedX;
    Owner().SetLocalX(x > ToX ? FromX : x);
}
