// Keeps its object at a side or corner of what a camera sees.
#pragma once

#include "engine/scene/Camera.h"
#include "engine/scene/Widget.h"

namespace engine {

class Anchor : public Component {
public:
    Pivot Side = Pivot::Center;
    Vector2 Offset;

    // The camera of its root unless another is set.
    Ref<Camera> GetCamera() const;
    void Place();  // at once; it also happens each time it is enabled

    static void Describe(Fields& fields);
    void OnEnable() override { Place(); }

private:
    Ref<Camera> m_camera;
};

}  // namespace engine
