// How the game is played, on pages that the player turns.
#pragma once

#include "ui/UIWindow.h"

class UIHowToPlay : public UIWindow {
public:
    void OnCreate() override;
    void OnShow() override;

    void Next() { TurnTo(m_curPicNum + 1); }
    void Pre() { TurnTo(m_curPicNum + pageCount - 1); }

private:
    static constexpr int pageCount = 7;

    void TurnTo(int page);
    void Refresh();

    int m_curPicNum = 0;  // from 0
};
