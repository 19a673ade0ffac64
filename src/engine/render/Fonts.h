// The game's typefaces: one for all languages that it has letters for, and others for the rest. Letters are drawn once
// for each size and outline, at the screen's own pixels, and kept on texture pages.
#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <vector>

#include "engine/render/Texture.h"

namespace engine::Fonts {

// Chinese, Japanese and Korean share characters that each writes in its own way: "ja", "ko", "zh-Hans" or "zh-Hant".
void SetLanguage(const std::string& code);

// Whether there is a picture of it. Texts are shown without the others.
bool Has(char32_t character);
// Whether it stands above or below the letter before it, or shows nothing itself.
bool IsMark(char32_t character);

struct ShapedGlyph {
    int face;
    uint32_t glyph;
    float advance, x, y;  // in parts of the letter size
    int character;        // index of the first character it stands for
};
// Letters in their final forms, in reading order; appended to `glyphs`.
void Shape(const std::u32string& text, int first, int count, std::vector<ShapedGlyph>& glyphs);

struct GlyphPicture {
    bool isDrawn = false;           // else it is on its way, see DrawAhead
    const Texture* page = nullptr;  // null for a glyph that shows nothing, such as a space
    int left = 0, top = 0;          // from the pen on the base line to the picture's top left, in pixels, y up
    int width = 0, height = 0;
    float u0 = 0, v0 = 0, u1 = 0, v1 = 0;
};
// Size and outline in pixels. `fraction` (0 to 1) is how far the pen stands into its pixel.
const GlyphPicture& Picture(int face, uint32_t glyph, float size, float outline, float fraction);

// Runs what lays out texts that will be seen soon. Letters that were never drawn are left out of them, and another
// thread draws these. Answers whether there were none.
bool DrawAhead(const std::function<void()>& layOut);

// The part of a pixel that pens are rounded to at this size.
float PenStep(float size);

// Changes when pictures that were handed out before no longer hold.
int Version();
// Makes room when the pages are full; between two frames.
void Trim();

}  // namespace engine::Fonts
