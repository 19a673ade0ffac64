/*
 * Shows the moves, the score and the collect targets of a running level, as the level controller
 * reports them. Moves are written at once, while points are added to a target score that the shown
 * number runs after in OnUpdate. Targets and the video booster live in parts of their own, which
 * are made in OnCreate, so the calls that use them have to come later. Reset sets the numbers for
 * a new level before it is shown.
 */
#include "levelui/LevelHeadWindow.h"

#include "core/GlobalVars.h"
#include "editor/UIStageEditor.h"
#include "engine/base/Time.h"
#include "levelui/UIGameBottom.h"
#include "levelui/UIStageTarget.h"
#include "play/GameLogic.h"
#include "ui/UIWindowManager.h"

void LevelHeadWindow::OnCreate() {
    UIWindow::OnCreate();
    // The parts are made here and not in a constructor, because they need the window's objects and
    // the answer of a derived class to WaysOfTargets.
    m_targets.emplace(mUIObject, WaysOfTargets());
    m_freeBooster.emplace(*this);
    m_moveStep = GetChildComponent<NumberDrawer>("MoveStep");
    m_stepChangeAnim = GetChildComponent<engine::ClipPlayer>("MoveStep");
    m_scoreDrawer = GetChildComponent<NumberDrawer>("ScoreNumber");
    m_scoreChangeAnim = GetChildComponent<engine::ClipPlayer>("ScoreNumber");
    m_hurryStepParticle = mUIObject.Find("Effect_HurryStep");
    m_hurryStepParticle.SetActive(false);
    constexpr float Push = 10;
    AddChildComponentMouseClick("Bottle", [this] { m_targets->AddBottleImpact(Push); });
    AddButtonClick("EditorBtn", UIStageEditor::Open);
}

void LevelHeadWindow::Reset() {
    m_lastStep = 0;
    // All three start equal, so the points from before the level don't run up from zero.
    m_currentScore = m_targetScore = m_lastChangeScore = PointsBefore();
    m_targets->Reset();
}

void LevelHeadWindow::OnShow() {
    UIWindow::OnShow();
    mUIObject.Find("EditorBtn").SetActive(GlobalVars::DeveloperMode && UIStageEditor::HasPlace());
    m_freeBooster->Prepare();
    const GameLogic* logic = GameLogic::Singleton;
    if (logic != nullptr) {
        // Moves that are still on their way are counted when they arrive.
        if (logic->m_extraStepAdded == 0) OnChangeStep(logic->PlayingStageData.StepLimit);
        m_scoreDrawer->SetNumberRapid(PointsBefore() + logic->GetProgress());
    }
    m_targets->Show(logic != nullptr && logic->hideTarget);
}

void LevelHeadWindow::OnShowEffectPlayOver() {
    UIWindow::OnShowEffectPlayOver();
    if (GameLogic::Singleton != nullptr) m_freeBooster->RefreshVideoADBtn();
}

void LevelHeadWindow::OnChangeStep(int curStep) {
    constexpr int FewSteps = 5;
    m_moveStep->SetNumberRapid(curStep);
    m_stepChangeAnim->Play(curStep < FewSteps ? "StepChange" : "StepChangeBig");
    const TGameFlow flow = GameLogic::Singleton->GetGameFlow();
    // The warning burns from 5 moves down to 1 while the level is being played. The smaller number
    // animation above starts a move later, at 4.
    m_hurryStepParticle.SetActive(curStep > 0 && curStep <= FewSteps && flow == TGameFlow::EGameState_Playing);
    // The tip comes when the count falls from 6 to 5. Moves that are added, such as from 3 to 5,
    // don't bring it, so the last count must be stored after this check.
    if (curStep == FewSteps && m_lastStep == FewSteps + 1 && flow < TGameFlow::EGameState_SugarDevirAnim)
        UIWindowManager::Singleton->GetUIWindow<UIGameBottom>()->ShowTip();
    m_lastStep = curStep;
}

void LevelHeadWindow::OnChangeProgress(int progress) {
    m_targetScore += progress;
    m_scoreChangeAnim->Play();
}

void LevelHeadWindow::OnUpdate() {
    UIWindow::OnUpdate();
    CountUp();
    m_targets->Swing();
    m_freeBooster->Update();
}

// The number runs after the score, quickly at first, and ends with it. It is written anew only once it has gone some
// way.
void LevelHeadWindow::CountUp() {
    constexpr float Speed = 5;
    constexpr int LeastChange = 50;
    const int before = m_currentScore;
    // The part is held at 1, so that a long frame lands on the target and doesn't run past it.
    // With 1000 points to go and a frame of 0.02 s, the part is 0.1 and the step 100.
    const float part = std::min(Speed * static_cast<float>(engine::Time::FrameTime()), 1.0f);
    const int step = static_cast<int>(static_cast<float>(m_targetScore - before) * part);
    // A step that rounds down to 0, such as a tenth of 9 points, would leave the number hanging
    // short of the end, so it jumps there. A target below the number is also reached at once.
    m_currentScore = step > 0 ? before + step : m_targetScore;
    if (m_currentScore == before) return;
    // After 1000 was written, 1030 isn't and 1060 is. The final score is written however small the
    // change, and OnScoreRuns hears of the unwritten steps too.
    if (m_currentScore == m_targetScore || m_currentScore - m_lastChangeScore >= LeastChange) {
        m_scoreDrawer->SetNumberRapid(m_currentScore);
        m_lastChangeScore = m_currentScore;
    }
    OnScoreRuns(before, m_currentScore);
}

void LevelHeadWindow::ShowTarget(const LevelCall& whenShown) {
    UIWindowManager::Singleton->GetUIWindow<UIStageTarget>()->ShowTargetEffect(
        *this, [this](int slot) { m_targets->ShowTarget(slot); }, whenShown);
}

void LevelHeadWindow::SetHighLight(int highLightUI, bool bHighLight) {
    constexpr int Targets = 3;
    // Other numbers mean nothing to this head and are ignored.
    if (highLightUI == Targets) m_targets->SetHighLight(bHighLight);
}
