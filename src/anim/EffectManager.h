// Plays pooled effects: copies of the templates in "Effects/", which go back to the pool when they have played.
//
//     EffectManager::Instance->GetEffect<ParticleEffect>("Glow")->SetTarget(icon, false).SetAudio("Stone").Play();
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "anim/EffectBase.h"

class EffectManager {
public:
    static inline EffectManager* Instance = nullptr;

    // There is one; a second one throws.
    EffectManager();
    ~EffectManager() { Instance = nullptr; }
    EffectManager(const EffectManager&) = delete;

    // Never null. Where there is no such template, which is logged, the effect shows nothing and its callbacks still
    // run.
    template <typename Effect>
    std::shared_ptr<Effect> GetEffect(const std::string& name) {
        const auto effect = std::make_shared<Effect>();
        effect->InitEffect(TakeObject(name));
        return effect;
    }

    // Once a frame, after the application step.
    void Update();

private:
    friend class EffectBase;
    struct EffectCallback {
        double execTime;
        std::function<void()> callback;
    };

    static engine::Object TakeObject(const std::string& name);
    void StartDelayed();
    void RunCallbacks(double now);
    void RecycleEffects(double now);

    std::vector<std::shared_ptr<EffectBase>> currentEffects, delayEffects;
    std::vector<EffectCallback> callbacks;
    double m_lastUpdateTime = 0;
};
