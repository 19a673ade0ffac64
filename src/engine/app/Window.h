// The program's window, or the picture of one where there is no display. It reads mouse, touches and keys, and runs the
// main loop.
#pragma once

#include <memory>
#include <string>

#include "engine/base/Pixels.h"

namespace engine {

class Renderer;

class Window {
public:
    struct Options {
        std::string Title = "Game";
        int Width = 0, Height = 0;  // in pixels; 0 for the largest window that fits the desktop
        bool Hidden = false;        // no display: draws only frames that somebody asks for, and makes no sound
        bool IsWide = false;        // lying, where it has no size; else upright
    };
    // Sets the screen's size for the whole run. Throws where no picture can be drawn at all, or nobody would see it.
    explicit Window(const Options& options);
    ~Window();
    Window(const Window&) = delete;

    // Says something to a player who has no window yet, or no longer. Without a desktop nothing happens.
    static void Tell(const std::string& title, const std::string& text);

    // What the desktop shows for the window.
    void SetIcon(Pixels picture);
    // Frames in real time, until somebody asks to quit. The steps of Quit have run when it returns.
    void Run();

private:
    struct Handles;

    void OpenWindow(const Options& options);
    void ReadEvents();
    void FollowTextInput();

    std::unique_ptr<Handles> m_handles;
    std::unique_ptr<Renderer> m_renderer;
    bool m_textShown = false;
    bool m_drawsFrames = true;
    int m_drawSteps[3] = {};
};

}  // namespace engine
