/*
 * Serves two questions with one window: consent for the ads when it is a pop-up, and the terms
 * otherwise. OnPreShow settles which it is, and Accept relies on that choice. Consent is stored,
 * sent on and closes the window, while the terms lead on through the loading screen.
 */
#include "notices/UIPrivacyPolicy.h"

#include "ads/AdNetworks.h"
#include "core/GameEnviroment.h"
#include "core/GlobalVars.h"
#include "engine/scene/Label.h"
#include "engine/scene/Layout.h"
#include "engine/scene/Localization.h"
#include "engine/services/Device.h"
#include "ui/UILoading.h"

void UIPrivacyPolicy::OnCreate() {
    UIWindow::OnCreate();
    AddButtonClick("ButtonAccept", [this] { Accept(); });
    AddButtonClick("ButtonClose", [this] { Close(); });
}

void UIPrivacyPolicy::OnPreShow() {
    UIWindow::OnPreShow();
    isGdpr = IsPopUp();
    using engine::Localization::Get;
    GetChildComponent<engine::Label>("Title")->SetText(Get(isGdpr ? "ConsentTitle" : "TermsTitle"));
    GetChildComponent<engine::Label>("MessageLabel")->SetText(Get(isGdpr ? "ConsentMessage" : "TermsMessage"));
    const GameEnviroment& build = GameEnviroment::Instance();
    ShowLink("ButtonService", build.AsksForTerms ? build.Url_TermsofUse : "");
    ShowLink("ButtonPrivacy", build.Url_PrivacyPolicy);
    // Both links are switched by now, so the grid can place those that show.
    GetChildComponent<engine::Grid>("Links")->Reposition();
    mUIObject.Find("ButtonClose").SetActive(isGdpr);
}

void UIPrivacyPolicy::ShowLink(const char* button, const std::string& address) {
    mUIObject.Find(button).SetActive(engine::Device::IsWebAddress(address));
    // The address is captured by value, as the click comes after this call has returned.
    AddButtonClick(button, [address] { engine::Device::OpenAddress(address); });
}

// The ads have their answer already.
bool UIPrivacyPolicy::IsOver() {
    return AdNetworks::HasConsent;
}

void UIPrivacyPolicy::Accept() {
    if (isGdpr) {
        AdNetworks::HasConsent = true;
        GlobalVars::Ads().SendAcceptGdpr();
        return Close();
    }
    AreTermsAccepted = true;
    // Keeps a second tap from starting the loading again.
    EnableColliders(false);
    UILoading::ShowLoading(Tied([this] { HideWindow(false); }));
}
