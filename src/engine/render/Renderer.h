// Sends draw lists to the graphics card. One lives beside the window; without a display there is none.
#pragma once

#include <functional>
#include <memory>
#include <span>

#include "engine/render/CameraEffect.h"
#include "engine/render/CameraView.h"
#include "engine/render/DrawList.h"
#include "engine/render/Texture.h"

namespace engine {

class EffectPrograms;

class Renderer {
public:
    // The thread must have a graphics context.
    Renderer();
    ~Renderer();
    Renderer(const Renderer&) = delete;

    // The one renderer, or null.
    static Renderer* Current();

    // Starts the frame's picture, which has the screen's pixel size. A frame that nobody will look at can be left out:
    // then only cameras with a target draw.
    void BeginFrame(bool visible = true);

    // Draws what a camera sees on top of what is there, then applies its effects to all of it. With a target, draws
    // into that picture instead, without effects.
    void Draw(const CameraView& view, const DrawList& list, std::span<const CameraEffect> effects = {},
              const Texture* target = nullptr);

    // Puts the frame's picture into the middle of the window, as large as it fits.
    void Present(int windowWidth, int windowHeight);

    // The frame's picture. One that was left out is drawn now, by the function that SetRedraw gave: it begins the frame
    // again, visibly.
    Pixels ReadScreen();
    void SetRedraw(std::function<void()> redraw) { m_redraw = std::move(redraw); }
    // A camera's target, as it was last drawn.
    Pixels ReadTarget(const Texture& target);

    // Lets go of what a dying texture has on the graphics card.
    static void Release(const Texture& texture);

private:
    struct Picture {
        uint32_t texture = 0, framebuffer = 0;
        int width = 0, height = 0;
    };

    static Picture MakePicture(int width, int height);
    static void FreePicture(Picture& picture);
    // Forgets what a texture had in a graphics context that is gone.
    static void ForgetLostContext(const Texture& texture);
    // Sends what the graphics card doesn't have yet, the texture itself included.
    static void Upload(const Texture& texture);
    static void MakeTexture(const Texture& texture);
    static void UseTarget(const Texture& target);
    void DrawBatches(const DrawList& list);
    void Apply(std::span<const CameraEffect> effects);

    uint32_t m_program = 0, m_vertexArray = 0, m_vertexBuffer = 0, m_indexBuffer = 0, m_clipBuffer = 0;
    int m_matrixPlace = -1;
    Picture m_front, m_back;  // the frame's picture, and the one that an effect writes next
    Picture m_small[2];       // for effects that don't need every pixel
    std::unique_ptr<EffectPrograms> m_effects;
    std::vector<float> m_clipNumbers;
    std::function<void()> m_redraw;
    bool m_visible = true;
};

}  // namespace engine
