/*
 * Shows the five levels of the player's present page, with those that are done and a hat on the
 * one that comes next.
 */
#include "events/UIHalloweenProgress.h"

#include "core/Timer.h"
#include "engine/scene/Label.h"
#include "engine/scene/Sprite.h"
#include "engine/scene/Tween.h"
#include "events/FestivalManager.h"

void UIHalloweenProgress::OnShow() {
    constexpr int Count = 5;
    UIWindow::OnShow();
    const int finished = FestivalManager::Instance->halloweenActivity->FinishedStageId();
    // With 4 finished levels the row shows 1 to 5, with 5 it shows 6 to 10. Once 10 are finished
    // no icon is next, and no hat appears.
    const int first = finished < Count ? 0 : Count;
    for (int i = 0; i < Count; ++i) {
        const engine::Object icon = mUIObject.Find("LevelIcon" + std::to_string(i + 1));
        const bool isDone = first + i < finished, isNext = first + i == finished;
        icon.Get<engine::Label>("Label")->SetText(first + i + 1);
        // The last icon keeps its own picture, done or not.
        icon.Get<engine::Sprite>()->SetSprite(i == Count - 1 ? "process_button_3"
                                              : isDone       ? "process_button_1"
                                                             : "process_button_2");
        icon.Find("Hat").SetActive(isNext);
        if (isNext) PlayHatEffect(icon.Find("Hat"));
    }
}

// The hat drops onto the level that comes next.
void UIHalloweenProgress::PlayHatEffect(engine::Object hat) {
    constexpr double Pause = 0.5;
    // Shrunk to nothing, so that the hat isn't seen until its tweens start after the pause.
    hat.SetLocalScale({0, 0, 1});
    Timer::AddDelayFunc(Pause, Tied([hat] {
                            hat.Get<engine::TweenScale>()->Restart();
                            hat.Get<engine::TweenPosition>()->Restart();
                        }));
}
