#include "ui/ScrollingList.h"

#include "engine/scene/Layout.h"
#include "engine/scene/ScrollView.h"
#include "engine/scene/Widget.h"

void ScrollingList::Fit() {
    const engine::Ref<engine::Widget> board = Owner().Get<engine::Widget>();
    const engine::Ref<engine::Panel> view = Owner().GetBelow<engine::Panel>();
    const engine::Ref<engine::Grid> rows = Owner().GetBelow<engine::Grid>();
    view->ClipSize = {board->Width() - 2 * Margin, board->Height() - 2 * Margin};
    // The first row lies below the soft edge.
    rows->Owner().SetLocalY(view->ClipSize.y / 2 - view->ClipSoftness.y - rows->CellHeight / 2);
}

void ScrollingList::ResetPosition() {
    Owner().GetBelow<engine::ScrollView>()->ResetPosition();
}

void ScrollingList::Describe(engine::Fields& fields) {
    fields.Add("margin", &ScrollingList::Margin);
}
