#include "levelui/UIGameChallengeHead.h"

#include "core/Timer.h"
#include "core/TitleTraits.h"
#include "engine/scene/Label.h"
#include "engine/scene/Localization.h"
#include "play/ChallengeRun.h"
#include "play/GameLogic.h"

using engine::Localization::Get;

void UIGameChallengeHead::OnCreate() {
    LevelHeadWindow::OnCreate();
    m_pets.emplace(*this);
}

void UIGameChallengeHead::OnShow() {
    LevelHeadWindow::OnShow();
    GetChildComponent<engine::Label>("RoundLabel")
        ->SetText(Get("UIChallengeRound", {std::to_string(ChallengeRun::Current().CurrChallengeProgress + 1)}));
    m_pets->Show();
}

void UIGameChallengeHead::OnHide() {
    LevelHeadWindow::OnHide();
    m_pets->HideTip();
}

CollectBoard::Ways UIGameChallengeHead::WaysOfTargets() const {
    return {.Appears = "ShowCollectTarget",
            .GlowsWithEachNut = false,
            .Swings = TitleTraits::Current().TargetsSwingInChallenge};
}

int UIGameChallengeHead::PointsBefore() const {
    return ChallengeRun::Current().CurrChallengeScore - GameLogic::Singleton->GetProgress();
}

void UIGameChallengeHead::OnChangeProgress(int progress) {
    LevelHeadWindow::OnChangeProgress(progress);
    ChallengeRun& run = ChallengeRun::Current();
    if (run.CurrChallengeUserCount <= 0) return;
    run.SavedCurrChallengeRank = run.RankWith(Score());
    SetRank(run.SavedCurrChallengeRank);
}

void UIGameChallengeHead::ShowChallengeRun() {
    constexpr double JokeDelay = 1;
    const ChallengeRun& run = ChallengeRun::Current();
    SetRank(run.CurrChallengeRank);
    if (run.CurrChallengeProgress == 0) m_pets->ClearPetProgress();
    Timer::AddDelayFunc(JokeDelay, Tied([this] { m_pets->PlayAddPetJokeStepAnim(StepPlace()); }));
}

void UIGameChallengeHead::SetRank(int rank) const {
    const std::string number = std::to_string(rank);
    const bool hasWords = TitleTraits::Current().WritesOutRank;
    GetChildComponent<engine::Label>("RankChange")->SetText(hasWords ? Get("RankChange", {number}) : number);
}
