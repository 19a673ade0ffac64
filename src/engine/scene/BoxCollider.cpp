#include "engine/scene/BoxCollider.h"

#include "engine/scene/Camera.h"
#include "engine/scene/Widget.h"

namespace engine {

Vector3 BoxCollider::GetCenter() const {
    if (Size != Vector3{}) return Center;
    const Ref<Widget> widget = Owner().Get<Widget>();
    return widget ? Center + widget->LocalRect().Center() : Center;
}

Vector3 BoxCollider::GetSize() const {
    if (Size != Vector3{}) return Size;
    const Ref<Widget> widget = Owner().Get<Widget>();
    return widget ? Vector3(widget->Size()) : Vector3();
}

bool BoxCollider::Contains(const Vector3& world, float least) const {
    const Transform3& place = Owner().ToWorld();
    if (Cross(place.x, place.y) == Vector3{}) return false;  // scaled to nothing, as before it pops up
    const Vector3 offset = Owner().ToLocal(world) - GetCenter(), size = GetSize();
    if (size.x <= 0 || size.y <= 0) return false;
    const float width = std::max(size.x, least / place.x.Length()), height = std::max(size.y, least / place.y.Length());
    return std::abs(offset.x) <= width / 2 && std::abs(offset.y) <= height / 2;
}

void BoxCollider::Describe(Fields& fields) {
    fields.Add("center", &BoxCollider::Center).Add("size", &BoxCollider::Size);
}

namespace {

// How far along the ray the box begins, or a negative number when the ray misses it.
float Hit(const Vector3& origin, const Vector3& direction, const Vector3& center, const Vector3& size) {
    float first = 0, last = std::numeric_limits<float>::infinity();
    const Vector3 from = origin - center;
    for (float Vector3::*axis : {&Vector3::x, &Vector3::y, &Vector3::z}) {
        const float half = size.*axis / 2;
        if (direction.*axis == 0) {
            if (std::abs(from.*axis) > half) return -1;
            continue;
        }
        const float a = (-half - from.*axis) / (direction.*axis), b = (half - from.*axis) / (direction.*axis);
        first = std::max(first, std::min(a, b));
        last = std::min(last, std::max(a, b));
    }
    return first <= last ? first : -1;
}

float Hit(const CameraView::Ray& ray, const BoxCollider& collider) {
    const Transform3& place = collider.Owner().ToWorld();
    if (Dot(place.x, Cross(place.y, place.z)) == 0) return -1;  // scaled to nothing
    const Transform3 toLocal = place.Inverse();
    // The direction keeps the world's measure, so distances need no conversion.
    return Hit(toLocal.Apply(ray.Origin), toLocal.ApplyDirection(ray.Direction), collider.GetCenter(),
               collider.GetSize());
}

}  // namespace

RayHit RayCast(const Camera& camera, Vector2 screenPoint, float distance) {
    const CameraView::Ray ray = camera.View().PixelToRay(screenPoint);
    RayHit nearest;
    nearest.Distance = distance;
    BoxCollider::Running().Each([&](BoxCollider& collider) {
        if (collider.Owner().GetLayer() != camera.Draws) return;
        const float hit = Hit(ray, collider);
        if (hit < 0 || hit > nearest.Distance || (nearest.Collider && hit == nearest.Distance)) return;
        nearest = {&collider, hit, ray.Origin + ray.Direction * hit};
    });
    if (!nearest.Collider) nearest.Distance = 0;
    return nearest;
}

bool IsUnder(const Camera& camera, Vector2 screenPoint, const BoxCollider& collider) {
    return collider.IsRunning() && Hit(camera.View().PixelToRay(screenPoint), collider) >= 0;
}

}  // namespace engine
