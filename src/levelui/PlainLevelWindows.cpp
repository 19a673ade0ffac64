#include "levelui/PlainLevelWindows.h"

#include "anim/CameraEffectManager.h"
#include "core/GlobalVars.h"
#include "core/Timer.h"
#include "engine/scene/Button.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Templates.h"
#include "play/GameLogic.h"

PlainLevelWindows::PlainLevelWindows()
    : m_background(Make("UIPrefab/UIGameBackground", "GameRoot/CenterAnchor")),
      m_hurryUp(Make("UIPrefab/UIHurryUp", "GameRoot/CenterAnchor")),
      m_blooming(Make("UIPrefab/UIBloomingTime", "UIRoot/CenterAnchor")),
      m_showTime(Make("UIPrefab/UIShowTime", "UIRoot/CenterAnchor")),
      m_quickEnd(Make("UIPrefab/UIQuickEnd", "GameRoot/BottomAnchor")) {
    m_background.SetActive(true);
    engine::Templates::Instantiate("StartObjects/BgDust", m_background);
    Bar.SetAimed([this](bool aims) { Background().Get<engine::TweenColor>()->Play(aims); });
    m_quickEnd.Get<engine::Button>("SkipBtn")->SetClick([this] {
        m_quickEnd.SetActive(false);
        GameLogic::Singleton->QuickEnd();
    });
}

PlainLevelWindows::~PlainLevelWindows() {
    for (const engine::Object& window : {m_background, m_hurryUp, m_blooming, m_showTime, m_quickEnd})
        if (window) window.Destroy();
}

engine::Object PlainLevelWindows::Make(const char* name, const char* anchor) {
    const engine::Object window = engine::Templates::Instantiate(name, engine::Scene::FindAny(anchor));
    if (!window) throw engine::Error(std::string("no template of ") + name);
    window.SetActive(false);
    return window;
}

engine::Object PlainLevelWindows::Background() const {
    const TAppFlow flow = GlobalVars::CurAppFlow();
    const bool isPlain = flow == TAppFlow::GameMode_Normal || flow == TAppFlow::GameMode_Riddle;
    return m_background.Child(isPlain ? "Background1" : "Background2");
}

void PlainLevelWindows::ShowUI() {
    for (const char* name : {"Background1", "Background2"})
        m_background.Child(name).SetActive(m_background.Child(name) == Background());
    Bar.Show();
}

bool PlainLevelWindows::IsBlurred() const {
    return CameraEffectManager::Singleton != nullptr && CameraEffectManager::Singleton->Blured();
}

void PlainLevelWindows::HideUI() {
    Bar.Hide();
    m_quickEnd.SetActive(false);
}

// Its tweens begin anew each time it is shown.
void PlainLevelWindows::Notice(engine::Object window, float seconds) {
    window.SetActive(false);
    for (const engine::Ref<engine::Tween>& tween : window.GetAll<engine::Tween>()) tween->Restart();
    window.SetActive(true);
    Timer::AddDelayFunc(seconds, [window] { window.SetActive(false); });
}

void PlainLevelWindows::ShowEndBonus(float bannerSeconds) {
    Bar.Hide();
    Notice(m_showTime, bannerSeconds);
    m_quickEnd.SetActive(true);
}
