/*
 * Asks about a video and keeps both answers as calls until one is used. Confirm only marks the
 * consent and closes; the video's call waits for OnHideEffectPlayOver. Decline runs its own call
 * right after Close. With the server's flag at 0, AskedVideoTip opens no window and runs the
 * video's call directly.
 */
#include "ads/UIADVideoTip.h"

#include "core/ServerFlag.h"
#include "engine/scene/Localization.h"
#include "ui/UIWindowManager.h"

namespace {

std::string Or(const std::string& text, const char* key) {
    return text.empty() ? engine::Localization::Get(key) : text;
}

}  // namespace

void AskedVideoTip::ShowADTip(const Offer& offer, const engine::Call& watch, const engine::Call& cancel) {
    if (ServerFlag::Instance().GetIntFlag("VideoTip") == 0) return watch();
    UIWindowManager::Singleton->GetUIWindow<UIADVideoTip>()->ShowADTip(offer, watch, cancel);
}

void UIADVideoTip::ShowADTip(const VideoTip::Offer& offer, engine::Call watch, engine::Call cancel) {
    action = std::move(watch);
    cancelAction = std::move(cancel);
    labelTitle->SetText(Or(offer.Title, "TitleFreeCoins"));
    labelDes->SetText(Or(offer.Text, "VideoGetCoins"));
    spriteIcon->SetSprite(offer.Icon.empty() ? "BoxGold" : offer.Icon);
    offer.IsApart ? ShowWindow() : PopUp(offer.IsSubWindow);
}

void UIADVideoTip::OnCreate() {
    UIWindow::OnCreate();
    labelTitle = GetChildComponent<engine::Label>("LabelTitle");
    labelDes = GetChildComponent<engine::Label>("LabelDes");
    spriteIcon = GetChildComponent<engine::Sprite>("SpriteIcon");
    AddButtonClick("ButtonSure", [this] { Confirm(); });
    AddButtonClick("ButtonCancel", [this] { Decline(); });
    AddButtonClick("ButtonClose", [this] { Decline(); });
}

void UIADVideoTip::OnShow() {
    UIWindow::OnShow();
    // Cleared at each showing; otherwise a window once agreed to would ignore both answers the
    // next time.
    isClick = false;
}

void UIADVideoTip::Confirm() {
    if (!std::exchange(isClick, true)) Close();
}

void UIADVideoTip::OnHideEffectPlayOver() {
    UIWindow::OnHideEffectPlayOver();
    if (!isClick) return;
    // The member is emptied before the call runs, so an offer made from within it can store a new
    // one.
    std::exchange(action, {})();
}

void UIADVideoTip::Decline() {
    if (isClick) return;
    Close();
    std::exchange(cancelAction, {})();
}

bool UIADVideoTip::OnBackKey() {
    Decline();
    return true;
}
