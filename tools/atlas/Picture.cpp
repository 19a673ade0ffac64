/*
 * Draws SVG text into pixels with straight alpha and turns pixels into smaller twins, bordered
 * copies on a page, and PNG or WebP files. DrawSvg renders into a Cairo surface, from which
 * StraightAlpha takes the colours, letting SpreadColour carry them into transparent pixels nearby.
 * PlaceWithBorder copies the colour of such pixels too, so it reaches the page that WriteWebp
 * compresses. Failures are thrown as ArtError, while smart pointers release the library objects.
 */
#include "Picture.h"

#include <algorithm>
#include <cmath>
#include <fstream>
#include <memory>

#include <librsvg/rsvg.h>
#include <png.h>
#include <webp/encode.h>

#include "Cairo.h"
#include "Drawing.h"

namespace {

struct ReleaseDrawing {
    void operator()(RsvgHandle* handle) const { g_object_unref(handle); }
};

// Takes over the error: its text is copied before it is freed, and the caller's pointer must not
// be used afterwards. A null error gives the fallback text.
std::string TakeMessage(GError* error) {
    std::string message = error ? error->message : "can't be drawn";
    g_clear_error(&error);
    return message;
}

// Gives transparent pixels beside visible ones their colour: filtering with straight alpha mixes it in.
void SpreadColour(Picture& picture, int rounds) {
    std::vector<uint8_t> filled(size_t(picture.width) * picture.height);
    for (size_t i = 0; i < filled.size(); ++i) filled[i] = picture.pixels[i * 4 + 3] > 0;
    for (int round = 0; round < rounds; ++round) {
        // New pixels are marked in a copy, so they become sources only in the next round and a
        // round reaches one pixel further, whatever the scanning order. Their alpha stays 0.
        auto next = filled;
        for (int y = 0; y < picture.height; ++y) {
            for (int x = 0; x < picture.width; ++x) {
                if (filled[size_t(y) * picture.width + x]) continue;
                int sum[3] = {}, count = 0;
                for (int ny = std::max(y - 1, 0); ny <= std::min(y + 1, picture.height - 1); ++ny) {
                    for (int nx = std::max(x - 1, 0); nx <= std::min(x + 1, picture.width - 1); ++nx) {
                        if (!filled[size_t(ny) * picture.width + nx]) continue;
                        for (int c = 0; c < 3; ++c) sum[c] += picture.At(nx, ny)[c];
                        ++count;
                    }
                }
                if (count == 0) continue;
                for (int c = 0; c < 3; ++c) picture.At(x, y)[c] = uint8_t(sum[c] / count);
                next[size_t(y) * picture.width + x] = 1;
            }
        }
        filled = std::move(next);
    }
}

Picture StraightAlpha(cairo_surface_t* surface) {
    // Cairo may hold back drawing until the flush, which must therefore precede reading the
    // pixels.
    cairo_surface_flush(surface);
    Picture picture(cairo_image_surface_get_width(surface), cairo_image_surface_get_height(surface));
    const uint8_t* data = cairo_image_surface_get_data(surface);
    const int stride = cairo_image_surface_get_stride(surface);
    for (int y = 0; y < picture.height; ++y) {
        // Rows are stride bytes apart, which can be more than width * 4. A pixel is a 32-bit
        // number in the machine's byte order, so channels are taken by shifts and not by byte
        // position.
        const auto* row = reinterpret_cast<const uint32_t*>(data + size_t(y) * stride);
        for (int x = 0; x < picture.width; ++x) {
            const uint32_t argb = row[x], alpha = argb >> 24;
            if (alpha == 0) continue;
            uint8_t* pixel = picture.At(x, y);
            for (int c = 0; c < 3; ++c) {
                const uint32_t premultiplied = (argb >> (16 - 8 * c)) & 0xff;
                // Half of alpha is added to round to the nearest: 64 at alpha 128 gives (16320 +
                // 64) / 128 = 128. The zero alpha skipped above would divide by zero.
                pixel[c] = uint8_t(std::min(255u, (premultiplied * 255 + alpha / 2) / alpha));
            }
            pixel[3] = uint8_t(alpha);
        }
    }
    SpreadColour(picture, 2);
    return picture;
}

}  // namespace

