// Takes a picture of what its camera sees, once for each request. The camera's parent object is active only meanwhile.
#pragma once

#include <functional>

#include "engine/scene/Camera.h"

class RenderTex : public engine::Component {
public:
    engine::TexturePtr Screen;  // the picture taken last, as large as the screen; none before

    // Whether pictures can be taken here. Without a display they can't.
    static bool IsSuppoort();
    // Takes a new picture with the next frame but one, then runs the action.
    void Clip(std::function<void()> cb);
    // Writes the picture to Screenshot.png in the data folder. Throws where there is none.
    void ScreenShot() const;

    void OnCreate() override;
    void OnUpdate() override;

private:
    void Finish();

    engine::Ref<engine::Camera> m_camera;
    std::function<void()> m_cb;
    int m_waitFrames = 0;
};
