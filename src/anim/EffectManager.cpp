#include "anim/EffectManager.h"

#include <algorithm>

#include "core/GameObjectPool.h"
#include "core/Timer.h"
#include "engine/base/Errors.h"
#include "engine/base/Log.h"
#include "engine/base/Time.h"

EffectManager::EffectManager() {
    if (Instance != nullptr) throw engine::Error("重复的单例!");
    Instance = this;
}

engine::Object EffectManager::TakeObject(const std::string& name) {
    if (name.empty()) engine::Log::Error("Particle name is empty");
    const engine::Object object =
        GameObjectPool::Instance().InstantiateResource("Effects/" + name, GameObjectPool::CacheLevel::NoRelease);
    if (!object) engine::Log::Error("Can Instantiate Particle:" + name);
    // It is hidden until its delay is over.
    GameObjectPool::Instance().KeepHidden(object);
    return object;
}

void EffectManager::Update() {
    const double now = engine::Time::SinceStart();
    StartDelayed();
    for (const auto& effect : currentEffects)
        if (!effect->asChild) effect->SyncPosition();
    RunCallbacks(now);
    RecycleEffects(now);
}

// What a start or a callback adds comes behind, and waits for the next step.
void EffectManager::StartDelayed() {
    for (size_t i = delayEffects.size(); i-- > 0;) {
        const std::shared_ptr<EffectBase> effect = delayEffects[i];
        if (Timer::GetGameTimeSinceStartUp() <= effect->startTime) continue;
        delayEffects.erase(delayEffects.begin() + static_cast<std::ptrdiff_t>(i));
        effect->delay = 0;
        engine::Guard("effect", [&] { effect->Play(); });
    }
}

void EffectManager::RunCallbacks(double now) {
    for (size_t i = callbacks.size(); i-- > 0;) {
        if (now < callbacks[i].execTime) continue;
        const std::function<void()> callback = std::move(callbacks[i].callback);
        callbacks.erase(callbacks.begin() + static_cast<std::ptrdiff_t>(i));
        engine::Guard("callback of an effect", callback);
    }
}

void EffectManager::RecycleEffects(double now) {
    constexpr double Interval = 0.2;
    if (now - m_lastUpdateTime <= Interval || currentEffects.empty()) return;
    m_lastUpdateTime = now;
    std::erase_if(currentEffects, [](const std::shared_ptr<EffectBase>& effect) {
        if (!effect->CanRecovery()) return false;
        effect->GiveBack();
        return true;
    });
}
