/*
 * Prompts for the three fields of a letter to the help desk, sends it and tells the player how it
 * went. Submit closes the form without waiting for the answer. That answer passes through two tied
 * callbacks, the second held until the map is quiet, and ends in TellAnswer, whose failure message
 * brings the form up again.
 */
#include "notices/UIContactUs.h"

#include "engine/scene/Localization.h"
#include "notices/HelpDesk.h"
#include "ui/MapPopManager.h"
#include "ui/UIMessageBox.h"

using engine::Localization::Get;

void UIContactUs::OnCreate() {
    UIWindow::OnCreate();
    inputName = GetChildComponent<engine::TextInput>("InputName");
    inputEmail = GetChildComponent<engine::TextInput>("InputEmail");
    inputContent = GetChildComponent<engine::TextInput>("InputContent");
    inputName->Hint = Get("ContactName");
    inputEmail->Hint = Get("ContactEmail");
    inputContent->Hint = Get("ContactContent");
    AddButtonClick("CloseBtn", [this] { Close(); });
    AddButtonClick("ButtonSubmit", [this] { Submit(); });
}

void UIContactUs::Submit() {
    if (!HelpDesk::Exists()) return Close();
    const HelpDesk::Letter letter{inputName->Text(), inputEmail->Text(), inputContent->Text()};
    // The form stays open here, so the player can fill in what is missing.
    if (letter.Name.empty() || letter.Email.empty() || letter.Text.empty())
        return UIMessageBox::Show(Get("Please enter the correct information."), true);
    HelpDesk::Send(letter, Tied([this](bool isTaken) {
                       MapPopManager::WhenMapIsQuiet(Tied([this, isTaken] { TellAnswer(isTaken); }));
                   }));
    Close();
}

void UIContactUs::TellAnswer(bool isTaken) {
    if (isTaken) return UIMessageBox::Show(Get("Send successfully!"), false);
    UIMessageBox::Show(Get("Fail in send! Please try again"), false, Tied([this] { PopUp(false); }));
}
