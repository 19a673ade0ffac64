#include "levelui/UIHurryUp.h"

#include "board/BoardGeometry.h"
#include "engine/render/Screen.h"

void UIHurryUp::OnPreShow() {
    UIWindow::OnPreShow();
    mUIObject.SetLocalPosition({-engine::Screen::Width() / 2.0f, HeightAboveBoard()});
}

float UIHurryUp::HeightAboveBoard() {
    constexpr float HeadHeight = 172;
    const float boardTop = BoardGeometry::GetYPos({0, BoardGeometry::BlockYStart}) - BoardGeometry::BLOCKHEIGHTHALF;
    return (engine::Screen::Height() - HeadHeight - boardTop) / 2;
}
