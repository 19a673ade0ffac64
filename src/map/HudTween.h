// How parts of the heads-up display come and go.
#pragma once

#include "engine/scene/Tween.h"

namespace HudTween {

// From its beginning. A missing one does nothing.
inline void Show(const engine::Ref<engine::TweenPosition>& tween) {
    if (!tween) return;
    tween->Owner().SetActive(true);
    tween->ClearFinished();
    tween->Restart();
}

// From where it stands; its object is switched off at the end.
inline void Hide(const engine::Ref<engine::TweenPosition>& tween) {
    if (!tween) return;
    tween->SetFinished([object = tween->Owner()] { object.SetActive(false); });
    tween->PlayReverse();
}

// Seconds from its start to its end.
inline double LengthOf(const engine::Ref<engine::TweenPosition>& tween) {
    return tween->Delay + tween->Duration;
}

}  // namespace HudTween
