/*
 * Blends the tint of a story's backgrounds and heads, and the alpha of two flash layers, towards
 * set targets. Play mostly stores a target and turns a switch on; Update then moves the values
 * each frame while that switch is on. The tint and the rear flash move by a speed from wherever
 * they are, while the front flash follows the part of the line's time that has passed. Bind must
 * come first, since the other methods use its sprites, and Reset gathers the backgrounds before a
 * story tints them.
 */
#include "tutorial/DialogColors.h"

#include "engine/base/Time.h"
#include "ui/UIWindowManager.h"

namespace {

float Towards(float from, float to, float part) {
    // The clamp keeps a long frame from overshooting: from 0.2 to 1, a part of 0.5 gives 0.6, and
    // a part of 3 gives exactly 1.
    return from + (to - from) * std::clamp(part, 0.0f, 1.0f);
}

void Show(const engine::Ref<engine::Sprite>& layer, const engine::Color& color, float alpha) {
    layer->SetColor(color.WithAlpha(alpha));
    layer->Owner().SetActive(true);
}

}  // namespace

void DialogColors::Bind(engine::Object window, Sprites heads) {
    m_heads = std::move(heads);
    m_ownBackground = window.Get<engine::Sprite>("GameBackground");
    m_picture = window.Get<engine::Sprite>("Background");
    m_flash = window.Get<engine::Sprite>("FlashSprite");
    m_flashFront = window.Get<engine::Sprite>("FlashFrontSprite");
}

void DialogColors::Reset(bool isLevelOver) {
    m_backgroundSprites = {m_ownBackground, m_picture};
    if (const UIWindow* background = UIWindowManager::Singleton->GetUIWindow("UIGameBackground"))
        background->mUIObject.GetAll(m_backgroundSprites);
    // After a level, its last light fades first.
    if (!isLevelOver) ChangeSpritesColor(engine::Color::White());
    m_spriteColor = engine::Color::White();
    // A switch left on would let the next Update pull the new story towards the old target.
    m_bChangeColor = false;
    EndFlashes();
}

void DialogColors::EndFlashes() {
    m_bChangeFlash = m_bChangeFlashFront = false;
    m_flashFrontFromAlpha = m_flashFrontTargetAlpha = 0;
    for (const auto& layer : {m_flash, m_flashFront}) {
        // The alpha must go to 0 as well, because the next FlashColorIn starts from the layer's
        // own alpha.
        layer->SetAlpha(0);
        layer->Owner().SetActive(false);
    }
}

void DialogColors::Play(const EffectData& effect, float waitTime) {
    switch (effect.m_effectCase) {
        case DialogEffectCase::FlashFrontColorIn:
            m_flashFrontFromAlpha = 0;
            m_flashFrontTargetAlpha = 1;
            m_bChangeFlashFront = waitTime > 0;
            // A line without a time gives no span to fade over, so the layer gets its full colour
            // here and Update leaves it alone.
            return Show(m_flashFront, effect.ColorParam(), waitTime > 0 ? 0.0f : 1.0f);
        case DialogEffectCase::FlashFrontColorOut:
            // The fade starts from what is seen, so a flash that has only reached 0.5 is at 0.25
            // halfway through the line.
            m_flashFrontFromAlpha = m_flashFront->Alpha();
            m_flashFrontTargetAlpha = 0;
            m_bChangeFlashFront = waitTime > 0;
            if (waitTime == 0) m_flashFront->SetAlpha(0);
            return;
        case DialogEffectCase::ChangeColorTo:
            m_targetColor = effect.ColorParam();
            m_curChangeColorLerpSpeed = effect.SpeedParam();
            m_bChangeColor = true;
            return;
        case DialogEffectCase::FlashColorIn:
            m_curFlashLerpSpeed = effect.SpeedParam();
            m_flashTargetAlpha = 1;
            m_bChangeFlash = true;
            // ColorParam has alpha 1, so the present alpha is passed along; otherwise the layer
            // would jump to full instead of fading in.
            return Show(m_flash, effect.ColorParam(), m_flash->Alpha());
        case DialogEffectCase::FlashColorOut:
            m_flashTargetAlpha = 0;
            m_bChangeFlash = true;
            return;
        default:
            return;  // sounds, which the dialog plays, and the shake, which shows nothing
    }
}

void DialogColors::Update(float linePart) {
    const float seconds = engine::Time::FrameTime();
    if (m_bChangeColor) {
        // Each frame covers a part of what is left, so the change slows down: at speed 2 and
        // frames of 0.1 seconds, a channel going from 1 to 0 passes 0.8 and then 0.64.
        const float part = seconds * m_curChangeColorLerpSpeed;
        ChangeSpritesColor({Towards(m_spriteColor.r, m_targetColor.r, part),
                            Towards(m_spriteColor.g, m_targetColor.g, part),
                            Towards(m_spriteColor.b, m_targetColor.b, part), 1});
    }
    // The start stays fixed during a line, so this fade is even. After BeginLine start and target
    // are equal, and the alpha holds whatever linePart is.
    if (m_bChangeFlashFront) m_flashFront->SetAlpha(Towards(m_flashFrontFromAlpha, m_flashFrontTargetAlpha, linePart));
    if (m_bChangeFlash) m_flash->SetAlpha(Towards(m_flash->Alpha(), m_flashTargetAlpha, seconds * m_curFlashLerpSpeed));
}

void DialogColors::ChangeSpritesColor(const engine::Color& color) {
    // Kept as the point from which the next blend starts.
    m_spriteColor = color;
    for (const Sprites* sprites : {&m_heads, &m_backgroundSprites})
        for (const engine::Ref<engine::Sprite>& sprite : *sprites)
            if (sprite) sprite->Tint = color;
}

void DialogColors::SkipTo(const DialogTables::Lines& lines) {
    // Without this, the next Update would move the tint on towards the interrupted target.
    m_bChangeColor = false;
    // Searched from the end, because a later line's light replaces an earlier one's. Without any
    // ChangeColorTo the present tint stays.
    for (auto line = lines.rbegin(); line != lines.rend(); ++line)
        for (const EffectData& effect : line->effects)
            if (effect.m_effectCase == DialogEffectCase::ChangeColorTo) return ChangeSpritesColor(effect.ColorParam());
}
