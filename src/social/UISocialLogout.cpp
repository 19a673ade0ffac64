/*
 * Leads the player out through a chain in which each step waits for the one before: send what is
 * kept, wait until that is done, upload, pay the late reward, upload again, log out. A failure
 * shows the button again, and hiding the window clears m_isLeaving, which stops the chain at the
 * next finished upload.
 */
#include "social/UISocialLogout.h"

#include "core/BackEnd.h"
#include "core/Timer.h"
#include "engine/base/Log.h"
#include "engine/scene/Label.h"
#include "engine/scene/Localization.h"
#include "social/ChallengeResults.h"
#include "social/ChallengeRewards.h"
#include "social/Inbox.h"
#include "social/SocialLoginManager.h"

void UISocialLogout::OnCreate() {
    UIWindow::OnCreate();
    AddButtonClick("FBOKBtn", [this] { OnLogOut(); });
    AddButtonClick("CloseBtn", [this] { Close(); });
}

void UISocialLogout::OnShow() {
    UIWindow::OnShow();
    engine::Log::Info("Logout UI Showed");
    Show(false, "FacebookLogOut");
}

void UISocialLogout::OnHide() {
    UIWindow::OnHide();
    m_isLeaving = false;
}

void UISocialLogout::Show(bool isWaiting, const char* text) const {
    // The button and the loading sign exclude each other, so the log-out can't be tapped a second
    // time while one is running.
    mUIObject.Find("FBOKBtn").SetActive(!isWaiting);
    mUIObject.Find("SocialLoadingFB").SetActive(isWaiting);
    GetChildComponent<engine::Label>("MessageLabel")->SetText(engine::Localization::Get(text));
}

// What the device still keeps for the player goes first: the log-out forgets it.
void UISocialLogout::OnLogOut() {
    engine::Log::Info("Logout clicked");
    Show(true, "WaitUploading");
    m_isLeaving = true;
    ChallengeResults::Instance->SendKeptResult();
    Inbox::Instance->TakeLate();
    // Both senders work in the background, and this is asked until neither is busy.
    const auto isQuiet = [] {
        return !ChallengeResults::Instance->IsCommitingChallengeResult() && !Inbox::Instance->IsTaking();
    };
    // Something still kept once both are quiet means that sending it failed. The chain ends here,
    // before the log-out could lose it.
    Timer::AddDelayFunc(Tied(isQuiet), Tied([this] {
                            if (ChallengeResults::Instance->HasKeptResult() || Inbox::HasLate())
                                return Show(false, "UploadFailed");
                            // The reward is paid after the first upload, so a second one has to
                            // carry it.
                            Upload([this] {
                                ChallengeRewards::Instance->PayLateReward();
                                Upload([] { SocialLoginManager::Instance->LogOut(); });
                            });
                        }));
}

void UISocialLogout::Upload(const std::function<void()>& next) {
    // The flag is read when the answer arrives, not when the upload starts, since the player may
    // close the window in between.
    BackEnd::Current().UploadUserData(Tied([this, next] {
                                          if (m_isLeaving) next();
                                      }),
                                      Tied([this] { Show(false, "UploadFailed"); }));
}
