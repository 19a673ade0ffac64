// The inside of a list that scrolls, fitted to the board around it: see assets/windows/Parts/List.xml. A window fills
// it with ListRows.
#pragma once

#include "engine/scene/Component.h"

class ScrollingList : public engine::Component {
public:
    float Margin = 10;  // between the board's edge and the rows

    // To the first row; for a list that was filled anew.
    void ResetPosition();
    // To this row, counted from 0, or as far as the list goes.
    void ScrollTo(int row);

    static void Describe(engine::Fields& fields);
    void OnEnable() override { Fit(); }

private:
    void Fit();
};
