// How parts of the heads-up display come and go.
#pragma once

#include "engine/scene/Tween.h"

namespace HudTween {

inline void Start(engine::Tween& tween) {
    tween.Ease = engine::Curve::OutBack();
    tween.Restart();
}

// What leaves is quick from the first frame, since a window comes up in its place. What is still on its way in turns
// back on its own curve.
inline void Return(engine::Tween& tween) {
    if (tween.Factor() >= 1) tween.Ease = engine::Curve::EaseIn();
    tween.PlayReverse();
}

// From its beginning, together with the object's scale where that moves too. A missing one does nothing.
inline void Show(const engine::Ref<engine::TweenPosition>& tween) {
    if (!tween) return;
    tween->Owner().SetActive(true);
    tween->ClearFinished();
    Start(*tween);
    if (const auto scale = tween->Owner().Get<engine::TweenScale>()) Start(*scale);
}

// From where it stands; its object is switched off at the end.
inline void Hide(const engine::Ref<engine::TweenPosition>& tween) {
    if (!tween) return;
    tween->SetFinished([object = tween->Owner()] { object.SetActive(false); });
    Return(*tween);
    if (const auto scale = tween->Owner().Get<engine::TweenScale>()) Return(*scale);
}

// Seconds from its start to its end.
inline double LengthOf(const engine::Ref<engine::TweenPosition>& tween) {
    return tween->Delay + tween->Duration;
}

}  // namespace HudTween
