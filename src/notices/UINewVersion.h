// Tells of a newer version of the game, as the operator describes it. Where he asks for it, the game can't be played
// without.
#pragma once

#include "ui/UIWindow.h"

class UINewVersion : public UIWindow {
public:
    void OnCreate() override;
    void OnOpen() override;
    // The window is answered with its buttons alone.
    bool OnBackKey() override { return true; }

private:
    void SetNewVersion(int newVersion, int curVersion);
    void OnOk();

    bool m_isForced = false;
};
