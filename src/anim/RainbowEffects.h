// The two effects of a colour bomb: the ball itself, and what happens to every piece that it takes.
#pragma once

#include "anim/EffectBase.h"
#include "engine/scene/Clip.h"
#include "engine/scene/ParticleSystem.h"
#include "engine/scene/Sprite.h"

// An effect that is one clip. It may play faster than it was made.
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
    RainbowTargetEffect& SetData(const std::string& icon, const engine::Color& color);

protected:
    void InitData() override;

private:
    engine::Ref<engine::Sprite> shockWave, light, glow, block;
    engine::Ref<engine::ParticleSystem> particle;
};
