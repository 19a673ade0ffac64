/*
 * Runs the end of a lost level as a timed sequence: Leave stops the play on the board, starts the
 * sound and the banner at once, and asks for the result 1.3 seconds later. The steps run on
 * separate timers, so changing one delay doesn't move the others.
 */
#include "levelui/LostLevel.h"

#include "core/GameAudio.h"
#include "core/GameEnviroment.h"
#include "core/GameState.h"
#include "core/GlobalVars.h"
#include "core/Timer.h"
#include "levelui/UIStageTarget.h"
#include "play/GameLogic.h"
#include "profile/LocalUser.h"
#include "ui/UIWindowManager.h"

namespace {

constexpr double BannerTime = 0.3;  // it stays so long once it is open
constexpr double ResultDelay = 1.3;

void ShowBanner() {
    UIStageTarget* banner = UIWindowManager::Singleton->GetUIWindow<UIStageTarget>();
    banner->Mode = TargetMode::GameFailed;
    banner->ShowWindow(banner->Tied(
        [banner] { Timer::AddDelayFunc(BannerTime, banner->Tied([banner] { banner->HideWindow(true); })); }));
}

void PlaySound() {
    if (!GlobalVars::UseSFX) return;
    constexpr double SilenceFade = 1, Silence = 2, MusicFade = 2;
    GameAudio::Pause(SilenceFade);
    GameAudio::PlaySound("GameFailed");
    // The sound of the loss gets two seconds before the music fades back in.
    Timer::AddDelayFunc(Silence, [] { GameAudio::UnPause(MusicFade); });
}

}  // namespace

void LostLevel::Leave() {
    GameLogic& logic = *GameLogic::Singleton;
    if (GameState::Instance == nullptr || logic.IsLosing()) return;
    ++s_count;
    logic.ResumeGame(true);
    logic.PlayEndGameAnim(false);
    logic.HideUI(true);
    LocalUser& user = LocalUser::Current;
    // A negative value counts up by one with each loss and stops at 0, for example -2, -1, 0.
    if (GameEnviroment::Instance().ABTestIncreaseIAP && user.IAPTest_StepChange < 0) ++user.IAPTest_StepChange;
    PlaySound();
    ShowBanner();
    // Bound to the level through OfThisLevel, as another one may have begun when the delay ends.
    Timer::AddDelayFunc(ResultDelay, engine::Free(logic.OfThisLevel([] { LevelKind::Current().ShowResult(true); })));
}
