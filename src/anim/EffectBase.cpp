#include "anim/EffectBase.h"

#include "anim/EffectManager.h"
#include "core/GameAudio.h"
#include "core/GameObjectPool.h"
#include "core/Timer.h"
#include "engine/base/Errors.h"
#include "engine/base/Time.h"

using engine::Vector3;

void EffectBase::InitEffect(engine::Object obj) {
    if (!obj) return;
    effectObj = obj;
    obj.SetActive(false);
    InitData();
}

EffectBase& EffectBase::SetTarget(engine::Object newTarget, bool isChild) {
    asChild = isChild;
    target = newTarget;
    if (!effectObj || !target) return *this;
    effectObj.SetParent(asChild ? target : target.Parent());
    effectObj.SetLocalScale(1);
    effectObj.SetLocalPosition(asChild ? Vector3() : target.LocalPosition() + offset);
    return *this;
}

EffectBase& EffectBase::SetPosition(const Vector3& position) {
    if (effectObj) effectObj.SetPosition(position);
    return *this;
}
EffectBase& EffectBase::SetLocalPosition(const Vector3& position) {
    if (effectObj) effectObj.SetLocalPosition(position);
    return *this;
}
EffectBase& EffectBase::SetRotation(const Vector3& degrees) {
    if (effectObj) effectObj.SetLocalAngles(degrees);
    return *this;
}
EffectBase& EffectBase::SetScale(const Vector3& scale) {
    if (effectObj) effectObj.SetLocalScale(scale);
    return *this;
}
EffectBase& EffectBase::SetOffset(const Vector3& newOffset) {
    offset = newOffset;
    return *this;
}
EffectBase& EffectBase::SetAudio(std::string_view newAudio) {
    audio = newAudio;
    return *this;
}
EffectBase& EffectBase::SetDelay(float newDelay) {
    delay = newDelay;
    return *this;
}
EffectBase& EffectBase::OnStart(engine::Function<void()> action) {
    onStart = std::move(action);
    return *this;
}

EffectBase& EffectBase::SetCallBack(engine::Function<void()> callback, float execTime) {
    if (execTime < 0) throw engine::Error("execTime 不能小于0!");
    if (callback)
        EffectManager::Instance->callbacks.push_back(
            {engine::Time::SinceStart() + execTime + delay, std::move(callback)});
    return *this;
}

void EffectBase::Play() {
    if (!effectObj) return;
    EffectManager& manager = *EffectManager::Instance;
    if (delay != 0) {
        startTime = Timer::GetGameTimeSinceStartUp() + delay;
        manager.delayEffects.push_back(shared_from_this());
        return;
    }
    effectObj.SetActive(true);
    if (!std::exchange(isLive, true)) manager.currentEffects.push_back(shared_from_this());
    if (!audio.empty()) GameAudio::PlaySound(std::string(audio));
    if (onStart) onStart();
    PlayEffect();
}

void EffectBase::Stop() {
    if (effectObj) StopEffect();
}

void EffectBase::GiveBack() {
    GameObjectPool::Instance().FreeToPool(std::exchange(effectObj, {}), true);
}

void EffectBase::SyncPosition() const {
    if (target && effectObj) effectObj.SetLocalPosition(target.LocalPosition() + offset);
}
