#include "app/LevelState.h"

#include "anim/CameraEffectManager.h"
#include "core/GameAudio.h"
#include "core/GlobalVars.h"
#include "core/Timer.h"
#include "economy/GameUserItemManager.h"
#include "engine/app/Input.h"
#include "engine/base/Time.h"
#include "engine/render/Screen.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Templates.h"
#include "engine/services/Files.h"
#include "leveldata/CapsConfig.h"

namespace {

// The first frames of a level are slow; the intro waits until they are over.
constexpr int FramesBeforeIntro = 3;
constexpr double PauseAfterLevel = 2;

bool IsNumber(const std::string& text) {
    return !text.empty() && text.find_first_not_of("0123456789") == text.npos;
}

}  // namespace

LevelState::LevelState() : m_logic(m_screen) {
    m_logic.SetHead(&m_head);
    m_logic.SetScreen(engine::Screen::Width(), engine::Screen::Height(), engine::Screen::PixelHeight());
    m_logic.SetWindows(&m_windows);
    if (GameUserItemManager::Instance != nullptr) m_logic.SetPlayer(&m_player);
    m_screen.SetItemPlace([this](PurchasedItem item) -> std::optional<engine::Vector3> {
        const engine::Object icon = m_windows.Bar.GetItemTransByItem(item);
        return icon ? std::optional(icon.Position()) : std::nullopt;
    });
    ConnectTouches();
}

LevelState::~LevelState() {
    engine::Input::GestureEvents& gestures = engine::Input::Gestures();
    gestures.TouchStart.Remove(m_gestures[0]);
    gestures.Drag.Remove(m_gestures[1]);
    gestures.TouchUp.Remove(m_gestures[2]);
    gestures.SimpleTap.Remove(m_gestures[3]);
}

void LevelState::ConnectTouches() {
    using engine::Input::Gesture;
    engine::Input::GestureEvents& gestures = engine::Input::Gestures();
    m_gestures[0] = gestures.TouchStart.Add([this](const Gesture& touch) {
        if (!touch.StartedOnUi) m_logic.OnTouchBegin(touch.Finger, touch.Position);
    });
    m_gestures[1] = gestures.Drag.Add([this](const Gesture& touch) {
        if (!touch.StartedOnUi) m_logic.OnTouchMove(touch.Finger, touch.Position);
    });
    m_gestures[2] = gestures.TouchUp.Add([this](const Gesture& touch) {
        if (!touch.StartedOnUi) m_logic.OnTouchEnd(touch.Finger, touch.Position);
    });
    m_gestures[3] = gestures.SimpleTap.Add(
        [this](const Gesture& touch) { m_logic.OnTap(touch.Finger, touch.Position, touch.StartedOnUi); });
}

void LevelState::StartLevel() {
    if (m_logic.m_bAvailable) m_logic.ClearGame();
    GlobalVars::SetCurAppFlow(TAppFlow::GameMode_Normal);
    GlobalVars::CurStageData = StageData::CreateStageData();
    if (s_chosen.empty() || IsNumber(s_chosen)) {
        if (!s_chosen.empty()) GlobalVars::CurStageNum = std::stoi(s_chosen);
        GlobalVars::CurStageData->LoadCurrentStage();
    } else {
        const auto text = engine::Files::Read(s_chosen);
        if (!text) throw engine::Error("there is no level " + s_chosen);
        GlobalVars::CurStageNum = 0;
        GlobalVars::CurStageData->ReadText(*text);
    }
    if (!GlobalVars::CurStageData->IsPlayable()) {
        if (GlobalVars::CurStageNum <= 1) throw engine::Error("the level has no cells: " + s_chosen);
        // After the last one it begins again.
        s_chosen = "1";
        return StartLevel();
    }
    m_outcome = Outcome::Running;
    m_endTime = 0;
    m_logic.Init();
    m_framesToIntro = FramesBeforeIntro;
}

void LevelState::Update() {
    // The tables come in while the game starts.
    if (!m_logic.m_bAvailable && !CapsConfig::Instance->m_bigGridDataMap.Empty()) StartLevel();
    if (!m_logic.m_bAvailable) return;
    if (m_endTime > 0 && engine::Time::SinceStart() - m_endTime > PauseAfterLevel) {
        if (m_outcome == Outcome::Won && GlobalVars::CurStageNum > 0)
            s_chosen = std::to_string(GlobalVars::CurStageNum + 1);
        StartLevel();
    }
    if (m_framesToIntro > 0) {
        if (--m_framesToIntro > 0) return;
        m_logic.PlayStartEffect();
    }
    engine::Guard("level", [this] { m_logic.Update(); });
}

void LevelState::PopUpWindow(ModalWindow* window) {
    if (window == nullptr) return;
    State::PopUpWindow(window);
    m_logic.PauseGame();
    CameraEffectManager::Singleton->BlurGameArea(true, false, true);
}

bool LevelState::ClosePopUpWindow(bool bClose, bool) {
    if (GetPopUpWindow() != nullptr) {
        if (SubWindowCount() == 0 && m_logic.PlayingStageData.StepLimit != 0) m_logic.ResumeGame(true);
        CameraEffectManager::Singleton->BlurGameArea(false, false, false);
    }
    return State::ClosePopUpWindow(bClose, false);
}

// A time bomb that has run out goes off first; then the board leaves under the banner.
void LevelState::QuitGame() {
    const TGameFailReason reason = m_logic.GetFailReason();
    const bool isBombed =
        reason == TGameFailReason::TimeBombIsBombed || reason == TGameFailReason::StepLimitAndTimeBombIsBombed;
    const float wait = isBombed ? m_logic.PlayTimeBombBombedAnimation() : 0;
    EndLevel(Outcome::Lost);
    m_endTime += wait;
    Timer::AddDelayFunc(wait, [this] {
        m_logic.PlayEndGameAnim(false);
        m_logic.HideUI(true);
        m_windows.ShowTargetBanner(TargetMode::GameFailed);
        GameAudio::PlaySound("GameFailed");
    });
}

void LevelState::EndLevel(Outcome outcome) {
    m_outcome = outcome;
    m_endTime = engine::Time::SinceStart();
}

void LevelState::DoDeInitState() {
    m_logic.ClearGame();
    m_logic.HideUI(true);
}
