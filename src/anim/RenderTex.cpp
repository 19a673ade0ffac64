/*
 * Captures the screen in steps spread over frames. Clip wakes the parent object and starts a
 * countdown, OnUpdate then gives the camera a new texture to draw into, and Finish, called through
 * Drawn, runs the action and puts the parent to sleep.
 */
#include "anim/RenderTex.h"

#include "engine/render/Renderer.h"
#include "engine/render/Screen.h"
#include "engine/services/Files.h"
#include "engine/services/Picture.h"

bool RenderTex::IsSuppoort() {
    return engine::Renderer::Current() != nullptr;
}

void RenderTex::OnCreate() {
    m_camera = Owner().Get<engine::Camera>();
    // If Clip came before this, m_waitFrames is already 2 and the parent has to stay active for
    // the countdown.
    if (IsSuppoort() && m_waitFrames == 0) Owner().Parent().SetActive(false);
}

void RenderTex::Clip(std::function<void()> cb) {
    m_cb = std::move(cb);
    m_waitFrames = 2;
    Owner().Parent().SetActive(true);
}

void RenderTex::OnUpdate() {
    // The first update after Clip goes from 2 to 1 and leaves; the second reaches 0 and goes on.
    if (m_waitFrames == 0 || --m_waitFrames > 0) return;
    // A picture of fewer pixels would look blurred beside the rest.
    Screen = engine::Texture::Target(engine::Screen::PixelWidth(), engine::Screen::PixelHeight());
    m_camera->Target = Screen;
    m_camera->Drawn = [this] { Finish(); };
}

void RenderTex::Finish() {
    // Finish runs inside this very function, which must not be destroyed before it ends.
    const std::function<void()> keepAlive = std::exchange(m_camera->Drawn, {});
    m_camera->Target = nullptr;
    if (const std::function<void()> done = std::exchange(m_cb, {})) engine::Guard("screen capture", done);
    Owner().Parent().SetActive(false);
}

void RenderTex::ScreenShot() const {
    if (!Screen || !IsSuppoort()) throw engine::Error("no picture of the screen was taken");
    engine::Files::Write(engine::Files::DataFolder() / "Screenshot.png",
                         engine::EncodePng(engine::Renderer::Current()->ReadTarget(*Screen)));
}
