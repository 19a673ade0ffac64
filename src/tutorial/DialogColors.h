// The colours that a story lays over the game: a light that falls on background and heads, and two layers that flash,
// one behind the heads and one before everything.
#pragma once

#include <vector>

#include "engine/scene/Sprite.h"
#include "tutorial/DialogData.h"

class DialogColors {
public:
    using Sprites = std::vector<engine::Ref<engine::Sprite>>;

    void Bind(engine::Object window, Sprites heads);
    // For a new story; the level's background may have been made since the last one.
    void Reset(bool isLevelOver);

    void Play(const EffectData& effect, float waitTime);
    // A line begins: what flashes in front goes on from where it is.
    void BeginLine() { m_flashFrontFromAlpha = m_flashFrontTargetAlpha; }
    // Once a frame. `linePart` is how much of the line's time has passed, from 0 to 1.
    void Update(float linePart);

    // At once.
    void ChangeSpritesColor(const engine::Color& color);
    void EndFlashes();
    // The light in which the story would have ended.
    void SkipTo(const DialogTables::Lines& lines);

private:
    Sprites m_heads, m_backgroundSprites;
    engine::Ref<engine::Sprite> m_ownBackground, m_picture, m_flash, m_flashFront;

    engine::Color m_spriteColor, m_targetColor;
    bool m_bChangeColor = false;
    float m_curChangeColorLerpSpeed = 1;

    float m_flashTargetAlpha = 0, m_curFlashLerpSpeed = 1;
    bool m_bChangeFlash = false;
    float m_flashFrontFromAlpha = 0, m_flashFrontTargetAlpha = 0;
    bool m_bChangeFlashFront = false;
};
