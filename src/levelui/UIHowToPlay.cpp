#include "levelui/UIHowToPlay.h"

void UIHowToPlay::OnCreate() {
    UIWindow::OnCreate();
    AddChildComponentMouseClick("CloseBtn", [this] { Close(); });
    AddChildComponentMouseClick("NextBtn", [this] { Next(); });
    AddChildComponentMouseClick("PreBtn", [this] { Pre(); });
}

void UIHowToPlay::OnShow() {
    UIWindow::OnShow();
    TurnTo(0);
}

void UIHowToPlay::TurnTo(int page) {
    m_curPicNum = page % pageCount;
    Refresh();
}

void UIHowToPlay::Refresh() {
    for (int page = 0; page < pageCount; ++page)
        mUIObject.Find("Help" + std::to_string(page + 1)).SetActive(page == m_curPicNum);
}
