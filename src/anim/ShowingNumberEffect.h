// A number that rises from a place and fades.
#pragma once

#include "core/PuzzleEnums.h"
#include "engine/scene/Label.h"
#include "engine/scene/Tween.h"

struct ShowingNumberEffect {
    engine::Ref<engine::Label> label;
    engine::Ref<engine::TweenAlpha> tweenAlpha;
    engine::Ref<engine::TweenPosition> tweenPos;
    engine::Ref<engine::TweenScale> tweenScale;
    engine::Object trans;
    int64_t startTime = 0;  // on the game clock, in milliseconds

    // Takes a copy of a label that has these tweens.
    void Init(engine::Object numInstance);
    // Shows a number in the colour of a piece; y counts down from the top.
    void SetNumber(int num, float x, float y, TBlockColor color);
    void SetFontSize(float size) const { label->SetFontSize(size); }
    bool IsEnd() const;
    void SetFree() const;
};
