#include "modes/UIChallengeEnd.h"

#include "core/GA.h"
#include "core/GameEnviroment.h"
#include "core/GameState.h"
#include "core/GlobalVars.h"
#include "modes/ChallengeCourse.h"
#include "modes/ChallengeManager.h"

namespace {

std::string VideoId() {
    return GameEnviroment::Instance().GetAdsId(PlacementID::fiveMoves);
}

}  // namespace

bool UIChallengeEnd::CanOffer() {
    return GameEnviroment::Instance().UseNewChallenge && !ChallengeManager::Instance->UsedEndVideo &&
           GlobalVars::Ads().CanPlayVideo(VideoId());
}

void UIChallengeEnd::OnCreate() {
    UIWindow::OnCreate();
    AddButtonClick("ButtonContinue", [this] { OnClickContinue(); });
    AddButtonClick("ButtonCancel", [this] { OnClickCancel(); });
}

bool UIChallengeEnd::OnBackKey() {
    OnClickCancel();
    return true;
}

void UIChallengeEnd::OnClickContinue() {
    GlobalVars::Ads().ShowVideo(Tied([this] {
                                    if (!Visible()) return;
                                    onCancel = {};
                                    ChallengeManager::Instance->UsedEndVideo = true;
                                    GA::LogEvent("Challenge_failads");
                                    ChallengeCourse::Instance->PlayAgain();
                                }),
                                VideoId());
}

void UIChallengeEnd::OnClickCancel() {
    const engine::Call action = std::exchange(onCancel, {});
    Close();
    if (action) action();
}
