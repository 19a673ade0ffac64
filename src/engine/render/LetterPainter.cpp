/*
 * Turns glyphs of the font files into pictures of grey coverage with FreeType. A painter opens the
 * library, a stroker and the typefaces once; Draw then scales a glyph, widens its outline with the
 * stroker, renders it and copies the result into a buffer of its own. A typeface that can't be
 * opened stays null: Has then answers no and Draw gives an empty drawing.
 */
#include "engine/render/LetterPainter.h"

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_GLYPH_H
#include FT_STROKER_H
#include <algorithm>
#include <cmath>
#include <string>

#include "engine/base/Errors.h"
#include "engine/base/Log.h"

namespace engine {

struct LetterPainter::Library {
    FT_Library library = nullptr;
    FT_Stroker stroker = nullptr;
    FT_Face faces[std::size(Typefaces)] = {};

    // Faces and stroker belong to the library, so it goes last.
    ~Library() {
        for (const FT_Face face : faces)
            if (face != nullptr) FT_Done_Face(face);
        FT_Stroker_Done(stroker);
        FT_Done_FreeType(library);
    }
};

LetterPainter::LetterPainter(int hanIndex) : m_library(std::make_unique<Library>()) {
    if (FT_Init_FreeType(&m_library->library) != 0 || FT_Stroker_New(m_library->library, &m_library->stroker) != 0)
        throw Error("no font library");
    for (int i = 0; i < int(std::size(Typefaces)); ++i)
        if (FT_New_Face(m_library->library, Typefaces[i].file, i == HanFace ? hanIndex : Typefaces[i].index,
                        &m_library->faces[i]) != 0)
            Log::ErrorOnce(std::string("no typeface ") + Typefaces[i].file);
}

LetterPainter::~LetterPainter() = default;

bool LetterPainter::Has(int face, char32_t character) const {
    const FT_Face letters = m_library->faces[face];
    return letters != nullptr && FT_Get_Char_Index(letters, character) != 0;
}

// Sets the size of the shared face and the radius of the shared stroker, so one painter must not
// draw on two threads at once.
LetterPainter::Drawing LetterPainter::Draw(const Letter& letter) const {
    constexpr unsigned LargestSide = 1000;
    Drawing drawing;
    const FT_Face face = m_library->faces[letter.face];
    const float size = letter.size * Typefaces[letter.face].scale;
    FT_Glyph glyph = nullptr;
    if (face == nullptr || FT_Set_Char_Size(face, 0, std::lround(size * 64), 72, 72) != 0 ||
        FT_Load_Glyph(face, letter.glyph, FT_LOAD_NO_HINTING | FT_LOAD_NO_BITMAP) != 0 ||
        FT_Get_Glyph(face->glyph, &glyph) != 0)
        return drawing;
    // FreeType counts in 1/64 pixel. The first face at size 50 with an outline of 2 gives (0.022 *
    // 50 + 2) * 64 = 198, a pen radius of 3.1 pixels.
    const auto radius = std::lround((Typefaces[letter.face].bolder * size + letter.outline) * 64);
    if (radius > 0) {
        FT_Stroker_Set(m_library->stroker, radius, FT_STROKER_LINECAP_ROUND, FT_STROKER_LINEJOIN_ROUND, 0);
        // Takes the outer border alone, which is the letter filled out to the pen's edge.
        FT_Glyph_StrokeBorder(&glyph, m_library->stroker, false, true);
    }
    FT_Vector pen{std::lround(letter.fraction * 64), 0};
    if (FT_Glyph_To_Bitmap(&glyph, FT_RENDER_MODE_NORMAL, &pen, true) == 0) {
        const auto* drawn = reinterpret_cast<FT_BitmapGlyph>(glyph);
        const FT_Bitmap& bitmap = drawn->bitmap;
        if (bitmap.width > 0 && bitmap.width < LargestSide && bitmap.rows < LargestSide) {
            // The rim keeps neighbours out when a letter is drawn between pixels.
            drawing.width = int(bitmap.width) + 2;
            drawing.height = int(bitmap.rows) + 2;
            drawing.left = drawn->left - 1;
            drawing.top = drawn->top + 1;
            drawing.bytes.resize(size_t(drawing.width) * drawing.height);
            // A bitmap of 10 by 12 becomes 12 by 14, and its first row begins at byte 13.
            for (unsigned row = 0; row < bitmap.rows; ++row)
                std::copy_n(bitmap.buffer + int(row) * bitmap.pitch, bitmap.width,
                            &drawing.bytes[(row + 1) * drawing.width + 1]);
        }
    }
    FT_Done_Glyph(glyph);
    return drawing;
}

}  // namespace engine
