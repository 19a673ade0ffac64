/*
 * Waits for the frame's end, reads the renderer's screen, encodes it as JPEG and passes it to the
 * callback.
 */
#include "core/GameScreenshot.h"

#include "engine/base/Errors.h"
#include "engine/render/Renderer.h"
#include "engine/services/Picture.h"

engine::Routine GameScreenshot::Screenshot(engine::Callback<void(std::string jpeg)> callback) const {
    constexpr int Quality = 75;
    co_await engine::EndOfFrame();
    if (engine::Renderer::Current() == nullptr) throw engine::Error("nothing draws");
    // Runs only after the check above, so without a renderer the callback never fires.
    callback(engine::EncodeJpeg(engine::Renderer::Current()->ReadScreen(), Quality));
}
