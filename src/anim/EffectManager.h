// Plays pooled effects: copies of the templates in "Effects/", which go back to the pool when they have played.
//
//     EffectManager::Instance->GetEffect<ParticleEffect>("Glow")->SetTarget(icon, false).SetAudio("Stone").Play();
//
// "EatEffect-3" is made from EatEffect: pictures that belong to colour 1 there (Crumb1) take colour 3, and so does
// light that is tinted like LightOf(1). A cascade starts hundreds of effects, so once their copies are made, playing
// takes nothing from the heap.
#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "anim/EffectBase.h"
#include "engine/base/Recycled.h"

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
    std::shared_ptr<Effect> GetEffect(std::string_view name) {
        const auto effect = engine::MakeRecycled<Effect>();
        effect->InitEffect(TakeObject(name));
        return effect;
    }
    // What shines in the colour of a piece, 1 to 6; white for every other number.
    static engine::Color LightOf(int color);

    // Has so many copies ready.
    void Preload(std::string_view name, int copies);

    // Once a frame, after the application step.
    void Update();

private:
    friend class EffectBase;
    struct EffectCallback {
        double execTime;
        engine::Function<void()> callback;
    };
    struct TextHash {
        using is_transparent = void;
        size_t operator()(std::string_view text) const { return std::hash<std::string_view>()(text); }
    };

    engine::Object TakeObject(std::string_view name);
    const std::string& PathOf(std::string_view name);
    void StartDelayed();
    void RunCallbacks(double now);
    void RecycleEffects(double now);

    std::vector<std::shared_ptr<EffectBase>> currentEffects, delayEffects;
    std::vector<EffectCallback> callbacks;
    double m_lastUpdateTime = 0;
    std::unordered_map<std::string, std::string, TextHash, std::equal_to<>> m_paths;  // of templates, by effect
};
