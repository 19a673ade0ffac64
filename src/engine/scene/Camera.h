// A camera of the scene. It looks along its object's z axis. The 2D ones see the whole screen in logical units.
#pragma once

#include <functional>
#include <vector>

#include "engine/render/CameraEffect.h"
#include "engine/render/CameraView.h"
#include "engine/render/DrawList.h"
#include "engine/render/Texture.h"
#include "engine/scene/Component.h"

namespace engine {

class Camera : public Component {
public:
    // The order that a screen's cameras are drawn in: map, game area, UI.
    int Depth = 0;
    Layer Draws = Layer::Ui;  // the objects it draws
    bool Perspective = false;
    float FieldOfView = 60;  // in degrees, from top to bottom
    float Near = 0.3f, Far = 1000;
    ClearMode Clear = ClearMode::DepthOnly;
    Color Background{0, 0, 0, 1};
    Rect Region{0, 0, 1, 1};  // the part of the screen it fills, from the bottom left
    // Done to the picture once this camera has drawn, in their order.
    std::vector<CameraEffect> Effects;
    // What it draws into; none for the screen.
    TexturePtr Target;
    // Runs at the end of each frame in which it has drawn; it may switch the camera off again.
    std::function<void()> Drawn;

    static void Describe(Fields& fields);

    // A world point in device pixels from the bottom left; z is its distance from the camera. And back.
    Vector3 WorldToScreen(const Vector3& world) const;
    Vector3 ScreenToWorld(const Vector3& screen) const;
    CameraView View() const;

    // All cameras that draw, the 2D ones first: UI, game area, then the others. The list holds until the next call.
    static const std::vector<Ref<Camera>>& All();

    // What it drew last.
    DrawList& List() { return m_list; }

    static RunningList<Camera>& Running() { return RunningOf<Camera>(); }
    void OnEnable() override { Running().Add(*this); }
    void OnDisable() override { Running().Remove(*this); }

private:
    DrawList m_list;
};

}  // namespace engine
