/*
 * Plays effects whose end depends on one clip, the one on the effect's own object. ClipEffect
 * starts all parts of the object, but stops, times and speeds up only that clip. The two derived
 * effects let it set up first, then look up their sprites by name. Sprites and clips may be
 * missing, so each is tested before use.
 */
#include "anim/RainbowEffects.h"

void ClipEffect::InitData() {
    animation = effectObj.Get<engine::ClipPlayer>();
    // A copy from the pool may still have the speed of its last use.
    ChangeSpeed(1);
}

void ClipEffect::PlayEffect() {
    EffectParts::Of(effectObj).Play();
}

void ClipEffect::StopEffect() {
    if (animation) animation->Stop();
    // Hides the tweens and particles too, which stopping the clip doesn't reach, and makes
    // CanRecovery true.
    effectObj.SetActive(false);
}

bool ClipEffect::CanRecovery() const {
    // An object that was switched off is done, even if its delay still runs.
    if (!effectObj || !effectObj.IsActiveInHierarchy()) return true;
    return delay <= 0 && !(animation && animation->IsPlaying());
}

float ClipEffect::GetDuration() const {
    // A clip of 3 seconds at speed 1.5 lasts 2.
    return effectObj && animation ? animation->Length() / speed : 0;
}

void ClipEffect::ChangeSpeed(float newSpeed) {
    if (!effectObj) return;
    speed = newSpeed;
    if (animation) animation->SetSpeed(speed);
}

RainbowEffect& RainbowEffect::SetSpeed(float speed) {
    ChangeSpeed(speed);
    return *this;
}

void RainbowEffect::InitData() {
    ClipEffect::InitData();
    if (const auto rainbow = effectObj.Get<engine::Sprite>("Rainbow")) rainbow->SetSprite("Rainbow");
}

RainbowTargetEffect& RainbowTargetEffect::SetSpeed(float speed) {
    ChangeSpeed(speed);
    return *this;
}

void RainbowTargetEffect::InitData() {
    ClipEffect::InitData();
    beam = effectObj.Get<engine::Sprite>("Beam");
    shockWave = effectObj.Get<engine::Sprite>("T-BlockShockWave");
    light = effectObj.Get<engine::Sprite>("T-BlockLight");
    glow = effectObj.Get<engine::Sprite>("T-BlockGlow");
    block = effectObj.Get<engine::Sprite>("T-Block");
    particle = effectObj.Get<engine::ParticleSystem>("T-Block_Particle");
}

RainbowTargetEffect& RainbowTargetEffect::SetData(std::string_view icon, const engine::Color& color) {
    for (const auto& sprite : {beam, shockWave, light, glow})
        if (sprite) sprite->SetColor(color);
    if (block) {
        block->SetSprite(icon);
        // HideBlock may have switched it off when this copy was last used.
        block->Owner().SetActive(true);
    }
    if (particle) particle->StartColor = color;
    return *this;
}

void RainbowTargetEffect::HideBlock() const {
    // A copy that has played may belong to another effect.
    if (effectObj && block) block->Owner().SetActive(false);
}
