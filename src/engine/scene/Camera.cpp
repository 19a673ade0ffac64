#include "engine/scene/Camera.h"

#include "engine/render/Screen.h"

namespace engine {

void Camera::Describe(Fields& fields) {
    fields.Add("depth", &Camera::Depth)
        .Add("draws", &Camera::Draws, LayerNames)
        .Add("perspective", &Camera::Perspective)
        .Add("fieldOfView", &Camera::FieldOfView)
        .Add("near", &Camera::Near)
        .Add("far", &Camera::Far)
        .Add("clear", &Camera::Clear, {"Color", "DepthOnly"})
        .Add("background", &Camera::Background)
        .Add("region", &Camera::Region);
}

CameraView Camera::View() const {
    CameraView view;
    view.Place = Owner().ToWorld();
    view.Perspective = Perspective;
    view.FieldOfView = FieldOfView;
    view.Near = Near;
    view.Far = Far;
    view.Region = Region;
    view.Clear = Clear;
    view.Background = Background;
    return view;
}

Vector3 Camera::WorldToScreen(const Vector3& world) const {
    const CameraView view = View();
    const float distance = Dot(world - view.Place.origin, view.Place.z);
    return {view.WorldToPixel(world), distance};
}

Vector3 Camera::ScreenToWorld(const Vector3& screen) const {
    const CameraView view = View();
    const CameraView::Ray ray = view.PixelToRay(Vector2(screen));
    const float along = Dot(ray.Direction, view.Place.z);
    return ray.Origin + ray.Direction * (screen.z / along);
}

const std::vector<Ref<Camera>>& Camera::All() {
    static std::vector<Ref<Camera>> cameras;
    cameras.clear();
    const auto comesFirst = [](const Ref<Camera>& a, const Ref<Camera>& b) {
        return a->Perspective != b->Perspective ? b->Perspective : a->Depth > b->Depth;
    };
    Running().Each([&](Camera& camera) {
        const Ref<Camera> next = &camera;
        cameras.insert(std::upper_bound(cameras.begin(), cameras.end(), next, comesFirst), next);
    });
    return cameras;
}

}  // namespace engine
