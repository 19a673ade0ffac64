#include "map/MapCamera.h"

#include "core/BaseApplication.h"
#include "core/RealTime.h"
#include "engine/render/Screen.h"
#include "leveldata/CapsConfig.h"

void MapCamera::SetLimitsOf(int area) {
    constexpr float UsualEnd = 240, WideStart = -4, WideEnd = 12;
    const std::vector<float>& ends = CapsConfig::MapAreaEndPoszArray;
    m_startPos = static_cast<float>(CapsConfig::MapStartPosZ);
    m_endPos = area < static_cast<int>(ends.size()) ? ends[area] : UsualEnd;
    if (BaseApplication::BaseSingleton == nullptr || !BaseApplication::BaseSingleton->IsWideMode) return;
    m_startPos += WideStart;
    m_endPos += WideEnd;
}

void MapCamera::MoveTo(float z) {
    m_targetZ = Clamped(z);
}
void MapCamera::PutTo(float z) {
    MoveTo(z);
    m_target.SetLocalZ(m_targetZ);
}

void MapCamera::SetArrival(engine::Call action) {
    m_moveToCallback = std::move(action);
    m_needDealCallback = false;
}

bool MapCamera::RunArrival() {
    if (!m_needDealCallback) return false;
    m_needDealCallback = false;
    std::exchange(m_moveToCallback, {})();
    return true;
}

void MapCamera::Update() {
    constexpr float Speed = 5, Near = 3;
    const float z = m_target.LocalPosition().z;
    const float part = std::min(1.0f, Speed * static_cast<float>(engine::Time::FrameTime()));
    m_target.SetLocalZ(engine::Lerp(z, m_targetZ, part));
    if (IsFlying() && std::abs(m_target.LocalPosition().z - m_targetZ) < Near) m_needDealCallback = true;
}

void MapCamera::BeginDrag(float fingerY) {
    startZ = m_targetZ;
    fingerStartY = fingerY;
}

void MapCamera::Drag(float fingerY) {
    constexpr float Scale = -0.4f;  // of the way of the finger in logical units: the ground stays under it
    const float way = (fingerY - fingerStartY) * static_cast<float>(engine::Screen::Height()) /
                      static_cast<float>(engine::Screen::PixelHeight());
    if ((IsAtEnd() || IsAtStart()) && m_dragEndTime == 0) m_dragEndTime = RealTime::time();
    MoveTo(startZ + way * Scale);
}

bool MapCamera::IsPulledBeyond() const {
    constexpr double Pause = 0.3;
    return m_dragEndTime > 0 && RealTime::time() - m_dragEndTime > Pause;
}
