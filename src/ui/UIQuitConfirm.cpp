/*
 * Binds the two answers: confirming asks the main loop to quit once the loading cover hides the
 * screen, and cancelling closes the pop-up.
 */
#include "ui/UIQuitConfirm.h"

#include "engine/app/MainLoop.h"
#include "ui/UILoading.h"

void UIQuitConfirm::OnCreate() {
    UIWindow::OnCreate();
    AddButtonClick("ConfirmBtn", [] { UILoading::ShowLoading([] { engine::MainLoop::RequestQuit(); }); });
    AddButtonClick("CancelBtn", ClosePopUp);
}
