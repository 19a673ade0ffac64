#include "engine/render/Fonts.h"

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_GLYPH_H
#include FT_STROKER_H
#include <unordered_map>

#include <hb.h>

#include "engine/base/Errors.h"
#include "engine/base/Log.h"

namespace engine {

namespace {

// A face is made a little bolder with a round pen, which also rounds its corners.
struct FaceSource {
    const char* file;
    int index;     // in a collection
    float bolder;  // in parts of the letter size
    float scale;   // against the other faces
};

constexpr int HanFace = 2;
constexpr FaceSource Sources[] = {
    {"/usr/share/fonts/truetype/quicksand/Quicksand-Bold.ttf", 0, 0.022f, 1},
    {"/usr/share/fonts/truetype/manrope/Manrope-ExtraBold.ttf", 0, 0.02f, 0.95f},
    {"/usr/share/fonts/opentype/noto/NotoSansCJK-Bold.ttc", 2, 0.012f, 0.95f},
    {"/usr/share/fonts/truetype/tlwg/Umpush-Bold.ttf", 0, 0.015f, 1.05f},
};
const std::unordered_map<std::string, int> HanIndices{{"ja", 0}, {"ko", 1}, {"zh-Hans", 2}, {"zh-Hant", 3}};

constexpr int PageSize = 1024;
constexpr int MostPages = 12;

struct Face {
    FT_Face face = nullptr;
    hb_font_t* font = nullptr;
    float unitsPerSize = 1000;
    float bolder = 0, scale = 1;
};

struct Page {
    TexturePtr texture;
    int x = 1, y = 1, rowHeight = 0;
};

struct FontState {
    FT_Library library = nullptr;
    FT_Stroker stroker = nullptr;
    std::vector<Face> faces;
    std::string language = "zh-Hans";
    std::unordered_map<char32_t, int> faceOf;
    std::unordered_map<uint64_t, Fonts::GlyphPicture> pictures;
    std::vector<Page> pages;
    hb_buffer_t* buffer = nullptr;
    int version = 1;

    FontState() {
        if (FT_Init_FreeType(&library) != 0 || FT_Stroker_New(library, &stroker) != 0) throw Error("no font library");
        buffer = hb_buffer_create();
        for (size_t i = 0; i < std::size(Sources); ++i) faces.push_back(Open(Sources[i], Sources[i].index));
    }
    ~FontState() {
        for (Face& face : faces) Close(face);
        hb_buffer_destroy(buffer);
        FT_Stroker_Done(stroker);
        FT_Done_FreeType(library);
    }

    Face Open(const FaceSource& source, int index) {
        Face face;
        if (FT_New_Face(library, source.file, index, &face.face) != 0) {
            Log::ErrorOnce(std::string("no typeface ") + source.file);
            return face;
        }
        hb_blob_t* blob = hb_blob_create_from_file(source.file);
        hb_face_t* shapes = hb_face_create(blob, index);
        face.font = hb_font_create(shapes);
        face.unitsPerSize = static_cast<float>(hb_face_get_upem(shapes));
        hb_face_destroy(shapes);
        hb_blob_destroy(blob);
        face.bolder = source.bolder;
        face.scale = source.scale;
        return face;
    }
    static void Close(Face& face) {
        if (face.font != nullptr) hb_font_destroy(face.font);
        if (face.face != nullptr) FT_Done_Face(face.face);
        face = {};
    }

