/*
 * Fits a scrolling view into its board when enabled, and passes touches on the board to the scroll
 * view below it.
 */
#include "ui/ScrollingList.h"

#include <algorithm>

#include "engine/scene/Layout.h"
#include "engine/scene/Widget.h"

void ScrollingList::Fit() {
    const engine::Ref<engine::Widget> board = Owner().Get<engine::Widget>();
    const engine::Ref<engine::Panel> view = Owner().GetBelow<engine::Panel>();
    const engine::Ref<engine::Grid> rows = Owner().GetBelow<engine::Grid>();
    // The margin is taken off on both sides: a board of 400 by 620 with a margin of 10 leaves 380
    // by 600. With a softness of 10 and rows 100 high, the first row's centre then lies at 300 -
    // 10 - 50 = 240.
    view->ClipSize = {board->Width() - 2 * Margin, board->Height() - 2 * Margin};
    // The first row lies below the soft edge.
    rows->Owner().SetLocalY(view->ClipSize.y / 2 - view->ClipSoftness.y - rows->CellHeight / 2);
}

engine::Ref<engine::ScrollView> ScrollingList::Rows() const {
    return Owner().GetBelow<engine::ScrollView>();
}

void ScrollingList::OnPress(bool down) {
    down ? Rows()->TouchDown() : Rows()->TouchUp();
}
void ScrollingList::OnDrag(engine::Vector2 worldDelta) {
    Rows()->TouchMove(worldDelta);
}
void ScrollingList::OnScroll(float steps) {
    Rows()->Wheel(steps);
}

void ScrollingList::ResetPosition() {
    Rows()->ResetPosition();
}

void ScrollingList::ScrollTo(int row) {
    const engine::Ref<engine::ScrollView> scroll = Rows();
    // Ends a movement that is still under way before the new place is set.
    scroll->Stop();
    scroll->MoveTo({0, static_cast<float>(row) * Owner().GetBelow<engine::Grid>()->CellHeight});
}

void ScrollingList::Describe(engine::Fields& fields) {
    fields.Add("margin", &ScrollingList::Margin);
}
