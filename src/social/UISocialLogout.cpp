#include "social/UISocialLogout.h"

#include "core/BackEnd.h"
#include "engine/base/Log.h"
#include "engine/scene/Label.h"
#include "engine/scene/Localization.h"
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
    mUIObject.Find("FBOKBtn").SetActive(!isWaiting);
    mUIObject.Find("SocialLoadingFB").SetActive(isWaiting);
    GetChildComponent<engine::Label>("MessageLabel")->SetText(engine::Localization::Get(text));
}

void UISocialLogout::OnLogOut() {
    engine::Log::Info("Logout clicked");
    Show(true, "WaitUploading");
    m_isLeaving = true;
    BackEnd::Current().UploadUserData(Tied([this] {
                                          if (m_isLeaving) SocialLoginManager::Instance->LogOut();
                                      }),
                                      Tied([this] { Show(false, "UploadFailed"); }));
}
