/*
 * Starts a ten-second wait on the OK button, with a time-out message as its last callback. Hiding
 * the window empties the input, so the next opening begins with a blank field.
 */
#include "notices/UIReport.h"

#include "engine/scene/Localization.h"
#include "engine/scene/TextInput.h"
#include "ui/UIMessageBox.h"
#include "ui/UIWait.h"
#include "ui/UIWindowManager.h"

using engine::Localization::Get;

void UIReport::OnCreate() {
    constexpr float Patience = 10;
    UIWindow::OnCreate();
    AddButtonClick("OKBtn", [] {
        UIWindowManager::Singleton->GetUIWindow<UIWait>()->StartWait(
            Patience, Get("WaitUploadReport"), {}, [] { UIMessageBox::Show(Get("ServerTimeOut"), true); });
    });
    AddButtonClick("CloseBtn", [this] { Close(); });
}

void UIReport::OnHide() {
    UIWindow::OnHide();
    GetChildComponent<engine::TextInput>("InputLabel")->SetText("");
}
