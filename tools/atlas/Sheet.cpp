/*
 * Sets the wanted pictures of a family out in rows on one image and writes it as a PNG. WriteSheet
 * works in two passes: the first draws each entry, shrinks it if it is large and gives it a place;
 * the second paints. They can't be one, because the sheet's height is known only when the last row
 * is filled. Pictures and floor cells alike pass through MakeSurface, which brings them into
 * Cairo's pixel form.
 */
#include "Sheet.h"

#include <algorithm>
#include <cmath>

#include "Atlas.h"
#include "Cairo.h"

namespace {

constexpr int SheetWidth = 1600;
constexpr int Gap = 16;
constexpr int NameHeight = 18;
constexpr int MostOnSheet = 600;  // pixels; larger pictures are drawn smaller

// The entry isn't owned: it must outlive the item, since DrawName reads the name from it in the
// second pass.
struct Item {
    const PictureEntry* entry;
    CairoSurface surface;
    double width, height, factor;  // as drawn on the sheet
    double x = 0, y = 0;
};

CairoSurface MakeSurface(const Picture& picture) {
    CairoSurface surface(cairo_image_surface_create(CAIRO_FORMAT_ARGB32, picture.width, picture.height));
    uint8_t* data = cairo_image_surface_get_data(surface.get());
    const int stride = cairo_image_surface_get_stride(surface.get());
    for (int y = 0; y < picture.height; ++y) {
        auto* row = reinterpret_cast<uint32_t*>(data + size_t(y) * stride);
        for (int x = 0; x < picture.width; ++x) {
            const uint8_t* p = picture.At(x, y);
            // Cairo wants colours already multiplied by alpha, and 127 rounds to the nearest: 200
            // at alpha 128 gives (25600 + 127) / 255 = 100. No colour can exceed its alpha this
            // way.
            const auto mix = [&](int c) { return uint32_t((p[c] * p[3] + 127) / 255); };
            row[x] = uint32_t(p[3]) << 24 | mix(0) << 16 | mix(1) << 8 | mix(2);
        }
    }
    // The pixels were written behind Cairo's back, so it must be told before it draws from them.
    cairo_surface_mark_dirty(surface.get());
    return surface;
}

// Two by two cells of the board's checkerboard, from the family GameElement beside the manifest.
CairoPattern MakeFloor(const Manifest& manifest, DrawingReader& drawings) {
    // front() needs a manifest with a picture. WriteSheet makes sure of that by throwing earlier
    // when it has no items.
    const Manifest board(manifest.Pictures().front().file.parent_path() / "GameElement.pictures");
    CairoSurface tile;
    CairoContext context;
    for (const auto& entry : board.Pictures()) {
        if (entry.name != "Grid0" && entry.name != "Grid1") continue;
        const CairoSurface cell = MakeSurface(DrawEntry(entry, drawings, manifest.Scale()).picture);
        // The width serves as height too, so cells are taken as square, and the first one found
        // sets the tile's size.
        const int size = cairo_image_surface_get_width(cell.get());
        if (!tile) {
            tile.reset(cairo_image_surface_create(CAIRO_FORMAT_ARGB32, size * 2, size * 2));
            context.reset(cairo_create(tile.get()));
            cairo_set_source_rgb(context.get(), 0.28, 0.42, 0.62);
            cairo_paint(context.get());
        }
        // Grid0 goes to the upper left and lower right, Grid1 to the other two corners: for odd 1,
        // row 0 lands at x = size and row 1 at x = 0.
        const int odd = entry.name == "Grid1";
        for (int row = 0; row < 2; ++row) {
            cairo_set_source_surface(context.get(), cell.get(), ((odd + row) % 2) * size, row * size);
            cairo_paint(context.get());
        }
    }
    if (!tile) throw ArtError("GameElement.pictures", "has no Grid0 and Grid1");
    // The pattern holds its own reference to the surface, so the tile may go at the end of this
    // function.
    CairoPattern pattern(cairo_pattern_create_for_surface(tile.get()));
    cairo_pattern_set_extend(pattern.get(), CAIRO_EXTEND_REPEAT);
    return pattern;
}

// The dark outline comes first and the white letters over it, so that names stay readable on any
// floor. The stroke must preserve the path, or nothing would be left to fill.
void DrawName(cairo_t* context, const Item& item) {
    cairo_move_to(context, item.x, item.y + item.height + NameHeight - 5);
    cairo_text_path(context, item.entry->name.c_str());
    cairo_set_source_rgba(context, 0, 0, 0, 0.75);
    cairo_set_line_width(context, 3);
    cairo_stroke_preserve(context);
    cairo_set_source_rgb(context, 1, 1, 1);
    cairo_fill(context);
}

}  // namespace

void WriteSheet(const Manifest& manifest, DrawingReader& drawings, const std::vector<std::string>& words,
                const std::filesystem::path& file) {
    std::vector<Item> items;
    double x = Gap, y = Gap, rowHeight = 0;
    for (const auto& entry : manifest.Pictures()) {
        const bool wanted = words.empty() || std::any_of(words.begin(), words.end(), [&](const std::string& word) {
                                return entry.name.find(word) != std::string::npos;
                            });
        if (!wanted) continue;
        const Picture picture = DrawEntry(entry, drawings, manifest.Scale()).picture;
        // A picture of 1200 by 300 gets 600 / 1200 = 0.5 and is shown as 600 by 150. The limit of
        // 1 keeps small ones from being enlarged.
        const double factor = std::min(1.0, double(MostOnSheet) / std::max(picture.width, picture.height));
        Item item{&entry, MakeSurface(picture), picture.width * factor, picture.height * factor, factor};
        // About 7.5 pixels a letter: a name of 20 letters reserves 150 pixels even under a narrow
        // picture, so that neighbouring names don't run together.
        const double column = std::max(item.width, entry.name.size() * 7.5);
        // With pictures 600 wide, the second ends at 1248 with its gap, and a third would need
        // 1864, so it starts a new row.
        if (x + column + Gap > SheetWidth) {
            x = Gap;
            y += rowHeight + NameHeight + Gap;
            rowHeight = 0;
        }
        item.x = x;
        item.y = y;
        x += column + Gap;
        rowHeight = std::max(rowHeight, item.height);
        items.push_back(std::move(item));
    }
    if (items.empty()) throw ArtError(manifest.Family(), "has no such picture");

    // y is still the top of the last row, so that row's height and name are added here.
    const CairoSurface sheet(
        cairo_image_surface_create(CAIRO_FORMAT_ARGB32, SheetWidth, int(y + rowHeight + NameHeight + Gap)));
    const CairoContext owned(cairo_create(sheet.get()));
    cairo_t* const context = owned.get();
    cairo_set_source(context, MakeFloor(manifest, drawings).get());
    cairo_paint(context);
    cairo_select_font_face(context, "Quicksand", CAIRO_FONT_SLANT_NORMAL, CAIRO_FONT_WEIGHT_BOLD);
    cairo_set_font_size(context, 13);
    for (const auto& item : items) {
        // The scale must be undone before DrawName, which works in the sheet's own pixels.
        cairo_save(context);
        cairo_translate(context, item.x, item.y);
        cairo_scale(context, item.factor, item.factor);
        cairo_set_source_surface(context, item.surface.get(), 0, 0);
        cairo_paint(context);
        cairo_restore(context);
        DrawName(context, item);
    }
    const cairo_status_t status = cairo_surface_write_to_png(sheet.get(), file.c_str());
    if (status != CAIRO_STATUS_SUCCESS) throw ArtError(file, cairo_status_to_string(status));
}
