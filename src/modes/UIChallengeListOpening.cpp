// The way into the challenge's lobby: behind the loading cover, until the player's record and his room's ranking are
// there.
#include "cloud/CloudSyncManager.h"
#include "cloud/UIConnectWaitting.h"
#include "core/AnnouncedVersion.h"
#include "core/BackEnd.h"
#include "core/BaseApplication.h"
#include "core/GA.h"
#include "core/GlobalVars.h"
#include "core/State.h"
#include "core/Timer.h"
#include "engine/scene/Localization.h"
#include "map/MapOffers.h"
#include "map/MapWindows.h"
#include "modes/ChallengeManager.h"
#include "modes/UIChallengeList.h"
#include "modes/UIChallengeReward.h"
#include "social/Player.h"
#include "social/RankManager.h"
#include "ui/HudManager.h"
#include "ui/UILoading.h"
#include "ui/UIMessageBox.h"
#include "ui/UIWindowManager.h"

namespace {

using engine::Localization::Get;
using LoadingResult = UILoading::LoadingResult;
using LoadingState = RankManager::LoadingState;

double s_startLoading = 0;  // when the ranking was asked for, on the application's clock; 0 for not
// Holds ComeIn back while false. ReadRecord lowers it at each opening and EndReading raises it, so
// a record from an earlier visit can't let the player in.
bool s_isRecordKnown = false;

// Reached at once from ReadRecord or from the reread's callback, which ignores the reported state:
// even a reading that went wrong ends the wait here. The kept result goes out only after that, and
// ComeIn then waits for its commit.
void EndReading() {
    s_isRecordKnown = true;
    ChallengeResults::Instance->SendKeptResult();
}

// Another device may have played since this one has read the player's record, or taken his reward. What a result that
// was kept is worth depends on that.
void ReadRecord() {
    s_isRecordKnown = false;
    // No rereading while a result is being committed or when a ranking is cached; the flag is then
    // up before the cover asks for the first time.
    if (ChallengeResults::Instance->IsCommitingChallengeResult() || RankManager::Instance->IsCachedDataAvailable())
        return EndReading();
    Player()->Reread(CloudSyncManager::IsMerged, [](CloudUser*, const CloudRequestState&) { EndReading(); });
}

void AskForNewVersion() {
    UIMessageBox::ShowConfirm(
        Get("NeedNewVersion"), false, [] { UIWindow::ClosePopUp(); },
        [] {
            UIWindow::ClosePopUp();
            AnnouncedVersion::OpenPage();
        },
        Get("NeedNewVersionCancelBtn"), Get("NeedNewVersionOKBtn"));
}

// Asked every frame behind the cover.
LoadingResult ComeIn() {
    // The order of the checks matters: login, record and result must be settled before a reward is
    // judged, and a reward goes before the ranking. Only when none of these applies is the ranking
    // shown, or asked for.
    const KiiLoginState login = BackEnd::Current().CurrLoginState();
    RankManager& ranks = *RankManager::Instance;
    if (login == KiiLoginState::LoginFailed) {
        GA::LogEvent("Challenge:FailedLogin");
        return LoadingResult::Failed;
    }
    if (login == KiiLoginState::Logining || !s_isRecordKnown ||
        ChallengeResults::Instance->IsCommitingChallengeResult())
        return LoadingResult::Waiting;
    // Success here only lifts the cover: the player gets the reward window and not the lobby.
    if (ChallengeManager::Instance->CanGetChallengeReward()) {
        UIWindowManager::Singleton->GetUIWindow<UIChallengeReward>()->PopUp(false);
        return LoadingResult::Suc;
    }
    // Stands before the request below, or a failed ranking would be asked for again in the next
    // frame.
    if (ranks.CurLoadingState() == LoadingState::Failed) {
        GA::LogEvent("Challenge:FailedRanking");
        return LoadingResult::Failed;
    }
    if (ranks.IsCachedDataAvailable()) {
        UIWindowManager::Singleton->GetUIWindow<UIChallengeList>()->ShowWindow();
        // Still 0 when the ranking was cached from the start; there is no loading time to log
        // then.
        if (s_startLoading != 0)
            GA::LogEvent("Challenge:LoadingSuc", static_cast<float>(Timer::GetSysTimeSinceStartUp() - s_startLoading));
        s_startLoading = 0;
        return LoadingResult::Suc;
    }
    // As this runs every frame, a request goes out only if none is on its way. The answer is
    // picked up by a later call, through the cache check above.
    if (ranks.CurLoadingState() != LoadingState::Loading) {
        s_startLoading = Timer::GetSysTimeSinceStartUp();
        GA::LogEvent("Challenge:StartLoading");
        UIChallengeList::InitCloudData();
    }
    return LoadingResult::Waiting;
}

}  // namespace

void UIChallengeList::Open() {
    constexpr float TimeOut = 20;
    // From a level there may be a cover already.
    const auto stay = [] {
        if (GlobalVars::IsLoading) UILoading::HideLoading();
    };
    if (!ChallengeManager::Instance->Exists() || BackEnd::Current().CurrLoginState() == KiiLoginState::OffLine)
        return stay();
    if (MapOffers::HasNewVersion) {
        stay();
        return AskForNewVersion();
    }
    BaseApplication::BaseSingleton->mCurGameState->CloseAllPopUpWindow();
    // Open runs again from its first line after the login, so the checks above are made anew.
    if (BackEnd::Current().CurrLoginState() != KiiLoginState::LoginSuccess) {
        stay();
        return UIConnectWaitting::WhenLoggedIn([] { Open(); });
    }
    HudManager::Current().HideAllItem(false);
    // A try that ran into the time-out leaves its old start here, which would make the next
    // loading time too long.
    s_startLoading = 0;
    // Must come before the cover, whose first question could otherwise find the flag still up from
    // the last visit.
    ReadRecord();
    UILoading::ShowLoadingWaitServer(
        ComeIn, TimeOut,
        [] {
            // Left as failed, the ranking would make ComeIn give up at once on the next try.
            if (RankManager::Instance->CurLoadingState() == LoadingState::Failed) RankManager::Instance->ClearCache();
        },
        [] {
            GA::LogEvent("Challenge:TimeOut");
            ChallengeResults::Instance->StopWaiting();
            HudManager::Current().ShowMapItems();
            // Decides which message is shown: a result that is still kept is mentioned instead of
            // the plain time-out. Neither is shown over an open pop-up.
            const bool hasResult = ChallengeResults::Instance->HasKeptResult();
            if (!MapWindows::IsPopUpOpen())
                UIMessageBox::Show(Get(hasResult ? "ChallengeResultWaits" : "ServerTimeOut"), false);
        });
}

void UIChallengeList::InitCloudData() {
    const bool hasRoom = Player() != nullptr && Player()->ChallengeRoomId != 0;
    // A cached ranking alone is not enough: without a room the player has yet to be given one.
    if (hasRoom && RankManager::Instance->IsCachedDataAvailable()) return;
    RankManager::Instance->InitChallengeData([] {
        // The answer may come when the lobby is hidden or not yet made, as it is when ComeIn asks,
        // so the window is looked up only now. Behind the cover nothing is refreshed here; ComeIn
        // shows the lobby itself.
        auto* lobby = UIWindowManager::Singleton->GetUIWindowIfExist<UIChallengeList>();
        if (lobby != nullptr && lobby->Visible()) lobby->RefreshList();
    });
}
