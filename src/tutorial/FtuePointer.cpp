#include "tutorial/FtuePointer.h"

#include "board/BoardGeometry.h"
#include "core/Timer.h"
#include "engine/render/Screen.h"
#include "ui/UIToolkits.h"

namespace {

// Where the hand stands so that its finger lies on the cell.
engine::Vector3 PlaceOn(Position cell) {
    constexpr float Left = 20, Up = 50;
    return {BoardGeometry::GetXPos(cell) - Left, Up - BoardGeometry::GetYPos(cell), 0};
}

}  // namespace

void FtuePointer::Bind(engine::Object hand) {
    m_hand = hand.Get<engine::Sprite>();
    m_tapping = hand.Get<engine::TweenScale>();
    Hide();
}

void FtuePointer::Hide() {
    m_hand->Owner().SetActive(false);
}

void FtuePointer::ShowSwap(Position from, Position to) {
    m_target = {};
    m_from = from;
    m_to = to;
    m_pointerStartTime = Timer::millisecondNow();
    m_tapping->Stop();
    m_tapping->Sample(0);
    m_hand->Owner().SetLocalAngleZ(0);
    m_hand->Owner().SetActive(true);
    Update();
}

void FtuePointer::PointAt(engine::Object target, engine::Ref<engine::Camera> camera, engine::Vector3 offset) {
    m_target = target;
    m_offset = offset;
    m_camera = camera;
    m_hand->SetAlpha(1);
    m_hand->SetSprite("Point");
    m_hand->Owner().SetActive(true);
    m_tapping->Restart();
    Update();
}

void FtuePointer::Update() {
    constexpr int64_t Cycle = 2500;
    if (!m_hand->Owner().IsActive()) return;
    if (m_target)
        PointFromInside();
    else
        ShowMoment((Timer::millisecondNow() - m_pointerStartTime) % Cycle);
}

// The hand lies to the right and below its finger. It turns where it would run off the screen there.
void FtuePointer::PointFromInside() const {
    const engine::Vector3 finger = m_offset + UIToolkits::GetUIObjectScreenPos(m_target, m_camera);
    const float length = m_hand->Height();
    const bool isLow = -finger.y + length > static_cast<float>(engine::Screen::Height());
    const bool isRight = finger.x + length > static_cast<float>(engine::Screen::Width());
    m_hand->Owner().SetLocalPosition(finger);
    m_hand->Owner().SetLocalAngleZ(isLow ? (isRight ? 180 : 90) : (isRight ? -90 : 0));
}

// The hand comes, presses, draws the piece to the other cell, lets go, and fades away.
void FtuePointer::ShowMoment(int64_t time) const {
    constexpr float FadeIn = 300, MoveStart = 500, MoveTime = 1000, LetGo = 1700, FadeStart = 1800, FadeTime = 300;
    const auto now = static_cast<float>(time);
    m_hand->SetSprite(now <= FadeIn || now > LetGo ? "Point1" : "Point");
    m_hand->SetAlpha(std::clamp(std::min(now / FadeIn, 1 - (now - FadeStart) / FadeTime), 0.0f, 1.0f));
    const engine::Vector3 start = PlaceOn(m_from), way = PlaceOn(m_to) - start;
    m_hand->Owner().SetLocalPosition(start + way * std::clamp((now - MoveStart) / MoveTime, 0.0f, 1.0f));
}
