// A panel draws the widgets below it, down to other panels: together, at its own depth, and clipped if asked.
#pragma once

#include "engine/render/DrawList.h"
#include "engine/scene/Component.h"

namespace engine {

class Panel : public Component {
public:
    int Depth() const { return m_depth; }
    void SetDepth(int depth) { m_depth = depth; }
    float Alpha() const { return m_alpha; }
    void SetAlpha(float alpha);

    // The clip's rectangle has its middle at the centre plus the offset, in the panel's own space.
    bool Clips = false;
    Vector2 ClipCenter, ClipOffset;
    Vector2 ClipSize{200, 200};
    Vector2 ClipSoftness;

    Rect ClipRect() const;
    // Whether its clip and those of the panels above leave a world point to be seen.
    bool Shows(const Vector3& world) const;

    static void Describe(Fields& fields);
    float OwnAlpha() const override { return m_alpha; }

private:
    friend class DrawOrder;
    int m_depth = 0;
    float m_alpha = 1;
    Panel* m_above = nullptr;  // as of the last order of drawing
    // Of the list being filled.
    int m_clip = DrawList::NoClip;
    unsigned m_clipPass = 0;
};

}  // namespace engine
