/*
 * One window serves two occasions: while rewards are left it invites the player to the festival
 * map, and once IsGetAllReward is true it shows the thanks instead. OnShow picks the side, and
 * OnClickSure and HasEnded ask the same question again, so the three must agree on it.
 */
#include "events/UIHalloweenPush.h"

#include "engine/scene/Label.h"
#include "engine/scene/Localization.h"
#include "events/FestivalManager.h"
#include "events/UIHalloweenMap.h"
#include "ui/UIWindowManager.h"

void UIHalloweenPush::OnCreate() {
    UIWindow::OnCreate();
    AddButtonClick("ButtonSure", [this] { OnClickSure(); });
    AddButtonClick("ButtonClose", [this] { Close(); });
}

void UIHalloweenPush::OnOpen() {
    UIWindow::OnOpen();
    FestivalManager::NoteAnnounced();
}

void UIHalloweenPush::OnShow() {
    UIWindow::OnShow();
    const bool isFinished = FestivalManager::Instance->halloweenActivity->IsGetAllReward();
    mUIObject.Find("Push").SetActive(!isFinished);
    mUIObject.Find("Finished").SetActive(isFinished);
    // The thanks hide ButtonClose, which leaves ButtonSure as the one of the two buttons to go on
    // with.
    mUIObject.Find("ButtonClose").SetActive(!isFinished);
    GetChildComponent<engine::Label>("BtMsg")->SetText(
        engine::Localization::Get(isFinished ? "Halloween_Thanks" : "Halloween_GO"));
}

bool UIHalloweenPush::IsOver() {
    return FestivalManager::Instance->halloweenActivity->HasNothingToWin();
}

// The good-bye stays until it is read.
bool UIHalloweenPush::HasEnded() {
    HalloweenActivity& festival = *FestivalManager::Instance->halloweenActivity;
    return festival.HasEnded() && !festival.IsGetAllReward();
}

void UIHalloweenPush::OnClickSure() {
    Close();
    // After the thanks the button does no more than close, since there is nothing left to win on
    // the map.
    if (!FestivalManager::Instance->halloweenActivity->IsGetAllReward()) FestivalManager::Instance->ShowFestivalMap();
}

// After the good-bye the road is there again, whichever way it was closed.
void UIHalloweenPush::OnCloseWindow() {
    UIWindow::OnCloseWindow();
    // Festival mode is the only condition, so this sits in the closing itself and both buttons
    // reach it.
    if (FestivalManager::Instance->isFestivalMode) UIWindowManager::Singleton->GetUIWindow<UIHalloweenMap>()->Leave();
}
