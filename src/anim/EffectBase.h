// A pooled effect from the moment it is asked for until it has played. Set it up with the chained setters, then Play.
#pragma once

#include <memory>
#include <string>
#include <string_view>

#include "engine/base/Function.h"
#include "engine/base/Recycled.h"
#include "engine/scene/Object.h"

class EffectBase : public std::enable_shared_from_this<EffectBase> {
public:
    EffectBase() = default;
    EffectBase(const EffectBase&) = delete;
    // An effect that was never played gives its object back.
    virtual ~EffectBase() { GiveBack(); }

    // At the target, as its child or beside it; there it follows the target. SetOffset comes first.
    EffectBase& SetTarget(engine::Object target, bool asChild);
    EffectBase& SetPosition(const engine::Vector3& position);
    EffectBase& SetLocalPosition(const engine::Vector3& position);
    EffectBase& SetRotation(const engine::Vector3& degrees);  // local
    EffectBase& SetScale(const engine::Vector3& scale);       // local
    EffectBase& SetOffset(const engine::Vector3& offset);
    EffectBase& SetAudio(std::string_view audio);
    EffectBase& SetDelay(float delay);
    EffectBase& OnStart(engine::Function<void()> action);
    // Runs the action so many seconds after the delay that is set now, whether the effect plays or not.
    EffectBase& SetCallBack(engine::Function<void()> callback, float execTime);

    void Play();
    void Stop();

    // None without a template, and once it has played: then the object may belong to another effect.
    engine::Object EffectObj() const { return effectObj; }
    virtual float GetDuration() const = 0;  // in seconds; 0 without an object

protected:
    virtual void InitData() = 0;  // finds the parts that it drives
    virtual void PlayEffect() = 0;
    virtual void StopEffect() = 0;
    virtual bool CanRecovery() const = 0;  // the object may go back to the pool

    engine::Object effectObj;
    float delay = 0;

private:
    friend class EffectManager;
    void InitEffect(engine::Object obj);
    void SyncPosition() const;
    void GiveBack();

    engine::Object target;
    std::pmr::string audio{engine::RecycledMemory()};
    double startTime = 0;  // on the game clock
    bool asChild = false, isLive = false;
    engine::Vector3 offset;
    engine::Function<void()> onStart;
};
