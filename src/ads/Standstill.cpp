/*
 * Holds the main loop still from the request for an ad until its end, and runs its own step in
 * each frame instead. Begin starts it, Cover tells that the ad has come, and End gives loop,
 * touches and sound back. A step first lets the partner work, then counts one of two waits: for
 * the ad to begin or, once the player seems to be back, for the word that it was closed.
 */
#include "ads/Standstill.h"

#include "ads/AdLayer.h"
#include "core/GameAudio.h"
#include "engine/app/Input.h"
#include "engine/app/MainLoop.h"
#include "engine/base/Time.h"
#include "engine/scene/Localization.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Touch.h"
#include "ui/UIWait.h"
#include "ui/UIWindowManager.h"

using engine::MainLoop::Stage;

namespace {

void Move(UIWindow* window) {
    if (window == nullptr || !window->Visible()) return;
    window->OnUpdate();
    engine::Scene::StepBelow(window->mUIObject);
}

}  // namespace

Standstill::Standstill(Partner partner)
    : m_partner(std::move(partner)),
      m_wakeStep(engine::MainLoop::Add(Stage::Resume, 0, "end of an ad", [this] { NoticeGame(); })) {}

Standstill::~Standstill() {
    // The step holds a bare pointer to this object, so it must go with it.
    engine::MainLoop::Remove(m_wakeStep);
    if (!m_isOn) return;
    engine::Touch::Install();
    engine::MainLoop::GoOn();
}

void Standstill::Begin() {
    // A second call changes nothing: the time already waited runs on, and Cover may call this at
    // any moment.
    if (std::exchange(m_isOn, true)) return;
    m_isCovered = false;
    m_waited = 0;
    m_gone.reset();
    GameAudio::Pause(0);
    engine::Input::SetUiTouch({.Press =
                                   [this](int finger, engine::Vector2 place) {
                                       Touch(finger, place);
                                       return true;  // the game gets none
                                   },
                               .Move = engine::Touch::Move,
                               .Release = engine::Touch::Release});
    engine::MainLoop::StandStill([this] { Step(); });
}

void Standstill::Cover() {
    Begin();
    // Set after Begin, which clears it when it starts a new standstill.
    m_isCovered = true;
    EndWait();
}

void Standstill::End() {
    if (!std::exchange(m_isOn, false)) return;
    EndWait();
    engine::Touch::Install();
    engine::MainLoop::GoOn();
    GameAudio::UnPause(0);
    GameAudio::AutoPlayMusic();
}

void Standstill::Step() {
    const double seconds = engine::Time::FrameTime();
    if (engine::Input::WentDown(engine::Input::Key::Back)) NoticeGame();
    m_partner.Step();
    // The partner's step may have covered or ended the standstill, so the flags are read only now.
    if (m_isOn && !m_isCovered) WaitForAd(seconds);
    if (m_isOn && m_isCovered) WaitForEnd(seconds);
    Move(AdLayer::Current().Window());
    if (m_wait) Move(UIWindowManager::Singleton->GetUIWindow<UIWait>());
}

void Standstill::WaitForAd(double seconds) {
    constexpr double Unseen = 1, Longest = 10;
    m_waited += seconds;
    if (m_waited > Unseen && !m_wait)
        m_wait = UIWindowManager::Singleton->GetUIWindow<UIWait>()->StartWaitWithoutPop(
            Longest, engine::Localization::Get("AdIsComing"));
    if (m_waited <= Longest) return;
    // The game runs again before the partner hears of it, so what he does then meets no
    // standstill.
    End();
    m_partner.NothingCame();
}

// The layer may still be about to tell.
void Standstill::WaitForEnd(double seconds) {
    constexpr double Longest = 3;
    // Counts only after NoticeGame has set it to 0. With frames of 0.5 seconds the sum is 3 after
    // six of them, and the seventh calls the partner.
    if (m_gone && (*m_gone += seconds) > Longest) m_partner.AdHasGone();
}

void Standstill::EndWait() {
    if (m_wait) UIWindowManager::Singleton->GetUIWindow<UIWait>()->EndWait(*std::exchange(m_wait, std::nullopt));
}

void Standstill::Touch(int finger, engine::Vector2 place) {
    const UIWindow* ad = AdLayer::Current().Window();
    const engine::Ref<engine::BoxCollider> hit = engine::Touch::At(place);
    // With no ad window in sight, a touch is a sign that the player sees the game. Otherwise only
    // what hangs below that window gets it.
    if (ad == nullptr || !ad->Visible())
        NoticeGame();
    else if (hit && hit->Owner().IsBelow(ad->mUIObject))
        engine::Touch::Press(finger, place);
}

void Standstill::NoticeGame() {
    const UIWindow* ad = AdLayer::Current().Window();
    // Only the first sign starts the count; later touches don't set it back.
    if (m_isCovered && !m_gone && (ad == nullptr || !ad->Visible())) m_gone = 0;
}
