// Plays the sprites prefix1, prefix2 … prefixN one after the other: on a sprite, or on a mesh that shows one.
#pragma once

#include <string>

#include "engine/scene/Sprite.h"
#include "ui/MeshAtlas.h"

// What both have in common. Set the fields, then call ResetToBeginningPos.
class FrameAnimation : public engine::Component {
public:
    std::string prefix;
    int frameCount = 0;
    float frameRate = 0;  // frames a second; 0 stands still
    bool bLoop = true;
    int randFrameStart = 0;
    bool isPlaying = false;

    void ResetToBeginningPos() {
        curFrame = 0;
        isPlaying = true;
    }

    // Copies start at frames of their own, so that they don't run in step.
    void OnStart() override;

    static void Describe(engine::Fields& fields);

protected:
    // Advances by at most one frame, and answers whether there is a new one to show.
    bool Advance();
    std::string FrameName() const;
    bool IsOver() const { return !bLoop && curFrame + 1 >= frameCount; }

private:
    int curFrame = 0;
    double m_lastFrameTime = 0;
};

class FramedSprite : public FrameAnimation {
public:
    std::string defaultSprite;  // after a run that doesn't loop

    static void Describe(engine::Fields& fields);
    void OnStart() override;
    void OnUpdate() override;

private:
    engine::Ref<engine::Sprite> m_sprite;
};

class Framed3DAtlasSprite : public FrameAnimation {
public:
    void OnStart() override;
    void OnUpdate() override;

private:
    engine::Ref<MeshAtlas> m_sprite;
};
