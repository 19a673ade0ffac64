// A text, shaped, broken into lines and laid out, ready to be written into a draw list each frame.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/render/DrawList.h"

namespace engine {

class Texture;
struct TextLine;
struct TextPass;

enum class TextOverflow {
    Shrink,  // the size goes down until the text fits the box
    Clamp,   // what doesn't fit is left out
    Grow,    // the box grows in height; with width 0 also in width
};
enum class TextAlign { Left, Center, Right };

struct TextStyle {
    float Size = 30;   // of the letters, in logical units
    float Width = 0;   // of the box; 0 never breaks a line
    float Height = 0;  // of the box; 0 holds any number of lines
    TextOverflow Overflow = TextOverflow::Shrink;
    TextAlign Align = TextAlign::Center;
    Vector2 Spacing;        // added between letters and between lines
    int MaxLines = 0;       // 0 for any number
    bool ColorTags = true;  // "[ff0000]red[-]" colours; off, they are ordinary text

    Color Top, Bottom;  // a vertical gradient over each line, white for none; the widget's colour multiplies it
    Color OutlineColor{0, 0, 0, 1};
    float Outline = 0;  // width in logical units; 0 for none
    Color ShadowColor{0, 0, 0, 0.5f};
    Vector2 Shadow;  // distance in logical units, zero for none

    bool operator==(const TextStyle&) const = default;
};

class TextLayout {
public:
    // Lays the text out; cheap when neither text nor style has changed.
    void Set(std::string_view text, const TextStyle& style);

    // Of the printed text, in logical units. Grown boxes have this size.
    float Width() const { return m_width; }
    float Height() const { return m_height; }
    int Lines() const { return m_lines; }
    // Letters that a typewriter shows one by one; colour tags don't count.
    int Letters() const { return m_letters; }
    // The size after shrinking.
    float UsedSize() const { return m_usedSize; }

    // Writes the quads. `place` carries the box's middle and axes into the world; the text stands in the middle of the
    // box's height. Only the first `letters` are written (negative: all).
    void Write(DrawList& list, const Transform3& place, const Color& color, int letters = -1);

    // Where a caret before byte `position` of the text stands, from the box's middle.
    Vector2 CaretAt(size_t position) const;

private:
    struct Glyph {
        const Texture* texture;
        Quad quad;  // from the box's middle
        int letter;
        uint32_t top, bottom;  // its colours, with the widget's in them
    };
    // A glyph's own colours.
    struct Ink {
        Color top, bottom;
        bool tinted = false;  // takes the widget's whole colour; outlines and shadows take its alpha alone
    };
    struct Caret {
        size_t position;
        Vector2 place;
    };

    void LayOut();
    void PlaceGlyphs();
    void PlaceLines(const TextPass& pass);
    // `middle` is the height of the line's middle above the box's.
    void PlaceLine(const TextLine& line, float middle, const TextPass& pass);
    float LineStart(const TextLine& line) const;  // from the box's middle
    void Tint(const Color& color);

    std::string m_text;
    TextStyle m_style;
    bool m_done = false;
    bool m_isWhole = true;  // no letter is on its way
    int m_fontsVersion = -1;
    float m_width = 0, m_height = 0, m_usedSize = 0;
    int m_lines = 0, m_letters = 0;
    std::vector<Glyph> m_glyphs;
    std::vector<Ink> m_inks;  // of each
    Color m_tint;
    bool m_isTinted = false;
    std::vector<Caret> m_carets;
};

}  // namespace engine
