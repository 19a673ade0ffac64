/*
 * Turns text into placed glyphs and keeps their pictures on shared texture pages. Shape splits a
 * text by typeface and lets HarfBuzz place the glyphs; Picture finds or draws the picture of one,
 * and MakeRoom gives it a place. DrawAhead runs a layout to collect the pictures that are lacking,
 * has another thread draw them, and a later call puts them on the pages. The shared state has no
 * lock, so the other thread may touch only its order and its own painter. Changing the language or
 * trimming forgets the pictures and raises the version.
 */
#include "engine/render/Fonts.h"

#include <atomic>
#include <unordered_map>

#include <hb.h>

#include "engine/base/Errors.h"
#include "engine/render/LetterPainter.h"
#include "engine/render/Renderer.h"
#include "engine/services/Jobs.h"

namespace engine {

namespace {

// Which face of the Han typeface's file each language takes. SetLanguage ignores other codes.
const std::unordered_map<std::string, int> HanIndices{{"ja", 0}, {"ko", 1}, {"zh-Hans", 2}, {"zh-Hant", 3}};

constexpr int GlyphPageSize = 1024;
// Trim cuts back to 6 pages, from 10 on while the screen is covered and from 13 on in any case.
// The gap lets several pages fill before everything must be drawn again.
constexpr size_t PagesToKeep = 6, PagesToTrim = 9, MostPages = 12;

// How a face's letters are put together to texts.
struct Shapes {
    hb_font_t* font = nullptr;
    float unitsPerSize = 1000;
};

struct Page {
    TexturePtr texture;
    // Where the next letter goes, and the height of the tallest one in this row. Starting at 1
    // leaves a free texel at the page's edge.
    int x = 1, y = 1, rowHeight = 0;
};

using Letter = LetterPainter::Letter;

// Letters that another thread draws.
struct Order {
    // The version when it was sent. If the pictures were forgotten since, TakeOrder drops the
    // drawings.
    int version;
    std::vector<std::pair<uint64_t, Letter>> letters;
    // In the same order as `letters`, so that one index finds both key and drawing.
    std::vector<LetterPainter::Drawing> drawings;
    // Set last by the other thread; until then `drawings` belongs to that thread alone.
    std::atomic<bool> isDone = false;
};

struct FontState {
    std::string language = "zh-Hans";
    std::unique_ptr<LetterPainter> painter;
    // Shared, because a job may still draw with the old one when the language changes.
    std::shared_ptr<LetterPainter> painterAhead;  // of the other thread
    std::vector<Shapes> shapes;
    std::unordered_map<char32_t, int> faceOf;
    std::unordered_map<uint64_t, Fonts::GlyphPicture> pictures;
    std::vector<Page> pages;
    hb_buffer_t* buffer = hb_buffer_create();
    int version = 1;
    std::unordered_map<uint64_t, Letter>* missing = nullptr;  // while letters are drawn ahead
    std::shared_ptr<Order> order;                             // the one that is on its way

    FontState() { OpenFaces(); }
    ~FontState() {
        CloseShapes();
        hb_buffer_destroy(buffer);
    }

    void OpenFaces() {
        const int hanIndex = HanIndices.at(language);
        painter = std::make_unique<LetterPainter>(hanIndex);
        painterAhead = std::make_shared<LetterPainter>(hanIndex);
        CloseShapes();
        for (int i = 0; i < int(std::size(Typefaces)); ++i)
            shapes.push_back(Open(Typefaces[i].file, i == HanFace ? hanIndex : Typefaces[i].index));
    }
    static Shapes Open(const char* file, int index) {
        Shapes shapes;
        hb_blob_t* blob = hb_blob_create_from_file(file);
        hb_face_t* face = hb_face_create(blob, index);
        shapes.font = hb_font_create(face);
        shapes.unitsPerSize = static_cast<float>(hb_face_get_upem(face));
        // The font holds its own reference to the face, and the face to the blob, so ours can go
        // at once.
        hb_face_destroy(face);
        hb_blob_destroy(blob);
        return shapes;
    }
    void CloseShapes() {
        for (const Shapes& face : shapes) hb_font_destroy(face.font);
        shapes.clear();
    }

