#include "levelui/UIGameEndConfirm.h"

#include "board/GameBlock.h"
#include "board/GameUitil.h"
#include "engine/scene/Label.h"
#include "engine/scene/Localization.h"
#include "engine/scene/Sprite.h"

void UIGameEndConfirm::OnCreate() {
    UIWindow::OnCreate();
    AddButtonClick("ButtonClose", [this] { OnClickClose(); });
    AddButtonClick("PlayOnWithPayBtn", [this] { OnClickPlayWithPay(); });
}

void UIGameEndConfirm::OnShow() {
    UIWindow::OnShow();
    isClickPay = false;
}

void UIGameEndConfirm::ShowNormal(TBlockColor color, int count) {
    GetChildComponent<engine::Sprite>("NormalItemIcon")->SetSprite(GameUitil::CollectColorToIcon(color, false));
    GetChildComponent<engine::Label>("NormalItemCount")
        ->SetText(engine::Localization::Format(engine::Localization::Get("UITargetCount"), {std::to_string(count)}));
}

void UIGameEndConfirm::SetButtonEvent(engine::Call onClose, engine::Call onPay) {
    onClickClose = std::move(onClose);
    onClickPay = std::move(onPay);
}

bool UIGameEndConfirm::OnBackKey() {
    OnClickClose();
    return true;
}

void UIGameEndConfirm::OnClickPlayWithPay() {
    if (!std::exchange(isClickPay, true) && onClickPay) onClickPay();
}

void UIGameEndConfirm::OnClickClose() {
    Close();
    if (onClickClose) onClickClose();
}
