// The intro, the start of play, and the tutorial steps that belong to moves.
#include "core/GlobalVars.h"
#include "core/StatisticsData.h"
#include "core/Timer.h"
#include "leveldata/CapsConfig.h"
#include "play/GameLogic.h"
#include "play/MoveHints.h"
#include "play/StartBoosters.h"

namespace {

// Tutorial steps of a level that was failed before have numbers of their own.
constexpr int FailedTutorialSteps = 1000;
// The first run counts the start of stage 1 and its first moves.
constexpr int CountedFirstMoves = 3;

// Seconds until every piece has begun to come in, and until it can be seen and swapped.
constexpr float LastArrival = 0.05f;
constexpr double SeenTime = 0.15;

}  // namespace

void GameLogic::PlayStartEffect() {
    HideUI(true);
    SetSpecialEffectState(TSpecialEffect::ENone, 0);
    m_bReadyToStart = Opening::Intro;
    m_readyToStartTime = Now();
    DrawGraphics();
    if (bHaveFtue) m_windows->ShowTutorialMask(true);
    m_view.PlayIntro();

    hideTarget = true;
    ShowUI();
    m_windows->ShowTargetBanner(TargetMode::StageTarget);
}

bool GameLogic::EndIntro() {
    if (m_bReadyToStart != Opening::Intro) return false;
    m_bReadyToStart = Opening::Over;
    StartGame();
    return true;
}

void GameLogic::StartAtOnce() {
    ShowUI();
    m_bReadyToStart = Opening::Over;
    hideTarget = false;
    StartPlaying();
    if (SpecialBlockData* blocks = m_blockArea.SpecialBlocks()) blocks->RefreshBlocksView();
    m_view.ShowBoard();
    DrawGraphics();
    Head().OnChangeStep(PlayingStageData.StepLimit);
    Head().RefreshTarget();
}

void GameLogic::StartGame() {
    if (StatisticsData* statistics = Statistics()) ++statistics->PlayCount;
    Tell(&LevelListener::OnLevelBegins);
    if (!bHaveFtue) m_windows->ShowTutorialMask(false);

    StartPlaying();
    m_view.HurryIntro(LastArrival);
    m_boardSeenTime = Now() + SeenTime;

    Head().ShowTarget(OfThisLevel([this] { OnTargetsShown(); }));
    Head().ShowChallengeRun();
}

void GameLogic::StartPlaying() {
    m_boardSeenTime = 0;
    m_gameStartTimeReal = std::floor(Timer::GetSysTimeSinceStartUp());
    Hints->Pause(0);
    m_lastFlashBlockTime = Now();
    RuntimeStatistics().addStepCount = 0;
    ChangeFlow(TGameFlow::EGameState_Playing);
    m_blockArea.CurTime = Now();
    if (!m_editor->HoldsBoard()) m_blockArea.DropDown();
    PlayingStageData.RefreshJellyCount();
}

void GameLogic::OnTargetsShown() {
    PlayStartBlockAnim();
    Tell(&LevelListener::OnTargetsShown);
    CheckFTUE();
    hideTarget = false;
}

void GameLogic::PlayStartBlockAnim() {
    Boosters->PlayPreItemAnim();
    if (GlobalVars::AutoJumpStage) CheckStageFinish();
    if (SpecialBlockData* blocks = m_blockArea.SpecialBlocks()) blocks->RefreshBlocksView();
}

void GameLogic::CheckFTUE() {
    constexpr float Pause = 0.05f;
    // A tutorial would take the pause menu away, and nobody could end the pause.
    if (CapsConfig::Instance->GameSpeed == 0) return AddDelayFunc(Pause, [this] { CheckFTUE(); });
    const StageData& loaded = CurStageData();
    if (loaded.DisableFTUE != 0) return;
    const int usedMoves = loaded.StepLimit - PlayingStageData.StepLimit;
    if (GlobalVars::CurStageNum == 1 && usedMoves <= CountedFirstMoves)
        GlobalVars::InvokeStarterStep(static_cast<StarterStep>(ToNumber(StarterStep::Stage1Started) + usedMoves));
    if (m_bStopFTUE) return;
    if (m_gate->ShowStep(usedMoves + (m_bFailedFTUE ? FailedTutorialSteps : 0))) ChangeFlow(TGameFlow::EGameState_FTUE);
}
