#include "ui/LoadingAnim.h"

#include "core/Timer.h"
#include "engine/base/Random.h"
#include "engine/scene/Label.h"
#include "engine/scene/Localization.h"
#include "engine/scene/Tween.h"

void LoadingAnim::Play(float delay) {
    m_startTime = Timer::GetSysTimeSinceStartUp();
    StartDelay = delay;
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
    m_lastLoadingAnimPlayTime = Timer::GetSysTimeSinceStartUp();
}

void LoadingAnim::OnStart() {
    m_startTime = Timer::GetSysTimeSinceStartUp();
}

void LoadingAnim::OnUpdate() {
    const double now = Timer::GetSysTimeSinceStartUp();
    if (now < m_startTime + StartDelay) return;
    if (m_lastLoadingAnimPlayTime == 0 || now > m_lastLoadingAnimPlayTime + AnimInterval) PlayLoading();
}

void LoadingAnim::Describe(engine::Fields& fields) {
    fields.Add("AnimInterval", &LoadingAnim::AnimInterval).Add("StartDelay", &LoadingAnim::StartDelay);
}

std::string LoadingTips::Random(int count) {
    return engine::Localization::Get("TipsTxt") +
           engine::Localization::Get("LoadingTip" + std::to_string(engine::Random::Range(1, count + 1)));
}

void LoadingTips::OnStart() {
    const engine::Ref<engine::Label> label = Owner().Get<engine::Label>();
    if (label) label->SetText(Random(Count));
}
