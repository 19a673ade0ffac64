#include "economy/UISubscribe.h"

#include "core/GA.h"
#include "core/GameEnviroment.h"
#include "economy/PaymentManager.h"
#include "economy/SubscribeManager.h"
#include "engine/scene/Label.h"
#include "engine/scene/Localization.h"
#include "engine/services/Device.h"
#include "ui/UIMessageBox.h"

using engine::Localization::Get;

void UISubscribe::OnCreate() {
    UIWindow::OnCreate();
    AddButtonClick("CloseBtn", [this] { Close(); });
    AddButtonClick("SubscribeBtn", [this] { OnSubscribe(); });
    AddButtonClick("TermsofUseBtn", [] { engine::Device::OpenAddress(GameEnviroment::Instance().Url_TermsofUse); });
    AddButtonClick("PrivacyPolicyBtn",
                   [] { engine::Device::OpenAddress(GameEnviroment::Instance().Url_PrivacyPolicy); });
}

void UISubscribe::OnShow() {
    UIWindow::OnShow();
    clickSubscribe = false;
    const SubscribeManager& subscription = *SubscribeManager::Instance;
    const bool isKnown = subscription.HadSubscribe() || subscription.HasSubscribedBefore();
    GetChildComponent<engine::Label>("SubscribeBtnLabel")->SetText(isKnown ? Get("Subscribe") : "Get Now");
}

void UISubscribe::OnSubscribe() {
    if (std::exchange(clickSubscribe, true)) return;
    SubscribeManager& subscription = *SubscribeManager::Instance;
    if (subscription.HadSubscribe()) return UIMessageBox::Show("Already Subscribe", true);
    PaymentManager::GetInstance().BuySubscribe(
        static_cast<int>(PayIndex::Subscription1), "Subscribe",
        subscription.Tied([] { SubscribeManager::Instance->OnSubscribeSuccess(); }));
    GA::LogEvent("Subscribe:click_free");
}