    // The pages keep their textures and are filled again from the corner, over the old letters.
    // Pictures handed out earlier are no longer valid, which the new version tells.
    void ForgetPictures() {
        pictures.clear();
        for (Page& page : pages) page.x = page.y = 1, page.rowHeight = 0;
        ++version;
    }
};

FontState& TheFonts() {
    static FontState state;
    return state;
}

// Tries the typefaces in their listed order and remembers the answer. A character that none of
// them has gets face 0 as well, so Has asks that face once more.
int FaceOf(char32_t character) {
    FontState& state = TheFonts();
    const auto [place, isNew] = state.faceOf.try_emplace(character, 0);
    if (isNew)
        for (int i = 0; i < int(std::size(Typefaces)); ++i)
            if (state.painter->Has(i, character)) {
                place->second = i;
                break;
            }
    return place->second;
}

// Such characters stay with the letters before them, whatever face these have.
bool GoesWithNeighbour(char32_t c) {
    return c == ' ' || c == 0x200b || c == 0x200d || c == 0xa0 || (c >= 0x300 && c < 0x370) ||
           (c >= 0xfe00 && c < 0xfe10);
}

// A free place of that size on a page.
Page& MakeRoom(int width, int height) {
    // Letters fill rows from left to right. With x at 1000 and a width of 30, 1031 is over 1024,
    // so a new row starts below the tallest letter of this one. The reference holds only until
    // another page is added.
    FontState& state = TheFonts();
    for (Page& page : state.pages) {
        if (page.x + width + 1 > GlyphPageSize) {
            page.x = 1;
            page.y += page.rowHeight + 1;
            page.rowHeight = 0;
        }
        if (page.y + height + 1 <= GlyphPageSize) return page;
    }
    state.pages.push_back({std::make_shared<Texture>(GlyphPageSize, GlyphPageSize, Texture::Format::Coverage)});
    return state.pages.back();
}

Fonts::GlyphPicture PutOnPage(const LetterPainter::Drawing& drawing) {
    Fonts::GlyphPicture picture;
    picture.isDrawn = true;
    // A letter without pixels takes no room, but it counts as drawn and is not asked for again.
    if (drawing.bytes.empty()) return picture;
    const int width = drawing.width, height = drawing.height;
    Page& page = MakeRoom(width, height);
    page.texture->Update(page.x, page.y, width, height, drawing.bytes.data());
    constexpr float Part = 1.0f / GlyphPageSize;
    picture.page = page.texture.get();
    picture.left = drawing.left;
    picture.top = drawing.top;
    picture.width = width;
    picture.height = height;
    picture.u0 = page.x * Part;
    picture.v0 = page.y * Part;
    picture.u1 = (page.x + width) * Part;
    picture.v1 = (page.y + height) * Part;
    // One texel stays free between letters, so that smooth sampling at the edge doesn't catch the
    // neighbour: a letter 30 wide at 1 is followed by one at 32.
    page.x += width + 1;
    page.rowHeight = std::max(page.rowHeight, height);
    return picture;
}

// Starts the next one; whoever misses letters meanwhile asks again.
void SendOrder(const std::unordered_map<uint64_t, Letter>& letters) {
    const auto order = std::make_shared<Order>();
    order->version = TheFonts().version;
    order->letters.assign(letters.begin(), letters.end());
    // The job holds the order and the painter itself, so it needs nothing from the shared state.
    Jobs::Run([order, painter = TheFonts().painterAhead] {
        Guard("letters", [&] {
            for (const auto& [key, letter] : order->letters) order->drawings.push_back(painter->Draw(letter));
        });
        order->isDone = true;
    });
    TheFonts().order = order;
}

void TakeOrder() {
    FontState& state = TheFonts();
    if (state.order == nullptr || !state.order->isDone) return;
    const std::shared_ptr<const Order> order = std::exchange(state.order, nullptr);
    if (order->version != state.version) return;
    // Counts the drawings, not the letters: if fewer were made, the rest is missed and ordered
    // again. A picture that was drawn directly meanwhile stays, since references to it may be in
    // use.
    for (size_t i = 0; i < order->drawings.size(); ++i)
        if (const uint64_t key = order->letters[i].first; !state.pictures.contains(key))
            state.pictures[key] = PutOnPage(order->drawings[i]);
}

}  // namespace

void Fonts::SetLanguage(const std::string& code) {
    FontState& state = TheFonts();
    if (!HanIndices.contains(code) || code == state.language) return;
    state.language = code;
    state.OpenFaces();
    // The keys of the pictures don't contain the language, so the old Han letters would be found
    // again.
    state.ForgetPictures();
}

bool Fonts::Has(char32_t character) {
    return TheFonts().painter->Has(FaceOf(character), character);
}

// True for accents such as U+0301 and for unseen format characters such as the joiner U+200D.
bool Fonts::IsMark(char32_t character) {
    const auto category = hb_unicode_general_category(hb_unicode_funcs_get_default(), character);
    return category == HB_UNICODE_GENERAL_CATEGORY_NON_SPACING_MARK || category == HB_UNICODE_GENERAL_CATEGORY_FORMAT;
}

void Fonts::Shape(const std::u32string& text, int first, int count, std::vector<ShapedGlyph>& glyphs) {
    FontState& state = TheFonts();
    const int end = first + count;
    while (first < end) {
        int last = first;
        int index = FaceOf(text[first]);
        // A run ends at the first character that needs another face. Latin letters, a space and a
        // Han letter from another face make two runs, with the space in the first.
        for (++last; last < end; ++last)
            if (!GoesWithNeighbour(text[last]) && FaceOf(text[last]) != index) break;
        const Typeface& face = Typefaces[index];
        const Shapes& shapes = state.shapes[index];
        hb_buffer_clear_contents(state.buffer);
        // HarfBuzz gets the whole text and the part to shape, so it knows the neighbours, and
        // clusters count from the start of the text instead of the run.
        hb_buffer_add_utf32(state.buffer, reinterpret_cast<const uint32_t*>(text.data()), text.size(), first,
                            last - first);
        hb_buffer_guess_segment_properties(state.buffer);
        // As all typefaces write, also where the text has letters that none of them knows, such as Arabic ones.
        hb_buffer_set_direction(state.buffer, HB_DIRECTION_LTR);
        hb_shape(shapes.font, state.buffer, nullptr, 0);
        unsigned length = 0;
        const hb_glyph_info_t* infos = hb_buffer_get_glyph_infos(state.buffer, &length);
        const hb_glyph_position_t* places = hb_buffer_get_glyph_positions(state.buffer, &length);
        // Turns the typeface's units into parts of the text size: with 1000 units and a scale of
        // 1, an advance of 500 becomes 0.5.
        const float part = face.scale / shapes.unitsPerSize;
        for (unsigned i = 0; i < length; ++i) {
            constexpr uint32_t Box = 0;  // for a letter that the typeface lacks
            if (infos[i].codepoint == Box) continue;
            // Marks that don't move the pen stay at 0; the extra width of a bolder face goes only
            // to glyphs that do.
            const float advance = places[i].x_advance * part;
            glyphs.push_back({index, infos[i].codepoint, advance > 0 ? advance + face.bolder : 0,
                              places[i].x_offset * part, places[i].y_offset * part, int(infos[i].cluster)});
        }
        first = last;
    }
}

// Small letters may stand at quarter steps, which can take four pictures of each; from 48 on,
// whole steps save that room.
float Fonts::PenStep(float size) {
    return size < 48 ? 0.25f : 1;
}

const Fonts::GlyphPicture& Fonts::Picture(int face, uint32_t glyph, float size, float outline, float fraction) {
    // Face, glyph, size in quarters, outline in eighths and pen fraction in quarters, each in bits
    // of its own; the face must stay below 16. Sizes 20 and 20.1 both round to 80 and share the
    // picture of whichever came first.
    const uint64_t key = uint64_t(face) | uint64_t(glyph & 0xffff) << 4 |
                         uint64_t(std::lround(size * 4) & 0x3fff) << 20 |
                         uint64_t(std::lround(outline * 8) & 0xfff) << 34 | uint64_t(std::lround(fraction * 4)) << 46;
    FontState& state = TheFonts();
    if (const auto found = state.pictures.find(key); found != state.pictures.end()) return found->second;
    const Letter letter{face, glyph, size, outline, fraction};
    if (state.missing != nullptr) {
        static const GlyphPicture NotDrawn;
        state.missing->emplace(key, letter);
        return NotDrawn;
    }
    // The reference outlives later insertions, as an unordered_map doesn't move its elements, but
    // not ForgetPictures.
    return state.pictures[key] = PutOnPage(state.painter->Draw(letter));
}

// Answers true once the layout lacks no picture, so it is meant to be called again until then.
// While `missing` is set, Picture notes what it lacks instead of drawing it.
bool Fonts::DrawAhead(const std::function<void()>& layOut) {
    TakeOrder();
    std::unordered_map<uint64_t, Letter> missing;
    TheFonts().missing = &missing;
    Guard("texts to come", layOut);
    TheFonts().missing = nullptr;
    // One order at a time, because all jobs draw with the same painter.
    if (!missing.empty() && TheFonts().order == nullptr) SendOrder(missing);
    return missing.empty();
}

int Fonts::Version() {
    return TheFonts().version;
}

void Fonts::Trim() {
    // All texts on the screen are drawn anew, which nobody sees while something covers it.
    const Renderer* renderer = Renderer::Current();
    const bool isCovered = renderer != nullptr && renderer->IsCovered();
    if (TheFonts().pages.size() <= (isCovered ? PagesToTrim : MostPages)) return;
    // Pictures hold bare pointers to the textures of the pages dropped here, so they must be
    // forgotten right after.
    TheFonts().pages.resize(PagesToKeep);
    TheFonts().ForgetPictures();
}

}  // namespace engine
