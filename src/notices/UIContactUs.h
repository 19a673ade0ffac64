// The form with which the player writes to the help desk. What he has typed stays for the rest of the run.
#pragma once

#include "engine/scene/TextInput.h"
#include "ui/UIWindow.h"

class UIContactUs : public UIWindow {
public:
    void OnCreate() override;

private:
    void Submit();
    // The answer comes when the map is idle again, whatever the player has done meanwhile.
    void TellAnswer(bool isTaken);

    engine::Ref<engine::TextInput> inputName, inputEmail, inputContent;
};
