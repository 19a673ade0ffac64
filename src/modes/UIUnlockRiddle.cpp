#include "modes/UIUnlockRiddle.h"

#include "modes/RiddleManager.h"
#include "ui/MapVisit.h"

void UIUnlockRiddle::OnCreate() {
    UIWindow::OnCreate();
    AddButtonClick("OKBtn", [this] {
        if (!IsPopUp()) return;
        Close();
        RiddleManager::Instance->OnRiddleStageClick(m_riddle);
    });
}

void UIUnlockRiddle::OnOpen() {
    UIWindow::OnOpen();
    RiddleManager::Instance->NoteKnown(m_riddle);
}

void UIUnlockRiddle::OnCloseWindow() {
    UIWindow::OnCloseWindow();
    MapVisit::AskAgain();
}

bool UIUnlockRiddle::IsOver() {
    return !RiddleManager::Instance->IsNew(m_riddle);
}
