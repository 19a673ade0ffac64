/*
 * Steps a frame counter by the clock and turns it into sprite names. The shared base decides in
 * Advance whether a new frame is due; the two components fetch their target in OnStart and hand it
 * FrameName only then.
 */
#include "ui/FramedSprite.h"

#include "core/Timer.h"
#include "engine/base/Random.h"

void FrameAnimation::OnStart() {
    constexpr int FirstFrames = 8;
    m_lastFrameTime = Timer::GetSysTimeSinceStartUp();
    // A run that was started to play once keeps its beginning.
    if (bLoop || !isPlaying) curFrame = engine::Random::Range(0, FirstFrames);
}

bool FrameAnimation::Advance() {
    // Also keeps FrameName, called only after a true answer, from a modulo by zero.
    if (frameCount <= 0 || frameRate <= 0) return false;
    if (IsOver()) {
        isPlaying = false;
        return false;
    }
    const double now = Timer::GetSysTimeSinceStartUp();
    // Counting starts again from now, so time lost in a slow update isn't caught up.
    if (now - m_lastFrameTime <= 1 / frameRate) return false;
    m_lastFrameTime = now;
    ++curFrame;
    return true;
}

std::string FrameAnimation::FrameName() const {
    // With 4 frames, start 2 and curFrame 3 this gives (2 + 3) % 4 + 1 = 2.
    return prefix + std::to_string((randFrameStart + curFrame) % frameCount + 1);
}

void FrameAnimation::Describe(engine::Fields& fields) {
    fields.Add("prefix", &FrameAnimation::prefix)
        .Add("frameCount", &FrameAnimation::frameCount)
        .Add("frameRate", &FrameAnimation::frameRate)
        .Add("bLoop", &FrameAnimation::bLoop)
        .Add("randFrameStart", &FrameAnimation::randFrameStart);
}

void FramedSprite::OnStart() {
    FrameAnimation::OnStart();
    m_sprite = Owner().Get<engine::Sprite>();
}

void FramedSprite::OnUpdate() {
    if (Advance())
        m_sprite->SetSprite(FrameName());
    else if (IsOver())
        m_sprite->SetSprite(defaultSprite);
}

void FramedSprite::Describe(engine::Fields& fields) {
    FrameAnimation::Describe(fields);
    fields.Add("defaultSprite", &FramedSprite::defaultSprite);
}

void Framed3DAtlasSprite::OnStart() {
    FrameAnimation::OnStart();
    m_sprite = Owner().Get<MeshAtlas>();
}

void Framed3DAtlasSprite::OnUpdate() {
    if (Advance()) m_sprite->SetSpriteName(FrameName());
}
