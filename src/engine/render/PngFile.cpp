/*
 * Reads and writes pictures as RGBA bytes through libpng's simplified interface. Image holds the
 * libpng state for one call and frees it on leaving, also when an error is thrown.
 */
#include "engine/render/PngFile.h"

#include <png.h>

#include "engine/base/Errors.h"

namespace engine {

namespace {

// The largest side that a texture may have on every phone we run on.
constexpr uint32_t LargestSide = 8192;

struct Image {
    png_image png{};
    Image() { png.version = PNG_IMAGE_VERSION; }
    ~Image() { png_image_free(&png); }
    Image(const Image&) = delete;

    // Reads just the header, so the size is known and checked before memory for the pixels is
    // taken.
    void Open(const std::filesystem::path& file) {
        if (!png_image_begin_read_from_file(&png, file.c_str())) Fail(file);
        if (png.width > LargestSide || png.height > LargestSide) throw Error(file.string() + ": picture too large");
    }
    [[noreturn]] void Fail(const std::filesystem::path& file) { throw Error(file.string() + ": " + png.message); }
};

}  // namespace

Pixels ReadPng(const std::filesystem::path& file) {
    Image image;
    image.Open(file);
    // Has to come before PNG_IMAGE_SIZE, which counts the bytes by the format: 4 a pixel here, so
    // 100 by 50 gives 20000.
    image.png.format = PNG_FORMAT_RGBA;
    Pixels pixels{static_cast<int>(image.png.width), static_cast<int>(image.png.height), {}};
    pixels.Bytes.resize(PNG_IMAGE_SIZE(image.png));
    // A row stride of 0 means rows without gaps.
    if (!png_image_finish_read(&image.png, nullptr, pixels.Bytes.data(), 0, nullptr)) image.Fail(file);
    return pixels;
}

std::pair<int, int> ReadPngSize(const std::filesystem::path& file) {
    Image image;
    image.Open(file);
    return {static_cast<int>(image.png.width), static_cast<int>(image.png.height)};
}

void WritePng(const std::filesystem::path& file, const Pixels& pixels) {
    Image image;
    image.png.width = pixels.Width;
    image.png.height = pixels.Height;
    image.png.format = PNG_FORMAT_RGBA;
    // Packs less tightly to write faster.
    image.png.flags = PNG_IMAGE_FLAG_FAST;
    if (!png_image_write_to_file(&image.png, file.c_str(), 0, pixels.Bytes.data(), 0, nullptr)) image.Fail(file);
}

}  // namespace engine
