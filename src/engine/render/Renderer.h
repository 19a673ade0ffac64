// Sends draw lists to the graphics card. One lives beside the window; without a display there is none.
#pragma once

#include <functional>
#include <memory>
#include <span>

#include "engine/render/CameraEffect.h"
#include "engine/render/CameraView.h"
#include "engine/render/DrawList.h"
#include "engine/render/ScreenChanges.h"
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
    // then only cameras with a target draw. Textures that are read ahead come and go even so.
    void BeginFrame(bool visible = true);

    // Shows what a camera sees on top of what is there, then applies its effects to all of it. The list and effects
    // must stay as they are until EndFrame. With a target, draws into that picture at once, without effects.
    void Draw(const CameraView& view, const DrawList& list, std::span<const CameraEffect> effects = {},
              const Texture* target = nullptr);
    // Draws the frame's picture: where nothing has changed, it is the one of the last frame. That one also stays while
    // a texture is on its way that was read ahead too late.
    void EndFrame();
    // How many pixels that painted, each counted as often as something was painted over it.
    double PaintedPixels() const {
        return (m_behindCount > 0 ? m_behindChanges.PixelCount() : 0) + m_changes.PixelCount();
    }

    // Puts the frame's picture into the middle of the window, as large as it fits.
    void Present(int windowWidth, int windowHeight);

    // The frame's picture. One that was left out is drawn now, by the function that SetRedraw gave: it begins the frame
    // again, visibly.
    Pixels ReadScreen();
    void SetRedraw(std::function<void()> redraw) { m_redraw = std::move(redraw); }
    // A camera's target, as it was last drawn.
    Pixels ReadTarget(const Texture& target);

    // While something covers the whole screen, the picture goes on without what lacks its texture.
    void SetCovered(bool isCovered) { m_isCovered = isCovered; }
    bool IsCovered() const { return m_isCovered; }
    // Whether the last frame had all its textures, and those that it lacked.
    bool IsComplete() const { return m_missing.empty(); }
    const std::vector<const Texture*>& Missing() const { return m_missing; }

    // Whether the graphics card has the texture.
    static bool Has(const Texture& texture);
    // Lets go of what a texture has on the graphics card.
    static void Release(const Texture& texture);
    // Whether a texture that may be seen soon finds room beside all that is needed or at hand.
    bool HasRoomAtHand(const Texture& texture) const;
    // What all textures and pictures take there.
    size_t TextureBytes() const;
    // A line for each texture there, the one that is needed most first: its name, its megabytes, and for how many
    // frames nobody has seen it.
    static std::string ListTextures();

private:
    struct Picture {
        uint32_t texture = 0, framebuffer = 0;
        int width = 0, height = 0;
        bool isTopFirst = false;  // its rows lie as a window's do
    };

    // What one camera shows.
    struct Shown {
        CameraView view;
        const DrawList* list;
        std::span<const CameraEffect> effects;
    };

    static Picture MakePicture(int width, int height);
    // Gives it that size.
    static void Fit(Picture& picture, int width, int height);
    static void FreePicture(Picture& picture);
    static void Copy(const Picture& from, const Picture& to, const PixelArea& area);
    // What it holds is turned over by that. Nothing happens where the driver can't do it.
    static void SetTopFirst(Picture& picture, bool isTopFirst);
    static void StartContext();
    static void DeleteReleased();
    // Forgets what a texture had in a graphics context that is gone.
    static void ForgetLostContext(const Texture& texture);
    // Sends what the graphics card doesn't have yet, the texture itself included.
    void Upload(const Texture& texture) const;
    // Sends at most so many bytes of it, or a little more, and takes them off.
    void Send(const Texture& texture, size_t& most) const;
    static void SendRows(const Texture& texture, size_t& most);
    // The one with the least has to go first.
    std::pair<int, int> Worth(const Texture& texture) const;
    size_t PictureBytes() const;
    // Lets textures go that aren't needed, until there is room for so many bytes more.
    void MakeRoom(size_t bytes) const;
    static void MakeTexture(const Texture& texture);
    static void UseTarget(const Texture& target);

    static void Clear(const Color& color, const PixelArea& area);
    // Puts those textures onto the graphics card that are seen, and lets those be read that may come in soon.
    void SendTextures();
    // Goes on with those that were read ahead, little enough for one frame.
    void SendReadAhead() const;
    // What follows is seen so, in that part of the picture.
    void Look(const CameraView& view, const PixelArea& region, bool hasClips, bool isTarget) const;
    // Sends a list's vertices and clips, and the indices between them that will be drawn.
    void Send(const DrawList& list, std::span<const uint32_t> indices);
    void SendClips(const DrawList& list);
    static void DrawTriangles(const Texture& texture, uint32_t firstIndex, uint32_t indexCount);
    void DrawChanges(const Shown& shown, ScreenChanges& changes, size_t camera);
    void Apply(std::span<const CameraEffect> effects);

    // The picture that lies blurred behind a window, kept while the window is open.
    struct Blurred {
        CameraView view;
        BlurEffect blur;
        bool isKept = false;  // in m_back
        bool isOld = false;   // something has moved since
        int frame = 0;        // in which it was drawn
    };
    // Draws the cameras up to the last one with effects, of which there are so many. Answers whether that picture is
    // new; an old one is in m_back.
    bool DrawBehind(size_t count);
    bool KeepsBlurred(size_t count);
    // No camera has effects: the pictures that they need go.
    void ForgetEffects();

    struct Program {
        uint32_t name = 0;
        int matrixPlace = -1;
    };
    Program m_programs[2];  // for lists without clips, and with them
    uint32_t m_vertexArray = 0, m_vertexBuffer = 0, m_indexBuffer = 0, m_clipBuffer = 0;
    Picture m_front, m_back;  // the frame's picture, and the one that an effect writes next
    Picture m_small[2];       // for effects that don't need every pixel
    std::unique_ptr<EffectPrograms> m_effects;
    std::vector<float> m_clipNumbers;
    std::function<void()> m_redraw;
    bool m_visible = true;
    bool m_isDrawn = false;
    bool m_isCovered = false;
    bool m_canWait = false;  // there is a picture that stays until the next one has its textures
    std::vector<const Texture*> m_missing;
    std::vector<Shown> m_shown;  // in this frame
    size_t m_behindCount = 0;
    ScreenChanges m_behindChanges, m_changes;  // of the cameras up to the last one with effects, and of those after it
    Blurred m_blurred;
};

}  // namespace engine
