#include "levelui/UIGameEndSpecial.h"

#include "engine/scene/Label.h"
#include "engine/scene/Localization.h"
#include "levelui/LostLevel.h"
#include "play/GameLogic.h"

void UIGameEndSpecial::OnCreate() {
    UIWindow::OnCreate();
    AddButtonClick("GiveUpBtn", [this] { OnEndGameClicked(); });
}

void UIGameEndSpecial::OnShow() {
    UIWindow::OnShow();
    if (GameLogic::Singleton == nullptr) return;
    const bool isStuck = GameLogic::Singleton->GetFailReason() == TGameFailReason::CanNotRestore;
    GetChildComponent<engine::Label>("Text")->SetText(
        engine::Localization::Get(isStuck ? "UICanNotRestore" : "UINotEnoughScore"));
}

bool UIGameEndSpecial::OnBackKey() {
    OnEndGameClicked();
    return true;
}

void UIGameEndSpecial::OnEndGameClicked() {
    Close();
    if (GameLogic::Singleton != nullptr) LostLevel::Leave();
}
