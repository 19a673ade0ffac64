#include "levelui/UIGameHead.h"

#include "anim/AgileManager.h"
#include "anim/ReplayTweener.h"
#include "core/GA.h"
#include "core/GameEnviroment.h"
#include "core/GlobalVars.h"
#include "core/Timer.h"
#include "core/TitleTraits.h"
#include "engine/scene/Button.h"
#include "engine/scene/Label.h"
#include "levelui/UITargetHelp.h"
#include "play/GameLogic.h"
#include "ui/UIWindowManager.h"

namespace {

// Plays what is on the object from the beginning.
void PlayAnew(engine::Object object) {
    object.SetActive(true);
    object.Get<ReplayTweener>()->SetEnabled(true);
}

}  // namespace

void UIGameHead::OnCreate() {
    LevelHeadWindow::OnCreate();
    m_scoreBar.emplace(mUIObject, Tied([this] { OfferStep(); }));
    m_addStarStepBtn = mUIObject.Find("+1StepBtn");
    m_hideStep = mUIObject.Find("+1StepBtnOut");
    m_Add1StepClick = mUIObject.Find("+1StepBtnClick");
    m_video.emplace(VideoButton::Offer{.Placement = PlacementID::oneMove,
                                       .Reward = [this] { GiveStep(); },
                                       .IsOffered = [] { return !GameLogic::Singleton->IsStageFinish(); }},
                    this);
    AddButtonClick("+1StepBtn", [this] { m_video->Tap(); });
    AddButtonClick("TargetHelpBtn", [] { UIWindowManager::Singleton->GetUIWindow<UITargetHelp>()->PopUp(false); });
    Reset();
}

void UIGameHead::Reset() {
    LevelHeadWindow::Reset();
    m_isStepOffered = false;
    for (const engine::Object button : {m_addStarStepBtn, m_hideStep, m_Add1StepClick}) button.SetActive(false);
    m_scoreBar->Reset();
}

// Beside the offer to play on, a move would come too late.
void UIGameHead::OnUpdate() {
    LevelHeadWindow::OnUpdate();
    m_addStarStepBtn.SetActive(m_isStepOffered && GameLogic::Singleton->GetFailReason() == TGameFailReason::None);
}

void UIGameHead::OnShow() {
    LevelHeadWindow::OnShow();
    GetChildComponent<engine::Label>("StageLabel")->SetText(LevelKind::Current().Title());
    mUIObject.Find("TargetHelpBtn").SetActive(false);
}

CollectBoard::Ways UIGameHead::WaysOfTargets() const {
    return {.Appears = "UICollectTarget", .GlowsWithEachNut = true, .Swings = TitleTraits::Current().TargetsSwing};
}

void UIGameHead::OnScoreRuns(int from, int to) {
    if (!m_scoreBar->Rise(from, to)) return;
    if (GameEnviroment::Instance().OpenAddOneStep && !GameLogic::Singleton->IsStageFinish()) HideAddStep();
}

void UIGameHead::HideAddStep() {
    if (!std::exchange(m_isStepOffered, false)) return;
    m_addStarStepBtn.SetActive(false);
    PlayAnew(m_hideStep);
}

// A bubble rises beside the star that was won, where a video can be watched for it.
void UIGameHead::OfferStep() {
    constexpr int LastStageWithout = 20;
    constexpr engine::Vector2 Size{120, 120};
    if (GlobalVars::CurStageNum <= LastStageWithout || !m_video->CanPlay()) return;
    AgileManager::Mode4("+1StepInMerge")
        ->Image(AgileAtlas::UISingle, "StarBubble", Size)
        .SetStartPos(m_addStarStepBtn.Position())
        .OnAllComplete(Tied([this] {
            m_isStepOffered = true;
            m_addStarStepBtn.Get<engine::Button>()->SetTakesTaps(true);
        }))
        .Play();
}

void UIGameHead::GiveStep() {
    constexpr double CountedIn = 0.5;
    // A late video may end after the level.
    if (GameLogic::Singleton->IsStageFinish()) return;
    GameLogic::Singleton->AddStep(1);
    m_isStepOffered = false;
    m_addStarStepBtn.SetActive(false);
    PlayAnew(m_Add1StepClick);
    Timer::AddDelayFunc(CountedIn, Tied([this] { OnChangeStep(GameLogic::Singleton->PlayingStageData.StepLimit); }));
    GA::LogEvent("Ads:AddOneStep");
}
