#include "anim/EffectManager.h"

#include "anim/EffectParts.h"
#include "core/GameObjectPool.h"
#include "core/Timer.h"
#include "engine/base/Errors.h"
#include "engine/base/Log.h"
#include "engine/base/Time.h"
#include "engine/scene/Sprite.h"
#include "engine/scene/Templates.h"

namespace {

// Of "EatEffect-3"; 0 without one.
int ColorOf(std::string_view name) {
    const size_t size = name.size();
    const bool hasColor = size > 2 && name[size - 2] == '-' && name[size - 1] >= '1' && name[size - 1] <= '9';
    return hasColor ? name[size - 1] - '0' : 0;
}

// The pool then knows a template of that path, which no file has.
void MakeColored(const std::string& path, int color) {
    const engine::Object original = engine::Templates::Get(path.substr(0, path.size() - 2));
    if (!original) return;
    const engine::Object colored = original.CloneInPlace();
    colored.SetName(path);
    const auto recolored = [color](const std::string& name) {
        return name.ends_with('1') ? name.substr(0, name.size() - 1) + std::to_string(color) : name;
    };
    const engine::Color drawn = EffectManager::LightOf(1), wanted = EffectManager::LightOf(color);
    for (const auto& sprite : colored.GetAll<engine::Sprite>()) {
        sprite->SetSprite(recolored(sprite->SpriteName()));
        if (sprite->GetColor().WithAlpha(1) == drawn) sprite->SetColor(wanted.WithAlpha(sprite->Alpha()));
    }
    for (const auto& system : colored.GetAll<engine::ParticleSystem>()) {
        system->SpriteName = recolored(system->SpriteName);
        if (system->StartColor == drawn) system->StartColor = wanted;
    }
    GameObjectPool::Instance().FreeResource(path);
    GameObjectPool::Instance().PreLoadResource(colored, 0, GameObjectPool::CacheLevel::NoRelease);
}

}  // namespace

engine::Color EffectManager::LightOf(int color) {
    using engine::Color;
    static constexpr Color Lights[] = {Color::White(),
                                       Color::FromBytes(0xb8, 0x4d, 0xff),
                                       Color::FromBytes(0x6f, 0xe0, 0x3a),
                                       Color::FromBytes(0x3d, 0x9b, 0xff),
                                       Color::FromBytes(0xff, 0xc3, 0x28),
                                       Color::FromBytes(0xff, 0x4a, 0x3d),
                                       Color::FromBytes(0x5f, 0xe0, 0xf0)};
    return Lights[color >= 1 && color <= 6 ? color : 0];
}

EffectManager::EffectManager() {
    if (Instance != nullptr) throw engine::Error("重复的单例!");
    Instance = this;
    constexpr size_t Room = 256;
    currentEffects.reserve(Room);
    delayEffects.reserve(Room);
    callbacks.reserve(Room);
}

const std::string& EffectManager::PathOf(std::string_view name) {
    const auto known = m_paths.find(name);
    if (known != m_paths.end()) return known->second;
    const std::string path = "Effects/" + std::string(name);
    const int color = ColorOf(name);
    if (color != 0 && !engine::Templates::Exists(path)) MakeColored(path, color);
    return m_paths[std::string(name)] = path;
}

void EffectManager::Preload(std::string_view name, int copies) {
    std::vector<engine::Object> taken;
    for (int i = 0; i < copies; ++i)
        if (const engine::Object object = TakeObject(name)) {
            EffectParts::Of(object).Warm();
            taken.push_back(object);
        }
    for (const engine::Object& object : taken) GameObjectPool::Instance().FreeToPool(object);
}

engine::Object EffectManager::TakeObject(std::string_view name) {
    if (name.empty()) engine::Log::Error("Particle name is empty");
    // The effect is hidden until its delay is over.
    const engine::Object object =
        GameObjectPool::Instance().InstantiateResource(PathOf(name), GameObjectPool::CacheLevel::NoRelease);
    if (!object) engine::Log::Error("Can Instantiate Particle:" + std::string(name));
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
        const engine::Function<void()> callback = std::move(callbacks[i].callback);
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
