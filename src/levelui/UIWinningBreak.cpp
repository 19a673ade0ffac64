#include "levelui/UIWinningBreak.h"

#include "engine/scene/Label.h"
#include "events/WinningStreak.h"
#include "levelui/UIQuitGame.h"
#include "play/LevelKind.h"

void UIWinningBreak::OnCreate() {
    UIWindow::OnCreate();
    AddButtonClick("ButtonQuit", UIQuitGame::Quit);
    AddButtonClick("ButtonPlayOn", [this] { Close(); });
}

void UIWinningBreak::OnShow() {
    UIWindow::OnShow();
    GetChildComponent<engine::Label>("Title")->SetText(LevelKind::Road().Title());
}

bool UIWinningBreak::HasEnded() {
    return !WinningStreak::Instance->HasStake();
}
