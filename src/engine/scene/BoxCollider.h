// The part of an object that can be touched. On the 2D roots it takes presses; on the map it answers ray casts.
#pragma once

#include <limits>

#include "engine/scene/Component.h"

namespace engine {

class BoxCollider : public Component {
public:
    Vector3 Center;
    Vector3 Size;  // zero: it follows its object's widget
    // In the object's own space, as it is now.
    Vector3 GetCenter() const;
    Vector3 GetSize() const;
    // As seen from the front, whatever its depth. A smaller collider counts as `least` units wide and high.
    bool Contains(const Vector3& world, float least = 0) const;

    static void Describe(Fields& fields);
    void OnEnable() override { Running().Add(*this); }
    void OnDisable() override { Running().Remove(*this); }

    // Every collider that can be hit.
    static RunningList<BoxCollider>& Running() { return RunningOf<BoxCollider>(); }
};

struct RayHit {
    Ref<BoxCollider> Collider;
    float Distance = 0;
    Vector3 Point;
};

class Camera;

// The nearest enabled collider on the ray through a screen point (device pixels from the bottom left); none when
// nothing is hit. Only objects that the camera draws count.
RayHit RayCast(const Camera& camera, Vector2 screenPoint, float distance = std::numeric_limits<float>::infinity());
// Whether the ray goes through that collider, whatever stands before it.
bool IsUnder(const Camera& camera, Vector2 screenPoint, const BoxCollider& collider);

}  // namespace engine
