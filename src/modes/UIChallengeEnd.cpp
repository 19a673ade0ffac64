#include "modes/UIChallengeEnd.h"

#include "core/GA.h"
#include "core/GameEnviroment.h"
#include "core/GameState.h"
#include "modes/ChallengeCourse.h"
#include "modes/ChallengeManager.h"

void UIChallengeEnd::OnCreate() {
    UIWindow::OnCreate();
    m_video.emplace(
        *this, "ButtonContinue",
        VideoButton::Offer{
            .Placement = PlacementID::fiveMoves,
            .Reward = [this] { PlayAgain(); },
            .IsOffered =
                [] { return GameEnviroment::Instance().UseNewChallenge && !ChallengeManager::Instance->UsedEndVideo; },
            .WithoutVideo = VideoButton::Look::Grey});
    AddButtonClick("ButtonCancel", [this] { OnClickCancel(); });
}

bool UIChallengeEnd::OnBackKey() {
    OnClickCancel();
    return true;
}

void UIChallengeEnd::PlayAgain() {
    onCancel = {};
    ChallengeManager::Instance->UsedEndVideo = true;
    GA::LogEvent("Challenge_failads");
    ChallengeCourse::Instance->PlayAgain();
}

void UIChallengeEnd::OnClickCancel() {
    const engine::Call action = std::exchange(onCancel, {});
    Close();
    action();
}
