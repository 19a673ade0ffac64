// The two effects of a colour bomb: the ball itself, and what happens to every piece that it takes.
#pragma once

#include "anim/EffectBase.h"
#include "anim/EffectParts.h"
#include "engine/scene/Sprite.h"

// An effect that lasts as long as its clip. It may play faster than it was made.
class ClipEffect : public EffectBase {
public:
    float GetDuration() const override;

protected:
    void InitData() override;
    void PlayEffect() override;
    void StopEffect() override;
    bool CanRecovery() const override;
    void ChangeSpeed(float speed);

private:
    engine::Ref<engine::ClipPlayer> animation;
    float speed = 1;
};

class RainbowEffect : public ClipEffect {
public:
    RainbowEffect& SetSpeed(float speed);

protected:
    void InitData() override;
};

class RainbowTargetEffect : public ClipEffect {
public:
    RainbowTargetEffect& SetSpeed(float speed);
    // The piece's picture, and the colour of its light.
    RainbowTargetEffect& SetData(std::string_view icon, const engine::Color& color);
    // The piece goes its own way again; the light plays on.
    void HideBlock() const;

protected:
    void InitData() override;

private:
    engine::Ref<engine::Sprite> beam, shockWave, light, glow, block;
    engine::Ref<engine::ParticleSystem> particle;
};
