// Below the result of a Halloween level: the five levels of the page, and how far the player has come.
#pragma once

#include "ui/UIWindow.h"

class UIHalloweenProgress : public UIWindow {
public:
    void OnShow() override;

private:
    void PlayHatEffect(engine::Object hat);
};
