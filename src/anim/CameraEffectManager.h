// Everything that happens to a camera's whole picture: the game area blurs behind a pop-up, blasts shake it and send
// waves over it, the eye is drawn to a point. Points are in logical units from the top left.
#pragma once

#include <array>
#include <optional>
#include <vector>

#include "engine/scene/Camera.h"
#include "engine/scene/Widget.h"

class CameraEffectManager {
public:
    static inline CameraEffectManager* Singleton = nullptr;

    // The map camera's field of view at rest, and behind a window that wants the eye. Wide screens have others.
    static inline float BaseFOV = 28, FocusFOV = 24;

    // There is one; a second one throws. The game camera must be there.
    CameraEffectManager();
    ~CameraEffectManager();
    CameraEffectManager(const CameraEffectManager&) = delete;

    engine::Ref<engine::Camera> m_map3DCamera;  // set by the map when it is built

    // A tinted full-screen sprite of the UI, in front of the game area.
    void SetColorMask(engine::Ref<engine::Widget> mask) { m_colorMaskSprite = mask; }

    // Blurs and covers what lies behind a pop-up, and draws the map closer.
    void BlurGameArea(bool bBlur, bool bFocus, bool bShowColorMask);
    void EndBlurRapid();
    // Whether a blur or the colour mask was asked for. The board and the map take no touches then.
    bool Blured() const { return m_blured; }

    // The rest happens to the game area. Delays and times are in seconds.
    // Amplitudes are in tenths of the screen.
    void AddShakeCameraEffect(float xShake, float yShake, float shakeSpeed, float shakeTime);
    // Comes in, then goes; a negative intensity draws the picture outwards.
    void AddForcusEffect(float xPos, float yPos, float startDuration, float endDuration, float intensity, float delay);
    void AddShockWavesEffect(float xPos, float yPos);
    void AddShpereEffect(float xPos, float yPos);
    // Black bars above and below, as in a film.
    void StartFrameEffect();
    void EndFrameEffect();

    // Once a frame, at the end of the application step.
    void Update();

private:
    struct Wave {
        double startTime;
        engine::Vector2 center;
    };
    struct Focus {
        double startTime;
        engine::Vector2 center;
        float startDuration, endDuration, intensity, delay;
    };
    struct Shake {
        double startTime;
        float xShake, yShake, speed, time;
    };

    engine::Ref<engine::Camera> BlurCamera() const;
    void UpdateBlur();
    void UpdateFieldOfView();
    void ShowEffects();
    void AddWaves(double now, std::vector<engine::CameraEffect>& effects);
    void AddTwirls(double now, std::vector<engine::CameraEffect>& effects);
    void AddFocus(double now, std::vector<engine::CameraEffect>& effects);
    void AddBars(double now, std::vector<engine::CameraEffect>& effects);
    void AddShake(double now, std::vector<engine::CameraEffect>& effects);

    engine::Ref<engine::Camera> m_gameCamera;
    engine::Ref<engine::Widget> m_colorMaskSprite;

    bool m_blured = false;
    float m_fovTarget = BaseFOV;
    engine::Ref<engine::Camera> m_blurCamera;  // the one whose picture blurs
    bool m_isBlurOn = false;
    engine::BlurEffect m_blurEffect{1, 0};
    float m_curBlurEffectVal = 0, m_blurEffectTargetVal = 0;

    std::vector<Wave> m_shockWaves, m_twirls;
    std::optional<Focus> m_focus;
    std::optional<Shake> m_shake;
    std::optional<double> m_barsStart, m_barsEnd;
    std::vector<engine::Ref<engine::Camera>> m_shown;  // cameras that have effects of ours
};
