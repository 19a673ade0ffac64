// Which drawables a camera draws, and in which order. The order is kept from frame to frame and made anew only when
// the tree has changed; things that merely hide and show again keep their place.
#pragma once

#include <array>
#include <vector>

#include "engine/scene/Drawable.h"

namespace engine {

class Camera;
class Panel;
struct Node;

class DrawOrder {
public:
    static DrawOrder& Get();

    // An object has moved in the tree, or changed its layer or panel.
    void Changed() { m_old = true; }
    // A drawable or a panel began to run, or stopped.
    void Started(Component& component);
    void Stopped(Component& component);

    // Writes everything that the camera draws.
    void Fill(Camera& camera, DrawList& list);

    // The running panel that draws the widgets of an object, or null.
    static Panel* PanelOf(const Node* node);
    // Whether `first` comes before `second` in the tree.
    static bool ComesBefore(const Node& first, const Node& second);

private:
    struct Entry {
        Drawable* drawable;
        Panel* panel;
    };
    void Rebuild();
    void Collect(Node& node, Layer layer, Panel* panel);
    int ClipOf(Panel* panel, DrawList& list);

    std::array<std::vector<Entry>, 4> m_byLayer;
    unsigned m_build = 0;  // counts the orders made
    unsigned m_pass = 0;   // counts the lists filled
    bool m_old = true;
};

}  // namespace engine
