// Takes a picture of the whole screen, as the frame's end shows it. It sits on an object of the scene:
//
//     BaseApplication::StartCoroutine(GameScreenshot::Instance->Screenshot(Tied([](std::string jpeg) { … })));
#pragma once

#include <string>

#include "engine/base/Life.h"
#include "engine/scene/Component.h"
#include "engine/services/Routine.h"

class GameScreenshot : public engine::Component {
public:
    // The one that was made last.
    static inline engine::Ref<GameScreenshot> Instance;

    // Hands over the picture, as a JPEG of the screen's pixel size, at the end of the frame in which it is started.
    engine::Routine Screenshot(engine::Callback<void(std::string jpeg)> callback) const;

    void OnCreate() override { Instance = engine::Ref<GameScreenshot>(this); }
};
