// Draws the letters of the game's typefaces. Each painter has opened the files for itself, so one can work on another
// thread.
#pragma once

#include <cstdint>
#include <memory>
#include <vector>

namespace engine {

// A face is made a little bolder with a round pen, which also rounds its corners.
struct Typeface {
    const char* file;
    int index;     // in a collection
    float bolder;  // in parts of the letter size
    float scale;   // against the other faces
};

constexpr int HanFace = 2;
constexpr Typeface Typefaces[] = {
    {"/usr/share/fonts/truetype/quicksand/Quicksand-Bold.ttf", 0, 0.022f, 1},
    {"/usr/share/fonts/truetype/manrope/Manrope-ExtraBold.ttf", 0, 0.02f, 0.95f},
    {"/usr/share/fonts/opentype/noto/NotoSansCJK-Bold.ttc", 2, 0.012f, 0.95f},
    {"/usr/share/fonts/truetype/tlwg/Umpush-Bold.ttf", 0, 0.015f, 0.9f},
};

class LetterPainter {
public:
    // What to draw: size and outline in pixels, and how far the pen stands into its pixel (0 to 1).
    struct Letter {
        int face;
        uint32_t glyph;
        float size, outline, fraction;
    };
    // Rows of coverage from the top, with a clear rim; none for a letter that shows nothing, such as a space.
    struct Drawing {
        int left = 0, top = 0;  // from the pen on the base line, y up
        int width = 0, height = 0;
        std::vector<uint8_t> bytes;
    };

    // `hanIndex` is the one of the Han face in its collection.
    explicit LetterPainter(int hanIndex);
    ~LetterPainter();
    LetterPainter(const LetterPainter&) = delete;

    // Whether the face has a letter for the character.
    bool Has(int face, char32_t character) const;
    Drawing Draw(const Letter& letter) const;

private:
    struct Library;
    std::unique_ptr<Library> m_library;
};

}  // namespace engine
