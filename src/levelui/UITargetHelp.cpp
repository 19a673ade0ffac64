#include "levelui/UITargetHelp.h"

void UITargetHelp::OnCreate() {
    UIWindow::OnCreate();
    AddButtonClick("CloseBtn", [this] { Close(); });
}
