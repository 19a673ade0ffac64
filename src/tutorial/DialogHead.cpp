/*
 * Moves one head in and out at its side and plays the clips for speaking and listening. Show
 * compares the wanted state with the remembered one and picks the shortest way: a clip for the
 * same head, one move to come or leave, or two moves to replace one head by another. The time it
 * returns matches that way.
 */
#include "tutorial/DialogHead.h"

#include "core/Timer.h"

namespace {

constexpr float WayTime = 0.2f;

}  // namespace

void DialogHead::Bind(engine::Object window, const std::string& side) {
    const engine::Object head = window.Find(side + "Head");
    m_sprite = head.Get<engine::Sprite>();
    m_clips = head.Get<engine::ClipPlayer>();
    m_way = window.Get<engine::TweenPosition>("ShowHide" + side + "Node");
    m_active = side + "HeadActive";
    m_deActive = side + "HeadDeActive";
}

void DialogHead::Reset() {
    EndCalls();
    m_head = Nobody;
    m_speaks = false;
    m_way->Stop();
    m_way->SetFactor(0);
    m_way->Sample(0);
}

void DialogHead::Leave() {
    // Ended first, so that a ComeIn still waiting from an earlier Show can't bring a head back
    // after this one has left.
    EndCalls();
    m_way->PlayReverse();
}

float DialogHead::Show(const std::string& head, bool speaks) {
    const bool spoke = std::exchange(m_speaks, speaks);
    const std::string before = std::exchange(m_head, head);
    if (head == before) {
        if (speaks != spoke) m_clips->Play(speaks ? m_active : m_deActive);
        return 0;
    }
    if (head == Nobody) {
        Leave();
        return WayTime;
    }
    if (before == Nobody) {
        ComeIn(head, speaks);
        return WayTime;
    }
    // The one before leaves first.
    Leave();
    Timer::AddDelayFunc(WayTime, Tied([this, head, speaks] { ComeIn(head, speaks); }));
    // One way out and one way in, 0.4 seconds together.
    return 2 * WayTime;
}

void DialogHead::ComeIn(const std::string& head, bool speaks) {
    m_sprite->SetSprite(head);
    m_way->PlayForward();
    // The newcomer looks as if he had spoken, or listened, all the time.
    m_clips->Stop();
    // The first moment of the opposite clip is the wanted pose: stepping back starts from where a
    // speaker stands.
    m_clips->Sample(speaks ? m_deActive : m_active, 0);
}
