#include "events/UIChristmasPush.h"

#include "engine/scene/Label.h"
#include "engine/scene/Localization.h"
#include "events/FestivalManager.h"

void UIChristmasPush::OnCreate() {
    UIWindow::OnCreate();
    AddButtonClick("ButtonSure", [this] { OnClickSure(); });
    AddButtonClick("ButtonClose", [this] { Close(); });
}

void UIChristmasPush::OnOpen() {
    UIWindow::OnOpen();
    FestivalManager::NoteAnnounced();
}

void UIChristmasPush::OnShow() {
    UIWindow::OnShow();
    GetChildComponent<engine::Label>("BtMsg")->SetText(
        engine::Localization::Get(FestivalManager::Instance->isFestivalMode ? "OK" : "GO"));
}

bool UIChristmasPush::IsOver() {
    return FestivalManager::Instance->christmasActivity->HasNothingToWin();
}

bool UIChristmasPush::HasEnded() {
    return FestivalManager::Instance->christmasActivity->HasEnded();
}

void UIChristmasPush::OnClickSure() {
    Close();
    if (!FestivalManager::Instance->isFestivalMode) FestivalManager::Instance->ShowFestivalMap();
}
