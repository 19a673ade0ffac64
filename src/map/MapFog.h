// What hangs between the player and the map: haze over the far end of the road, and leaves or snow close to the eye.
#pragma once

#include "engine/scene/Sprite.h"
#include "engine/scene/Tween.h"

class MapFog {
public:
    // Below the middle of the user interface.
    explicit MapFog(engine::Object parent);

    // With `playAnim` it fades.
    void Open(bool open, bool playAnim) const;
    // Each area has its own tint.
    void SetColorOf(int area) const;

private:
    engine::Ref<engine::TweenAlpha> m_mapNearTweener, m_mapFogTweener;
};
