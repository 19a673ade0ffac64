// Whatever a camera can draw: widgets, particles, meshes.
//
// The order is: camera, depth of the panel, own depth, place in the tree.
#pragma once

#include "engine/render/DrawList.h"
#include "engine/scene/Component.h"

namespace engine {

class Panel;

class Drawable : public Component {
public:
    int Depth() const { return m_depth; }
    void SetDepth(int depth) { m_depth = depth; }

    // The panel that draws it: the nearest one on its object or above, unless another was set. None outside panels.
    Ref<Panel> GetPanel() const;
    void SetPanel(Ref<Panel> panel);

    static void Describe(Fields& fields);

    // Writes its vertices; `alpha` holds everything above it and its own.
    virtual void Draw(DrawList& list, float alpha) = 0;

private:
    friend class DrawOrder;
    int m_depth = 0;
    unsigned m_listed = 0;  // the order of drawing that it is part of
    Ref<Panel> m_ownPanel;
};

}  // namespace engine