    void ForgetPictures() {
        pictures.clear();
        for (Page& page : pages) page.x = page.y = 1, page.rowHeight = 0;
        ++version;
    }
};

FontState& State() {
    static FontState state;
    return state;
}

int FaceOf(char32_t character) {
    FontState& state = State();
    const auto [place, isNew] = state.faceOf.try_emplace(character, 0);
    if (isNew)
        for (size_t i = 0; i < state.faces.size(); ++i)
            if (state.faces[i].face != nullptr && FT_Get_Char_Index(state.faces[i].face, character) != 0) {
                place->second = static_cast<int>(i);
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
    FontState& state = State();
    for (Page& page : state.pages) {
        if (page.x + width + 1 > PageSize) {
            page.x = 1;
            page.y += page.rowHeight + 1;
            page.rowHeight = 0;
        }
        if (page.y + height + 1 <= PageSize) return page;
    }
    state.pages.push_back({std::make_shared<Texture>(PageSize, PageSize, Texture::Format::Coverage)});
    return state.pages.back();
}

void PutOnPage(const FT_Bitmap& bitmap, Fonts::GlyphPicture& picture) {
    // A clear rim keeps neighbours out when a letter is drawn between pixels.
    const int width = bitmap.width + 2, height = bitmap.rows + 2;
    std::vector<uint8_t> bytes(size_t(width) * height);
    for (unsigned row = 0; row < bitmap.rows; ++row)
        std::copy_n(bitmap.buffer + int(row) * bitmap.pitch, bitmap.width, &bytes[(row + 1) * width + 1]);
    Page& page = MakeRoom(width, height);
    page.texture->Update(page.x, page.y, width, height, bytes.data());
    constexpr float Part = 1.0f / PageSize;
    picture.page = page.texture.get();
    picture.width = width;
    picture.height = height;
    picture.u0 = page.x * Part;
    picture.v0 = page.y * Part;
    picture.u1 = (page.x + width) * Part;
    picture.v1 = (page.y + height) * Part;
    page.x += width + 1;
    page.rowHeight = std::max(page.rowHeight, height);
}

Fonts::GlyphPicture DrawGlyph(const Face& face, uint32_t index, float size, float outline, float fraction) {
    Fonts::GlyphPicture picture;
    const float faceSize = size * face.scale;
    FT_Glyph glyph = nullptr;
    if (face.face == nullptr || FT_Set_Char_Size(face.face, 0, std::lround(faceSize * 64), 72, 72) != 0 ||
        FT_Load_Glyph(face.face, index, FT_LOAD_NO_HINTING | FT_LOAD_NO_BITMAP) != 0 ||
        FT_Get_Glyph(face.face->glyph, &glyph) != 0)
        return picture;
    const auto radius = std::lround((face.bolder * faceSize + outline) * 64);
    if (radius > 0) {
        FT_Stroker_Set(State().stroker, radius, FT_STROKER_LINECAP_ROUND, FT_STROKER_LINEJOIN_ROUND, 0);
        FT_Glyph_StrokeBorder(&glyph, State().stroker, false, true);
    }
    FT_Vector pen{std::lround(fraction * 64), 0};
    if (FT_Glyph_To_Bitmap(&glyph, FT_RENDER_MODE_NORMAL, &pen, true) == 0) {
        const auto* drawn = reinterpret_cast<FT_BitmapGlyph>(glyph);
        if (drawn->bitmap.width > 0 && drawn->bitmap.width < PageSize - 4 && drawn->bitmap.rows < PageSize - 4) {
            PutOnPage(drawn->bitmap, picture);
            picture.left = drawn->left - 1;
            picture.top = drawn->top + 1;
        }
    }
    FT_Done_Glyph(glyph);
    return picture;
}

}  // namespace

void Fonts::SetLanguage(const std::string& code) {
    FontState& state = State();
    const auto index = HanIndices.find(code);
    if (index == HanIndices.end() || code == state.language) return;
    state.language = code;
    FontState::Close(state.faces[HanFace]);
    state.faces[HanFace] = state.Open(Sources[HanFace], index->second);
    state.ForgetPictures();
}

void Fonts::Shape(const std::u32string& text, int first, int count, std::vector<ShapedGlyph>& glyphs) {
    FontState& state = State();
    const int end = first + count;
    while (first < end) {
        int last = first;
        int index = FaceOf(text[first]);
        for (++last; last < end; ++last)
            if (!GoesWithNeighbour(text[last]) && FaceOf(text[last]) != index) break;
        const Face& face = state.faces[index];
        if (face.font != nullptr) {
            hb_buffer_clear_contents(state.buffer);
            hb_buffer_add_utf32(state.buffer, reinterpret_cast<const uint32_t*>(text.data()), text.size(), first,
                                last - first);
            hb_buffer_guess_segment_properties(state.buffer);
            hb_shape(face.font, state.buffer, nullptr, 0);
            unsigned length = 0;
            const hb_glyph_info_t* infos = hb_buffer_get_glyph_infos(state.buffer, &length);
            const hb_glyph_position_t* places = hb_buffer_get_glyph_positions(state.buffer, &length);
            const float part = face.scale / face.unitsPerSize;
            for (unsigned i = 0; i < length; ++i) {
                const float advance = places[i].x_advance * part;
                glyphs.push_back({index, infos[i].codepoint, advance > 0 ? advance + face.bolder : 0,
                                  places[i].x_offset * part, places[i].y_offset * part, int(infos[i].cluster)});
            }
        }
        first = last;
    }
}

float Fonts::PenStep(float size) {
    return size < 48 ? 0.25f : 1;
}

const Fonts::GlyphPicture& Fonts::Picture(int face, uint32_t glyph, float size, float outline, float fraction) {
    const uint64_t key = uint64_t(face) | uint64_t(glyph & 0xffff) << 4 |
                         uint64_t(std::lround(size * 4) & 0x3fff) << 20 |
                         uint64_t(std::lround(outline * 8) & 0xfff) << 34 | uint64_t(std::lround(fraction * 4)) << 46;
    const auto [place, isNew] = State().pictures.try_emplace(key);
    if (isNew) place->second = DrawGlyph(State().faces.at(face), glyph, size, outline, fraction);
    return place->second;
}

int Fonts::Version() {
    return State().version;
}

void Fonts::Trim() {
    if (State().pages.size() > MostPages) {
        State().pages.resize(MostPages / 2);
        State().ForgetPictures();
    }
}

}  // namespace engine
