/*
 * Moves, turns or hides scenery, mostly by a small step in each update. Steps are scaled by the
 * frame time, so the speed doesn't depend on the frame rate. All layers share SceneMoveSpeed, and
 * while it is 0 they stand still. AutoHide acts once, when it is created, and FrameUpdate counts
 * updates over half-second periods.
 */
#include "anim/SceneMotions.h"

#include <algorithm>

#include "core/GlobalVars.h"
#include "engine/app/MainLoop.h"
#include "engine/base/Time.h"
#include "engine/scene/Sprite.h"
#include "engine/services/Device.h"

using engine::Vector3;

namespace {

float FrameTime() {
    return static_cast<float>(engine::Time::FrameTime());
}

constexpr double Period = 0.5;  // of measuring, in seconds

}  // namespace

void MoveWithGravity::Describe(engine::Fields& fields) {
    fields.Add("width", &MoveWithGravity::Width)
        .Add("up", &MoveWithGravity::Up)
        .Add("down", &MoveWithGravity::Down)
        .Add("invert", &MoveWithGravity::bInvert)
        .Add("grow", &MoveWithGravity::bScale);
}

void MoveWithGravity::OnCreate() {
    const auto sprite = Owner().Get<engine::BasicSprite>();
    if (!bScale || !sprite) return;
    // With the default box a sprite of 640 by 960 becomes 840 by 1160.
    sprite->SetSize(sprite->Size() + engine::Vector2{std::trunc(Width) * 2, std::trunc(Down + Up)});
}

void MoveWithGravity::OnUpdate() {
    constexpr float Speed = 10;
    const float sign = bInvert ? 1.0f : -1.0f;
    const Vector3 tilt = engine::Device::Acceleration();
    // At 60 frames a second it covers about a sixth of the way that is left. The limit of 1 keeps
    // a frame of more than 0.1 seconds from shooting past the goal.
    const float part = std::min(FrameTime() * Speed, 1.0f);
    const Vector3 place = Owner().LocalPosition();
    // A tilt.x of 0.5 with a Width of 100 aims at -50, or at 50 when inverted. A shaken device can
    // report more than 1, which the clamp holds inside the box.
    Owner().SetLocalPosition({std::clamp(engine::Lerp(place.x, sign * tilt.x * Width, part), -Width, Width),
                              std::clamp(engine::Lerp(place.y, sign * tilt.y * Up, part), -Down, Up), place.z});
}

void LayerMovement::Describe(engine::Fields& fields) {
    fields.Add("speed", &LayerMovement::speed).Add("startX", &LayerMovement::StartX).Add("endX", &LayerMovement::EndX);
}

void LayerMovement::OnUpdate() {
    const float x = Owner().LocalPosition().x + speed * SceneMoveSpeed * FrameTime();
    // What it went too far is kept, so that layers don't drift apart: with the default ends, -515
    // becomes 505.
    Owner().SetLocalX(x < EndX ? StartX - (EndX - x) : x);
}

void LightMover::Describe(engine::Fields& fields) {
    fields.Add("wind", &LightMover::WindDirction);
}

void LightMover::OnUpdate() {
    Owner().SetPosition(Owner().Position() + WindDirction * FrameTime());
}

void AutoHeadUp::OnUpdate() {
    // Replaces all three angles: under a parent turned by 30 it stands at -30.
    if (const engine::Object parent = Owner().Parent()) Owner().SetLocalAngles({0, 0, -parent.LocalAngles().z});
}

void AutoHide::Describe(engine::Fields& fields) {
    fields.Add("hideWhenLowMem", &AutoHide::hideWhenLowMem);
}

void AutoHide::OnCreate() {
    if (hideWhenLowMem && GlobalVars::LowMemMode) Owner().SetActive(false);
}

void FrameUpdate::Describe(engine::Fields& fields) {
    fields.Add("fps", &FrameUpdate::FPS).Add("label", &FrameUpdate::m_Text);
}

void FrameUpdate::OnCreate() {
    engine::MainLoop::SetTargetFrameRate(FPS);
    m_FpsNextPeriod = engine::Time::RealTime() + Period;
    Owner().KeepAcrossScenes();
}

void FrameUpdate::OnUpdate() {
    ++m_FpsAccumulator;
    if (engine::Time::RealTime() <= m_FpsNextPeriod) return;
    // 30 updates in half a second are shown as 60.
    const int reached = static_cast<int>(m_FpsAccumulator / Period);
    m_FpsAccumulator = 0;
    // Counts from the planned end and not from now, so late frames don't stretch the periods.
    m_FpsNextPeriod += Period;
    if (m_Text)
        m_Text->SetText(std::to_string(reached) + " FPS " + std::to_string(engine::MainLoop::TargetFrameRate()));
}