DrawnPicture DrawSvg(const std::filesystem::path& file, const std::string& svg, double scale) {
    GError* error = nullptr;
    const std::unique_ptr<RsvgHandle, ReleaseDrawing> handle(
        rsvg_handle_new_from_data(reinterpret_cast<const guint8*>(svg.data()), svg.size(), &error));
    if (!handle) throw ArtError(file, TakeMessage(error));

    DrawnPicture drawn;
    if (!rsvg_handle_get_intrinsic_size_in_pixels(handle.get(), &drawn.width, &drawn.height) || drawn.width <= 0 ||
        drawn.height <= 0)
        throw ArtError(file, "the <svg> needs a width and a height");

    // A width of 10.3 at scale 2 gives 21 pixels, while drawn.width stays 10.3: the logical size
    // is neither scaled nor rounded.
    const int width = int(std::lround(drawn.width * scale)), height = int(std::lround(drawn.height * scale));
    const CairoSurface surface(cairo_image_surface_create(CAIRO_FORMAT_ARGB32, width, height));
    const CairoContext context(cairo_create(surface.get()));
    const RsvgRectangle viewport{0, 0, double(width), double(height)};
    if (!rsvg_handle_render_document(handle.get(), context.get(), &viewport, &error))
        throw ArtError(file, TakeMessage(error));
    // A surface that couldn't be created passes its error on to the context, where errors stay, so
    // this one check covers creation as well as drawing.
    if (cairo_status(context.get()) != CAIRO_STATUS_SUCCESS)
        throw ArtError(file, cairo_status_to_string(cairo_status(context.get())));

    drawn.picture = StraightAlpha(surface.get());
    const auto& pixels = drawn.picture.pixels;
    bool visible = false;
    for (size_t i = 3; i < pixels.size() && !visible; i += 4) visible = pixels[i] > 0;
    if (!visible) throw ArtError(file, "nothing of it can be seen");
    return drawn;
}

// Halves the size, rounding up, so a width of 5 gives 3 and the last column reads the edge pixels
// twice. The Atlas constructor gives the twin the original's logical size, so it only has fewer
// pixels for it.
Picture AdditiveTwin(const Picture& picture) {
    Picture twin((picture.width + 1) / 2, (picture.height + 1) / 2);
    for (int y = 0; y < twin.height; ++y) {
        for (int x = 0; x < twin.width; ++x) {
            // The mean of four pixels, each counting by its alpha.
            int colour[3] = {}, alpha = 0;
            for (int corner = 0; corner < 4; ++corner) {
                const uint8_t* from = picture.At(std::min(x * 2 + corner % 2, picture.width - 1),
                                                 std::min(y * 2 + corner / 2, picture.height - 1));
                for (int c = 0; c < 3; ++c) colour[c] += from[c] * from[3];
                alpha += from[3];
            }
            uint8_t* to = twin.At(x, y);
            to[3] = uint8_t(alpha / 4);
            // Moves the mean halfway to white: 101 becomes 178. A block without alpha becomes pure
            // white.
            for (int c = 0; c < 3; ++c) to[c] = uint8_t(((alpha ? colour[c] / alpha : 255) + 255) / 2);
        }
    }
    return twin;
}

// Places outside the picture take the nearest edge pixel: with 10 columns and a border of 2,
// columns -2 and -1 repeat column 0, and 10 and 11 repeat column 9. The picture must not be empty,
// and the target needs room for the border, which Atlas::Place leaves.
void PlaceWithBorder(const Picture& from, Picture& to, int x, int y, int border) {
    for (int row = -border; row < from.height + border; ++row) {
        for (int column = -border; column < from.width + border; ++column) {
            const uint8_t* source = from.At(std::clamp(column, 0, from.width - 1), std::clamp(row, 0, from.height - 1));
            std::copy_n(source, 4, to.At(x + column, y + row));
        }
    }
}

void WritePng(const std::filesystem::path& file, const Picture& picture) {
    png_image image{};
    image.version = PNG_IMAGE_VERSION;
    image.width = png_uint_32(picture.width);
    image.height = png_uint_32(picture.height);
    image.format = PNG_FORMAT_RGBA;
    image.flags = PNG_IMAGE_FLAG_FAST;
    if (!png_image_write_to_file(&image, file.c_str(), 0, picture.pixels.data(), 0, nullptr))
        throw ArtError(file, image.message);
}

void WriteWebp(const std::filesystem::path& file, const Picture& picture) {
    constexpr float Quality = 90;
    WebPConfig config;
    WebPMemoryWriter written;
    WebPMemoryWriterInit(&written);
    const std::unique_ptr<WebPMemoryWriter, void (*)(WebPMemoryWriter*)> releaseWritten(&written,
                                                                                        WebPMemoryWriterClear);
    WebPPicture source;
    if (!WebPConfigPreset(&config, WEBP_PRESET_DRAWING, Quality) || !WebPPictureInit(&source))
        throw ArtError(file, "can't be compressed");
    config.method = 3;
    config.use_sharp_yuv = 1;  // red lines on green stay red
    config.exact = 1;          // transparent pixels keep the colour that was spread into them
    source.width = picture.width;
    source.height = picture.height;
    source.writer = WebPMemoryWrite;
    source.custom_ptr = &written;
    // Only a picture that WebPPictureInit has filled in may be freed, so this comes after that
    // check.
    const std::unique_ptr<WebPPicture, void (*)(WebPPicture*)> releaseSource(&source, WebPPictureFree);
    if (!WebPPictureImportRGBA(&source, picture.pixels.data(), picture.width * 4) || !WebPEncode(&config, &source))
        throw ArtError(file, "can't be compressed");
    // Opened after encoding, so a failed compression leaves an existing file as it was.
    std::ofstream stream(file, std::ios::binary);
    stream.write(reinterpret_cast<const char*>(written.mem), std::streamsize(written.size));
    if (!stream.flush()) throw ArtError(file, "can't be written");
}
