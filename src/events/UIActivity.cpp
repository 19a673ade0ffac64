#include "events/UIActivity.h"

#include "core/StoreFront.h"

void UIActivity::OnCreate() {
    UIWindow::OnCreate();
    AddButtonClick("CancelBtn", [this] { Close(); });
    AddButtonClick("OKBtn", [this] {
        Close();
        StoreFront::Current().PopUp(StoreTab::COIN, true, "Activity");
    });
}
