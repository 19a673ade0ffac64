/*
 * Restarts the tweens of an object's children whenever a countdown of frame time runs out, and
 * puts a random tip on a label.
 */
#include "ui/LoadingAnim.h"

#include "engine/base/Random.h"
#include "engine/base/Time.h"
#include "engine/scene/Label.h"
#include "engine/scene/Localization.h"
#include "engine/scene/Tween.h"

void LoadingAnim::Play(float delay) {
    // StartDelay is set as well, because OnStart takes the wait from it and would otherwise undo a
    // call made earlier.
    m_toWait = StartDelay = delay;
    for (const engine::Object child : Owner().Children()) {
        const engine::Ref<engine::Tween> tween = child.Get<engine::Tween>();
        if (!tween) continue;
        tween->Stop();
        tween->ResetToBeginning();
    }
}

void LoadingAnim::PlayLoading() {
    for (const engine::Object child : Owner().Children())
        if (const engine::Ref<engine::Tween> tween = child.Get<engine::Tween>()) tween->Restart();
    // The wait is set anew and not added to, so a long frame causes one restart and no series of
    // them.
    m_toWait = AnimInterval;
}

void LoadingAnim::OnStart() {
    m_toWait = StartDelay;
}

// By the frames, since it also plays while the game's clocks stand still.
void LoadingAnim::OnUpdate() {
    m_toWait -= engine::Time::FrameTime();
    if (m_toWait <= 0) PlayLoading();
}

void LoadingAnim::Describe(engine::Fields& fields) {
    fields.Add("AnimInterval", &LoadingAnim::AnimInterval).Add("StartDelay", &LoadingAnim::StartDelay);
}

std::string LoadingTips::Random(int count) {
    // The keys are numbered from 1: a 3 gives the text of "TipsTxt" followed by that of
    // "LoadingTip3".
    return engine::Localization::Get("TipsTxt") +
           engine::Localization::Get("LoadingTip" + std::to_string(engine::Random::Range(1, count + 1)));
}

void LoadingTips::OnStart() {
    const engine::Ref<engine::Label> label = Owner().Get<engine::Label>();
    if (label) label->SetText(Random(Count));
}
