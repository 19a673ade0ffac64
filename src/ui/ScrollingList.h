// The inside of a list that scrolls, fitted to the board around it: see assets/windows/Parts/List.xml. A window fills
// it with ListRows.
#pragma once

#include "engine/scene/Component.h"
#include "engine/scene/ScrollView.h"

class ScrollingList : public engine::Component {
public:
    float Margin = 10;  // between the board's edge and the rows

    // To the first row; for a list that was filled anew.
    void ResetPosition();
    // To this row, counted from 0, or as far as the list goes.
    void ScrollTo(int row);

    static void Describe(engine::Fields& fields);
    void OnEnable() override { Fit(); }
    // A finger between two rows drags them as one on a row does.
    void OnPress(bool down) override;
    void OnDrag(engine::Vector2 worldDelta) override;
    void OnScroll(float steps) override;

private:
    void Fit();
    engine::Ref<engine::ScrollView> Rows() const;
};
