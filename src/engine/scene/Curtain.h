// Hides its object and all below it until the pictures and letters are there that they show. Then it keeps those at
// hand that its hidden parts would show. So nothing comes without them, and no frame has to wait for one.
#pragma once

#include "engine/render/Texture.h"
#include "engine/scene/Component.h"

namespace engine {

class Curtain : public Component {
public:
    // Comes down if one is missing, and goes up by itself once it is there: a frame after IsDown says so, so that
    // whoever waits for it can bring everything in from its beginning.
    void Lower();
    bool IsDown() const { return m_isDown; }

    // The object has just become active.
    static void NoteNew(Object object);
    // Before a frame is drawn: gives one to all new objects that lack a picture. A root of the scene is a whole screen,
    // and gets none: there, the last picture stays until the next one is complete.
    static void LowerOnNew();

    // Each frame, for an object that is hidden and will be back at once; one that is active does it by itself.
    void KeepAtHand();

    float OwnAlpha() const override { return m_isDown || m_isRising ? 0 : 1; }
    void OnUpdate() override;

private:
    void SetDown(bool down);

    bool m_isDown = false, m_isRising = false;
    int m_frameKept = -Texture::AtHandInterval;  // in which it last said what is to be at hand
};

}  // namespace engine
