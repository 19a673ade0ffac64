#include "anim/CameraEffectManager.h"

#include <algorithm>

#include "core/AppFlow.h"
#include "core/GlobalVars.h"
#include "core/Timer.h"
#include "engine/base/Time.h"
#include "engine/render/Screen.h"

using engine::Vector2;

namespace {

constexpr float ShockWaveTime = 0.7f, ShpereTime = 0.45f, ShpereSize = 0.1f;
constexpr float FrameEffectStartTime = 0.3f, FrameEffectEndTime = 0.2f;
constexpr float BarsOpen = 0.8f, BarsClosed = 0.55f;

float Since(double time, double now) {
    return static_cast<float>(now - time);
}

// Both axes in screen widths, so that circles stay round.
Vector2 CenterOf(float xPos, float yPos) {
    const auto width = static_cast<float>(engine::Screen::Width());
    return {xPos / width, (static_cast<float>(engine::Screen::Height() / 2) - yPos) / width + 0.5f};
}

bool IsPlaying(TAppFlow flow) {
    return IsOfLevel(flow) || flow == TAppFlow::TreeScreen || flow == TAppFlow::LoginScreen;
}

}  // namespace

CameraEffectManager::CameraEffectManager() {
    if (Singleton != nullptr) throw engine::Error("there is a manager of camera effects already");
    m_gameCamera = GlobalVars::cameraGame.Get<engine::Camera>();
    if (GlobalVars::cameraMap) m_map3DCamera = GlobalVars::cameraMap.Get<engine::Camera>();
    m_blurCamera = m_gameCamera;
    // Playing takes nothing from the heap.
    constexpr size_t Room = 32;
    m_shockWaves.reserve(Room);
    m_twirls.reserve(Room);
    m_shown.reserve(2);
    if (m_gameCamera) m_gameCamera->Effects.reserve(Room);
    Singleton = this;
}

CameraEffectManager::~CameraEffectManager() {
    Singleton = nullptr;
}

engine::Ref<engine::Camera> CameraEffectManager::BlurCamera() const {
    const TAppFlow flow = GlobalVars::CurAppFlow();
    if (IsPlaying(flow)) return m_gameCamera;
    if ((flow == TAppFlow::Map || flow == TAppFlow::RiddleScreen) && m_map3DCamera) return m_map3DCamera;
    return m_blurCamera;
}

void CameraEffectManager::BlurGameArea(bool bBlur, bool bFocus, bool bShowColorMask) {
    m_blured = bBlur || bShowColorMask;
    m_fovTarget = bFocus ? FocusFOV : BaseFOV;
    m_blurEffectTargetVal = m_blured ? 1.0f : 0.0f;
    if (bBlur) {
        m_blurCamera = BlurCamera();
        if (!GlobalVars::LowMemMode) m_isBlurOn = true;
    } else if (bShowColorMask || m_curBlurEffectVal == m_blurEffectTargetVal) {
        // Where the picture only darkens, it must be clear at once.
        m_isBlurOn = false;
    }
    if (m_colorMaskSprite) m_colorMaskSprite->Owner().SetActive(bShowColorMask);
}

void CameraEffectManager::EndBlurRapid() {
    m_blured = m_isBlurOn = false;
    m_curBlurEffectVal = m_blurEffectTargetVal = 0;
    m_blurEffect = {1, 0};
    if (m_colorMaskSprite) {
        m_colorMaskSprite->SetAlpha(0);
        m_colorMaskSprite->Owner().SetActive(false);
    }
    m_fovTarget = BaseFOV;
    if (m_map3DCamera) m_map3DCamera->FieldOfView = BaseFOV;
    ShowEffects();
}

void CameraEffectManager::AddShakeCameraEffect(float xShake, float yShake, float shakeSpeed, float shakeTime) {
    m_shake = {Timer::GetSysTimeSinceStartUp(), xShake, yShake, shakeSpeed, shakeTime};
}

void CameraEffectManager::AddForcusEffect(float xPos, float yPos, float startDuration, float endDuration,
                                          float intensity, float delay) {
    m_focus = {Timer::GetSysTimeSinceStartUp(), CenterOf(xPos, yPos), startDuration, endDuration, intensity, delay};
}

void CameraEffectManager::AddShockWavesEffect(float xPos, float yPos) {
    m_shockWaves.push_back({Timer::GetSysTimeSinceStartUp(), CenterOf(xPos, yPos)});
}

void CameraEffectManager::AddShpereEffect(float xPos, float yPos) {
    const auto middle = static_cast<float>(engine::Screen::Height() / 2);
    const Vector2 center{xPos / static_cast<float>(engine::Screen::Width()),
                         (middle - yPos) / static_cast<float>(engine::Screen::Height()) + 0.5f};
    m_twirls.push_back({Timer::GetSysTimeSinceStartUp(), center});
}

void CameraEffectManager::StartFrameEffect() {
    m_barsStart = Timer::GetSysTimeSinceStartUp();
    m_barsEnd.reset();
}

void CameraEffectManager::EndFrameEffect() {
    if (!m_barsStart) return;
    m_barsStart.reset();
    m_barsEnd = Timer::GetSysTimeSinceStartUp();
}

