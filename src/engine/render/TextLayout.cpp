#include "engine/render/TextLayout.h"

#include <thai/thwbrk.h>

#include "engine/base/Text.h"
#include "engine/render/DrawList.h"
#include "engine/render/Fonts.h"
#include "engine/render/Screen.h"

namespace engine {

namespace {

// In parts of the letter size.
constexpr float LineDistance = 1.2f;
constexpr float BaseLine = 0.35f;     // below the line's middle: capitals stand in the middle
constexpr float GradientTop = 0.75f;  // above the base line
constexpr float GradientBottom = -0.05f;
constexpr float SmallestSize = 6;

struct Character {
    size_t position;  // in the text's bytes
    int color;        // in the list of tag colours, -1 for the label's own
    bool startsThaiWord = false;
};

struct Line {
    int first, last;  // glyphs, the last one not included
    float width;      // in parts of the letter size, without letter spacing
    int gaps;         // places for letter spacing
};

// What laying out needs for a moment; kept, so that changing a number on the screen costs no memory.
struct Workshop {
    std::u32string text;
    std::vector<Character> characters;
    std::vector<Color> colors;
    std::vector<int> openColors;
    std::vector<Fonts::ShapedGlyph> glyphs;
    std::vector<Line> lines;
};

Workshop& TheWorkshop() {
    static Workshop workshop;
    return workshop;
}

// "[ff0000]", with or without alpha, and "[-]". Answers the tag's length, 0 for ordinary text.
size_t ReadTag(std::string_view rest, Workshop& work) {
    if (rest.starts_with("[-]")) {
        if (!work.openColors.empty()) work.openColors.pop_back();
        return 3;
    }
    const size_t end = rest.substr(0, 10).find(']');
    if (end != 7 && end != 9) return 0;
    unsigned value = 0;
    for (const char c : rest.substr(1, end - 1)) {
        if (!std::isxdigit(static_cast<unsigned char>(c))) return 0;
        value = value << 4 | unsigned(c <= '9' ? c - '0' : (c | 0x20) - 'a' + 10);
    }
    if (end == 7) value = value << 8 | 0xff;
    work.openColors.push_back(static_cast<int>(work.colors.size()));
    work.colors.push_back(Color::FromBytes(value >> 24, value >> 16 & 255, value >> 8 & 255, value & 255));
    return end + 1;
}

void ReadText(std::string_view text, bool colorTags, Workshop& work) {
    work.text.clear();
    work.characters.clear();
    work.colors.clear();
    work.openColors.clear();
    for (size_t position = 0; position < text.size();) {
        if (colorTags && text[position] == '[')
            if (const size_t length = ReadTag(text.substr(position), work); length > 0) {
                position += length;
                continue;
            }
        work.characters.push_back({position, work.openColors.empty() ? -1 : work.openColors.back()});
        work.text.push_back(ReadLetter(text, position));
    }
}

// Thai has no blanks between its words: a dictionary knows where they begin.
void FindThaiWords(Workshop& work) {
    constexpr auto IsThai = [](char32_t c) { return c >= 0xe00 && c < 0xe80; };
    for (auto first = work.text.begin(); (first = std::find_if(first, work.text.end(), IsThai)) != work.text.end();) {
        static const std::unique_ptr<ThBrk, decltype(&th_brk_delete)> dictionary(th_brk_new(nullptr), th_brk_delete);
        if (dictionary == nullptr) return;
        const auto last = std::find_if_not(first, work.text.end(), IsThai);
        const std::wstring letters(first, last);
        std::vector<int> breaks(letters.size());
        breaks.resize(th_brk_wc_find_breaks(dictionary.get(), letters.c_str(), breaks.data(), breaks.size()));
        for (const int place : breaks) work.characters.at(first - work.text.begin() + place).startsThaiWord = true;
        first = last;
    }
}

bool IsHan(char32_t c) {
    return (c >= 0x2e80 && c < 0xac00) || (c >= 0xf900 && c < 0xfb00) || (c >= 0xff00 && c < 0xffef);
}

// Whether a line may end before the character at `index`.
bool MayBreakBefore(const Workshop& work, int index) {
    const std::u32string& text = work.text;
    if (index <= 0 || index >= static_cast<int>(text.size())) return false;
    const char32_t before = text[index - 1], c = text[index];
    if (c == ' ' || c == 0x200b) return false;
    if (before == ' ' || before == 0x200b || before == '-') return true;
    constexpr std::u32string_view NeverFirst =
        U"、。，．！？：；」』）】》〉”’…ー・ぁぃぅぇぉっゃゅょァィゥェォッャュョ!?,.:;)]";
    constexpr std::u32string_view NeverLast = U"「『（【《〈“‘([";
    if (NeverFirst.find(c) != NeverFirst.npos || NeverLast.find(before) != NeverLast.npos) return false;
    return IsHan(c) || IsHan(before) || work.characters[index].startsThaiWord;
}

void ShapeText(Workshop& work) {
    work.glyphs.clear();
    // A line's end is a glyph of its own, which shows nothing.
    const int end = static_cast<int>(work.text.size());
    for (int first = 0; first <= end;) {
        const size_t found = work.text.find(U'\n', first);
        const int last = found == work.text.npos ? end : static_cast<int>(found);
        if (last > first) Fonts::Shape(work.text, first, last - first, work.glyphs);
        if (last < end) work.glyphs.push_back({-1, 0, 0, 0, 0, last});
        first = last + 1;
    }
}

// Breaks into lines no wider than `width` (in parts of the letter size, spacing included). Answers whether every word
// kept in one piece.
bool BreakLines(Workshop& work, float width, float spacing) {
    work.lines.clear();
    bool whole = true;
    const auto& glyphs = work.glyphs;
    const int count = static_cast<int>(glyphs.size());
    int first = 0, lastBreak = -1;
    float used = 0;
    const auto end = [&](int last) {
        Line line{first, last, 0, 0};
        int visible = last;
        while (visible > first && (glyphs[visible - 1].face < 0 || work.text[glyphs[visible - 1].character] == ' '))
            --visible;
        for (int i = first; i < visible; ++i) line.width += glyphs[i].advance;
        line.gaps = std::max(0, visible - first - 1);
        work.lines.push_back(line);
    };
    for (int i = 0; i < count; ++i) {
        if (glyphs[i].face < 0) {
            end(i + 1);
            first = i + 1;
            used = 0;
            lastBreak = -1;
            continue;
        }
        if (i > first && MayBreakBefore(work, glyphs[i].character)) lastBreak = i;
        const bool isSpace = work.text[glyphs[i].character] == ' ';
        if (width > 0 && !isSpace && i > first && used + glyphs[i].advance > width * 1.0001f) {
            if (lastBreak < 0) whole = false;
            const int next = lastBreak < 0 ? i : lastBreak;
            end(next);
            first = next;
            lastBreak = -1;
            used = 0;
            for (int k = first; k < i; ++k) used += glyphs[k].advance + spacing;
        }
        used += glyphs[i].advance + spacing;
    }
    end(count);
    return whole;
}

float TextHeight(size_t lines, float size, float spacing) {
    return lines == 0 ? 0 : size + (lines - 1) * (size * LineDistance + spacing);
}

}  // namespace

void TextLayout::Set(std::string_view text, const TextStyle& style) {
    if (m_done && m_fontsVersion == Fonts::Version() && m_text == text && m_style == style) return;
    m_text = text;
    m_style = style;
    LayOut();
}

void TextLayout::LayOut() {
    Workshop& work = TheWorkshop();
    ReadText(m_text, m_style.ColorTags, work);
    FindThaiWords(work);
    ShapeText(work);
    m_letters = static_cast<int>(work.text.size());

    const TextStyle& style = m_style;
    float size = std::max(style.Size, 1.0f);
    const bool isOneLine = style.MaxLines == 1;
    const auto fits = [&] {
        // Lines break at the box's width; a single line is measured against it instead.
        const bool whole = BreakLines(work, isOneLine ? 0 : style.Width / size, style.Spacing.x / size);
        if (style.MaxLines > 0 && static_cast<int>(work.lines.size()) > style.MaxLines) return false;
        if (style.Height > 0 && TextHeight(work.lines.size(), size, style.Spacing.y) > style.Height * 1.01f)
            return false;
        if (isOneLine && style.Width > 0)
            for (const Line& line : work.lines)
                if (line.width * size + line.gaps * style.Spacing.x > style.Width * 1.001f) return false;
        return whole;
    };
    const bool fitted = fits();
    if (!fitted && style.Overflow == TextOverflow::Shrink)
        while (size > SmallestSize) {
            size = std::max(SmallestSize, size - std::max(0.5f, size / 40));
            if (fits()) break;
        }
    if (!fitted && style.Overflow == TextOverflow::Clamp) {
        while (work.lines.size() > 1 &&
               ((style.MaxLines > 0 && static_cast<int>(work.lines.size()) > style.MaxLines) ||
                (style.Height > 0 && TextHeight(work.lines.size(), size, style.Spacing.y) > style.Height * 1.01f)))
            work.lines.pop_back();
        if (isOneLine && style.Width > 0)
            for (Line& line : work.lines)
                while (line.last > line.first && line.width * size + line.gaps * style.Spacing.x > style.Width) {
                    line.width -= work.glyphs[--line.last].advance;
                    line.gaps = std::max(0, line.gaps - 1);
                }
    }
    m_usedSize = size;
    m_lines = m_text.empty() ? 0 : static_cast<int>(work.lines.size());
    m_height = TextHeight(m_lines, size, style.Spacing.y);
    m_width = 0;
    for (const Line& line : work.lines) m_width = std::max(m_width, line.width * size + line.gaps * style.Spacing.x);
    PlaceGlyphs();
    m_done = true;
}

void TextLayout::PlaceGlyphs() {
    const Workshop& work = TheWorkshop();
    const TextStyle& style = m_style;
    const float scale = Screen::PixelsPerUnit();
    const float pixelSize = m_usedSize * scale;
    const float boxWidth = style.Width > 0 ? style.Width : m_width;
    const float penStep = Fonts::PenStep(pixelSize);
    m_glyphs.clear();
    m_carets.clear();
    m_isTinted = false;

    // All of a pass lies below all of the next one, so that no outline covers a neighbour's letter.
    struct Pass {
        float outline;
        Vector2 shift;
        const Color* color;  // null for the letters themselves
    };
    std::array<Pass, 3> passes;
    int passCount = 0;
    const float outline = style.Outline * scale;
    if (style.Shadow != Vector2{}) passes[passCount++] = {outline, style.Shadow * scale, &style.ShadowColor};
    if (style.Outline > 0) passes[passCount++] = {outline, {}, &style.OutlineColor};
    passes[passCount++] = {0, {}, nullptr};

    for (int p = 0; p < passCount; ++p) {
        const Pass& pass = passes[p];
        float middle = (m_height - m_usedSize) / 2;  // of the first line, from the box's middle
        for (size_t l = 0; l < work.lines.size(); ++l, middle -= m_usedSize * LineDistance + style.Spacing.y) {
            const Line& line = work.lines[l];
            const float width = line.width * m_usedSize + line.gaps * style.Spacing.x;
            float x = style.Align == TextAlign::Left     ? -boxWidth / 2
                      : style.Align == TextAlign::Center ? -width / 2
                                                         : boxWidth / 2 - width;
            x *= scale;
            const float baseLine = std::round((middle - m_usedSize * BaseLine) * scale);
            for (int i = line.first; i < line.last; ++i) {
                const Fonts::ShapedGlyph& shaped = work.glyphs[i];
                const Character& character = work.characters[shaped.character];
                if (pass.color == nullptr) m_carets.push_back({character.position, {x / scale, middle}});
                if (shaped.face < 0) continue;

                float penX = x + shaped.x * pixelSize + pass.shift.x;
                penX = std::round(penX / penStep) * penStep;
                const float pixel = std::floor(penX);
                const float penY = std::round(baseLine + shaped.y * pixelSize + pass.shift.y);
                const Fonts::GlyphPicture& picture =
                    Fonts::Picture(shaped.face, shaped.glyph, pixelSize, pass.outline, penX - pixel);
                x += shaped.advance * pixelSize + style.Spacing.x * scale;
                if (picture.page == nullptr) continue;

                Glyph glyph;
                glyph.texture = picture.page;
                glyph.letter = shaped.character;
                glyph.x0 = (pixel + picture.left) / scale;
                glyph.x1 = (pixel + picture.left + picture.width) / scale;
                glyph.y0 = (penY + picture.top - picture.height) / scale;
                glyph.y1 = (penY + picture.top) / scale;
                glyph.u0 = picture.u0;
                glyph.v0 = picture.v0;
                glyph.u1 = picture.u1;
                glyph.v1 = picture.v1;
                if (pass.color != nullptr) {
                    glyph.top = glyph.bottom = *pass.color;
                } else {
                    const auto shade = [&](float y) {
                        const float height = (y * scale - baseLine) / pixelSize;
                        const float part = (height - GradientBottom) / (GradientTop - GradientBottom);
                        return Lerp(style.Bottom, style.Top, std::clamp(part, 0.0f, 1.0f));
                    };
                    const Color own = character.color < 0 ? Color{} : work.colors[character.color];
                    glyph.top = shade(glyph.y1) * own;
                    glyph.bottom = shade(glyph.y0) * own;
                    glyph.tinted = character.color < 0;
                }
                m_glyphs.push_back(glyph);
            }
            if (pass.color == nullptr && l + 1 == work.lines.size())
                m_carets.push_back({m_text.size(), {x / scale, middle}});
        }
    }
    m_fontsVersion = Fonts::Version();
}

void TextLayout::Write(DrawList& list, const Transform3& place, const Color& color, int letters) {
    if (!m_done) return;
    if (m_fontsVersion != Fonts::Version()) LayOut();
    Transform3 at = place;
    // Text that stands straight at its own size sits on whole pixels.
    if (place.x == Vector3(1, 0, 0) && place.y == Vector3(0, 1, 0))
        at.origin = Vector3(list.Snap(Vector2(place.origin)), place.origin.z);

    if (!m_isTinted || m_tint != color) Tint(color);
    const auto isShown = [letters](const Glyph& glyph) { return letters < 0 || glyph.letter < letters; };
    for (auto first = m_glyphs.begin(); first != m_glyphs.end();) {
        // As many as share a page.
        auto last = first;
        int quads = 0;
        for (; last != m_glyphs.end() && last->texture == first->texture; ++last) quads += isShown(*last);
        VertexWriter out = list.AddQuads(*first->texture, quads);
        for (; first != last; ++first) {
            if (!isShown(*first)) continue;
            const Glyph& g = *first;
            const uint32_t top = g.packedTop, bottom = g.packedBottom;
            out.Put(at.Apply({g.x0, g.y1}), g.u0, g.v0, top);
            out.Put(at.Apply({g.x1, g.y1}), g.u1, g.v0, top);
            out.Put(at.Apply({g.x1, g.y0}), g.u1, g.v1, bottom);
            out.Put(at.Apply({g.x0, g.y0}), g.u0, g.v1, bottom);
        }
    }
}

void TextLayout::Tint(const Color& color) {
    for (Glyph& glyph : m_glyphs) {
        const Color tint = glyph.tinted ? color : Color{1, 1, 1, color.a};
        glyph.packedTop = PackColor(glyph.top * tint);
        glyph.packedBottom = PackColor(glyph.bottom * tint);
    }
    m_tint = color;
    m_isTinted = true;
}

Vector2 TextLayout::CaretAt(size_t position) const {
    for (const Caret& caret : m_carets)
        if (caret.position >= position) return caret.place;
    return m_carets.empty() ? Vector2{} : m_carets.back().place;
}

}  // namespace engine
