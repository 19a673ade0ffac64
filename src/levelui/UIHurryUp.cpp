#include "levelui/UIHurryUp.h"

#include "board/BoardGeometry.h"
#include "engine/render/Screen.h"

void UIHurryUp::OnPreShow() {
    constexpr float HeadHeight = 172;
    UIWindow::OnPreShow();
    const float boardTop = BoardGeometry::GetYPos({0, BoardGeometry::BlockYStart}) - BoardGeometry::BLOCKHEIGHTHALF;
    mUIObject.SetLocalPosition(
        {-engine::Screen::Width() / 2.0f, (engine::Screen::Height() - HeadHeight - boardTop) / 2});
}