void CameraEffectManager::Update() {
    UpdateBlur();
    UpdateFieldOfView();
    ShowEffects();
}

void CameraEffectManager::UpdateBlur() {
    if (m_curBlurEffectVal == m_blurEffectTargetVal) return;
    constexpr float FadeInSpeed = 2, FadeOutTime = 0.35f;
    const auto frame = static_cast<float>(engine::Time::FrameTime());
    if (m_blurEffectTargetVal == 1) {
        m_curBlurEffectVal = std::min(m_curBlurEffectVal + FadeInSpeed * frame, 1.0f);
    } else if ((m_curBlurEffectVal -= frame / FadeOutTime) <= 0) {
        m_curBlurEffectVal = 0;
        m_isBlurOn = false;
        if (m_colorMaskSprite) m_colorMaskSprite->Owner().SetActive(false);
    }
    const float strength = m_curBlurEffectVal;
    m_blurEffect.Iterations = strength < 0.1f ? 1 : strength < 0.2f ? 2 : 3;
    if (strength >= 0.3f) m_blurEffect.Spread = (strength - 0.2f) / 0.8f * 0.5f;
    if (m_colorMaskSprite) m_colorMaskSprite->SetAlpha(strength * (m_isBlurOn ? 0.4f : 0.5f));
}

void CameraEffectManager::UpdateFieldOfView() {
    constexpr float Near = 0.05f, Speed = 5;
    if (!m_map3DCamera || std::abs(m_map3DCamera->FieldOfView - m_fovTarget) <= Near) return;
    const float part = std::min(Speed * static_cast<float>(engine::Time::FrameTime()), 1.0f);
    m_map3DCamera->FieldOfView = engine::Lerp(m_map3DCamera->FieldOfView, m_fovTarget, part);
}

// Cameras that never had an effect of ours are left alone.
void CameraEffectManager::ShowEffects() {
    for (const auto& camera : m_shown)
        if (camera) camera->Effects.clear();
    m_shown.clear();
    if (m_gameCamera) {
        const double now = Timer::GetSysTimeSinceStartUp();
        std::vector<engine::CameraEffect>& effects = m_gameCamera->Effects;
        const size_t before = effects.size();
        AddTwirls(now, effects);
        AddWaves(now, effects);
        AddFocus(now, effects);
        AddBars(now, effects);
        AddShake(now, effects);
        if (effects.size() > before) m_shown.push_back(m_gameCamera);
    }
    if (!m_isBlurOn || !m_blurCamera) return;
    m_blurCamera->Effects.emplace_back(m_blurEffect);
    m_shown.push_back(m_blurCamera);
}

void CameraEffectManager::AddTwirls(double now, std::vector<engine::CameraEffect>& effects) {
    std::erase_if(m_twirls, [now](const Wave& twirl) { return Since(twirl.startTime, now) > ShpereTime; });
    for (const Wave& twirl : m_twirls) {
        constexpr float HalfTurn = 180;
        const float left = 1 - Since(twirl.startTime, now) / ShpereTime;
        effects.emplace_back(
            engine::TwirlEffect{{ShpereSize * left, ShpereSize * left}, HalfTurn * left, twirl.center});
    }
}

void CameraEffectManager::AddWaves(double now, std::vector<engine::CameraEffect>& effects) {
    std::erase_if(m_shockWaves, [now](const Wave& wave) { return Since(wave.startTime, now) > ShockWaveTime; });
    for (const Wave& wave : m_shockWaves)
        effects.emplace_back(engine::ShockWaveEffect{Since(wave.startTime, now), wave.center});
}

void CameraEffectManager::AddFocus(double now, std::vector<engine::CameraEffect>& effects) {
    if (!m_focus) return;
    const Focus& focus = *m_focus;
    const float time = Since(focus.startTime, now) - focus.delay;
    if (time > focus.startDuration + focus.endDuration) return m_focus.reset();
    if (time < 0) return;
    const float part = time < focus.startDuration
                           ? time / focus.startDuration
                           : (focus.startDuration + focus.endDuration - time) / std::max(focus.endDuration, 0.001f);
    effects.emplace_back(engine::RadialBlurEffect{focus.intensity * part, focus.center});
}

void CameraEffectManager::AddBars(double now, std::vector<engine::CameraEffect>& effects) {
    if (m_barsStart) {
        const float part = std::min(Since(*m_barsStart, now) / FrameEffectStartTime, 1.0f);
        effects.emplace_back(engine::BarsEffect{engine::Lerp(BarsOpen, BarsClosed, part)});
    } else if (m_barsEnd) {
        const float part = Since(*m_barsEnd, now) / FrameEffectEndTime;
        if (part > 1) return m_barsEnd.reset();
        effects.emplace_back(engine::BarsEffect{engine::Lerp(BarsClosed, BarsOpen, part)});
    }
}

void CameraEffectManager::AddShake(double now, std::vector<engine::CameraEffect>& effects) {
    if (!m_shake) return;
    const float time = Since(m_shake->startTime, now);
    if (time > m_shake->time || m_shake->time <= 0) return m_shake.reset();
    const float left = 1 - time / m_shake->time;
    effects.emplace_back(engine::ShakeEffect{m_shake->speed * left, m_shake->xShake * left, m_shake->yShake * left});
}
