// Tells that a riddle has opened, and leads there.
#pragma once

#include "ui/UIWindow.h"

class UIUnlockRiddle : public UIWindow {
public:
    // Before it opens.
    void SetRiddle(int riddle) { m_riddle = riddle; }

    void OnCreate() override;
    void OnOpen() override;
    void OnCloseWindow() override;
    bool IsOver() override;

private:
    int m_riddle = 0;
};
