/*
 * Turns encoded pictures into rows of RGBA pixels, four bytes each without gaps, and such pixels
 * back into JPEG or PNG files. DecodePicture has the file checked first, then picks a decoder by
 * its leading bytes; each decoder learns the size, lets MakePixels refuse or allocate it, and has
 * its library fill that buffer. The PNG reader and the JPEG codec leave by a long jump on failure,
 * so their risky calls sit in small functions that return false, and the callers then release the
 * codec and throw.
 */
#include "engine/services/Picture.h"

#include <csetjmp>
#include <cstdio>
#include <cstring>
#include <memory>

#include <gif_lib.h>
#include <jpeglib.h>
#include <png.h>
#include <webp/decode.h>

#include "engine/base/Errors.h"
#include "engine/services/PictureFile.h"

namespace engine {

namespace {

// Tests the sides before it allocates: 8192 x 8192 already takes 268435456 bytes. The zeros stand
// for transparent black, and ReadGifFrame relies on them wherever it writes nothing.
void MakePixels(Pixels& picture, int64_t width, int64_t height, int longestSide) {
    if (width <= 0 || height <= 0 || width > longestSide || height > longestSide)
        throw Error("a picture of " + std::to_string(width) + " x " + std::to_string(height) + " isn't read");
    picture.Width = static_cast<int>(width);
    picture.Height = static_cast<int>(height);
    picture.Bytes.assign(static_cast<size_t>(width * height) * 4, 0);
}

// The encoders read Width * Height * 4 bytes without asking again, so the buffer must have just
// that size.
void CheckPixels(const Pixels& picture) {
    if (picture.Empty() || picture.Bytes.size() != static_cast<size_t>(picture.Width) * picture.Height * 4)
        throw Error("the picture has no pixels");
}

// The library calls this once it knows the header and before the first row. The settings bring
// every kind of PNG to 8-bit RGBA, which is what the buffer has room for: palettes and small greys
// are expanded, 16 bits scaled to 8, and alpha 255 is added where the file has none. They must all
// be made before png_read_update_info, which puts them into effect.
void ExpectPixels(png_struct* png, png_info* info) {
    png_set_expand(png);
    png_set_scale_16(png);
    png_set_gray_to_rgb(png);
    png_set_add_alpha(png, 255, PNG_FILLER_AFTER);
    png_set_interlace_handling(png);
    png_read_update_info(png, info);
}

void TakePngRow(png_struct* png, uint8_t* row, uint32_t y, int) {
    Pixels& picture = *static_cast<Pixels*>(png_get_progressive_ptr(png));
    // An interlaced picture brings its rows in several passes; null means that this pass changes
    // nothing in the row, and combining keeps the pixels of earlier passes. With a width of 100,
    // row 3 begins at byte 1200.
    if (row != nullptr) png_progressive_combine_row(png, &picture.Bytes[size_t{4} * y * picture.Width], row);
}

// The file is handed over as if it came piece by piece: then the library stops at the last row, whatever is packed
// behind it. It reports failures by a long jump, which must not pass over objects.
bool ReadPngRows(png_struct* png, png_info* info, std::string_view bytes, Pixels& picture) {
    if (setjmp(png_jmpbuf(png)) != 0) return false;
    png_set_progressive_read_fn(png, &picture, ExpectPixels, TakePngRow, nullptr);
    png_process_data(png, info, reinterpret_cast<uint8_t*>(const_cast<char*>(bytes.data())), bytes.size());
    return true;
}

Pixels DecodePng(std::string_view bytes, int longestSide) {
    // The size comes from the header before the library is set up, so MakePixels can throw while
    // there is nothing to release, and the buffer stays in place while rows arrive.
    const auto [width, height] = ReadPictureSize(bytes);
    Pixels picture;
    MakePixels(picture, width, height, longestSide);
    const auto fail = [](png_struct* png, const char*) { png_longjmp(png, 1); };
    png_struct* png = png_create_read_struct(PNG_LIBPNG_VER_STRING, nullptr, fail, [](png_struct*, const char*) {});
    png_info* info = png_create_info_struct(png);
    // Where the library can't create its reader, png is null; creating the info then gives null
    // too, and the destroy call accepts both.
    const bool isRead = info != nullptr && ReadPngRows(png, info, bytes, picture);
    png_destroy_read_struct(&png, &info, nullptr);
    if (!isRead) throw Error("unreadable PNG");
    return picture;
}

Pixels DecodeWebp(std::string_view bytes, int longestSide) {
    const auto* data = reinterpret_cast<const uint8_t*>(bytes.data());
    int width = 0, height = 0;
    if (!WebPGetInfo(data, bytes.size(), &width, &height)) throw Error("unreadable WebP");
    Pixels picture;
    MakePixels(picture, width, height, longestSide);
    if (WebPDecodeRGBAInto(data, bytes.size(), picture.Bytes.data(), picture.Bytes.size(), width * 4) == nullptr)
        throw Error("unreadable WebP");
    return picture;
}

// The JPEG library reports failures in the same way: the functions below that call it keep their objects outside of its
// reach.
struct JpegFailure {
    // Must stay the first member: error_exit gets just a pointer to the manager and casts it back
    // to the whole JpegFailure.
    jpeg_error_mgr manager;
    std::jmp_buf jump;
    char message[JMSG_LENGTH_MAX];

    // Comes before the codec is created, which keeps the error manager it finds. The library's own
    // error_exit would end the program, and its output_message would print warnings to stderr.
    void Install(jpeg_error_mgr*& place) {
        place = jpeg_std_error(&manager);
        manager.error_exit = [](j_common_ptr codec) {
            auto* failure = reinterpret_cast<JpegFailure*>(codec->err);
            codec->err->format_message(codec, failure->message);
            std::longjmp(failure->jump, 1);
        };
        manager.output_message = [](j_common_ptr) {};
    }
};

bool StartJpeg(jpeg_decompress_struct& codec, JpegFailure& failure, std::string_view bytes) {
    if (setjmp(failure.jump) != 0) return false;
    jpeg_mem_src(&codec, reinterpret_cast<const unsigned char*>(bytes.data()), bytes.size());
    jpeg_read_header(&codec, TRUE);
    // Has to follow jpeg_read_header, which sets a default here. The library fills the fourth byte
    // with 255, so the pixels come out opaque.
    codec.out_color_space = JCS_EXT_RGBA;
    return true;
}

bool ReadJpegRows(jpeg_decompress_struct& codec, JpegFailure& failure, uint8_t* pixels) {
    // Each function that calls the library sets the jump anew, because a jump into a function that
    // has already returned is undefined.
    if (setjmp(failure.jump) != 0) return false;
    jpeg_start_decompress(&codec);
    while (codec.output_scanline < codec.output_height) {
        JSAMPROW row = pixels + static_cast<size_t>(codec.output_scanline) * codec.output_width * 4;
        jpeg_read_scanlines(&codec, &row, 1);
    }
    return true;
}

Pixels DecodeJpeg(std::string_view bytes, int longestSide) {
    JpegFailure failure;
    jpeg_decompress_struct codec{};
    failure.Install(codec.err);
    jpeg_create_decompress(&codec);
    const std::unique_ptr<jpeg_decompress_struct, void (*)(jpeg_decompress_struct*)> release(&codec,
                                                                                             jpeg_destroy_decompress);
    Pixels picture;
    if (!StartJpeg(codec, failure, bytes)) throw Error(std::string("unreadable JPEG: ") + failure.message);
    // The size is known between the two steps, and here MakePixels may throw, as no long jump is
    // under way and release destroys the codec. No scaling is asked for, so the output has the
    // same size as the image.
    MakePixels(picture, codec.image_width, codec.image_height, longestSide);
    if (!ReadJpegRows(codec, failure, picture.Bytes.data()))
        throw Error(std::string("unreadable JPEG: ") + failure.message);
    return picture;
}

bool WriteJpeg(jpeg_compress_struct& codec, JpegFailure& failure, const Pixels& picture, int quality,
               unsigned char*& bytes, unsigned long& size) {
    if (setjmp(failure.jump) != 0) return false;
    jpeg_mem_dest(&codec, &bytes, &size);
    codec.image_width = picture.Width;
    codec.image_height = picture.Height;
    codec.input_components = 4;
    // A JPEG has no alpha, so the fourth byte is skipped and a transparent pixel shows whatever
    // colour it holds, black where that is zero.
    codec.in_color_space = JCS_EXT_RGBX;
    // The defaults depend on the input colour space and set a quality of their own, so this call
    // stands after the one and before the other.
    jpeg_set_defaults(&codec);
    jpeg_set_quality(&codec, quality, TRUE);
    jpeg_start_compress(&codec, TRUE);
    while (codec.next_scanline < codec.image_height) {
        const uint8_t* pixels = picture.Bytes.data() + static_cast<size_t>(codec.next_scanline) * picture.Width * 4;
        JSAMPROW row = const_cast<JSAMPROW>(pixels);
        jpeg_write_scanlines(&codec, &row, 1);
    }
    jpeg_finish_compress(&codec);
    return true;
}

using Gif = std::unique_ptr<GifFileType, decltype([](GifFileType* gif) { DGifCloseFile(gif, nullptr); })>;

// GifErrorString gives null for a code it doesn't know, and a string can't be made from null.
[[noreturn]] void FailGif(int code) {
    const char* reason = GifErrorString(code);
    throw Error(std::string("unreadable GIF: ") + (reason == nullptr ? "broken data" : reason));
}

// UserData points to the view that DecodeGif holds, and each read shortens it from the front. With
// 3 bytes left and 10 wanted it gives 3, which the library takes as a failed read.
int ReadGifBytes(GifFileType* gif, GifByteType* target, int count) {
    auto& rest = *static_cast<std::string_view*>(gif->UserData);
    const size_t length = std::min(rest.size(), static_cast<size_t>(count));
    std::memcpy(target, rest.data(), length);
    rest.remove_prefix(length);
    return static_cast<int>(length);
}

// Reads an extension; answers the transparent colour where it names one.
void ReadGifExtension(GifFileType* gif, int& transparent) {
    int code = 0;
    GifByteType* block = nullptr;
    if (DGifGetExtension(gif, &code, &block) == GIF_ERROR) FailGif(gif->Error);
    while (block != nullptr) {
        GraphicsControlBlock control;
        // The first byte of a block is its length and the data follow. A control block without a
        // transparent colour yields NO_TRANSPARENT_COLOR, so it also cancels the one before.
        if (code == GRAPHICS_EXT_FUNC_CODE && DGifExtensionToGCB(block[0], block + 1, &control) == GIF_OK)
            transparent = control.TransparentColor;
        if (DGifGetExtensionNext(gif, &block) == GIF_ERROR) FailGif(gif->Error);
    }
}

void ReadGifFrame(GifFileType* gif, int transparent, Pixels& picture) {
    const GifImageDesc& frame = gif->Image;
    const ColorMapObject* colours = frame.ColorMap != nullptr ? frame.ColorMap : gif->SColorMap;
    if (colours == nullptr || frame.Width <= 0 || frame.Height <= 0)
        throw Error("unreadable GIF: no colours or no size");
    struct Pass {
        int first, step;
    };
    // An interlaced frame stores its rows in four passes. With 10 rows they come as 0, 8, then 4,
    // then 2, 6, then 1, 3, 5, 7, 9.
    static constexpr Pass Interlaced[] = {{0, 8}, {4, 8}, {2, 4}, {1, 2}};
    static constexpr Pass Plain[] = {{0, 1}};
    std::vector<GifPixelType> line(static_cast<size_t>(frame.Width));
    for (const Pass pass : frame.Interlace ? std::span<const Pass>(Interlaced) : std::span<const Pass>(Plain)) {
        for (int row = pass.first; row < frame.Height; row += pass.step) {
            // Rows outside the picture are read too, since the data can only be unpacked in
            // sequence; they are dropped afterwards.
            if (DGifGetLine(gif, line.data(), frame.Width) == GIF_ERROR) FailGif(gif->Error);
            const int y = frame.Top + row;
            if (y < 0 || y >= picture.Height) continue;
            for (int column = 0; column < frame.Width; ++column) {
                const int x = frame.Left + column, colour = line[column];
                // A frame may reach beyond the picture, and a colour number beyond its table; both
                // are left out, as either would index past the end. Such pixels stay transparent.
                if (x < 0 || x >= picture.Width || colour == transparent || colour >= colours->ColorCount) continue;
                const GifColorType& value = colours->Colors[colour];
                uint8_t* pixel = &picture.Bytes[(static_cast<size_t>(y) * picture.Width + x) * 4];
                pixel[0] = value.Red;
                pixel[1] = value.Green;
                pixel[2] = value.Blue;
                pixel[3] = 255;
            }
        }
    }
}

Pixels DecodeGif(std::string_view bytes, int longestSide) {
    int error = 0;
    const Gif gif(DGifOpen(&bytes, ReadGifBytes, &error));
    if (!gif) FailGif(error);
    Pixels picture;
    MakePixels(picture, gif->SWidth, gif->SHeight, longestSide);
    // The control block stands ahead of its frame, so the transparent colour is kept across
    // records until the first frame is read.
    int transparent = NO_TRANSPARENT_COLOR;
    while (true) {
        GifRecordType record = UNDEFINED_RECORD_TYPE;
        if (DGifGetRecordType(gif.get(), &record) == GIF_ERROR) FailGif(gif->Error);
        if (record == EXTENSION_RECORD_TYPE) {
            ReadGifExtension(gif.get(), transparent);
        } else if (record == IMAGE_DESC_RECORD_TYPE) {
            if (DGifGetImageDesc(gif.get()) == GIF_ERROR) FailGif(gif->Error);
            ReadGifFrame(gif.get(), transparent, picture);
            return picture;
        } else {
            throw Error("unreadable GIF: no frame");
        }
    }
}

}  // namespace

Pixels DecodePicture(std::string_view bytes, int longestSide) {
    CheckPicture(bytes, longestSide);
    const std::string type = PictureType(bytes);
    if (type == "image/png") return DecodePng(bytes, longestSide);
    if (type == "image/webp") return DecodeWebp(bytes, longestSide);
    if (type == "image/jpeg") return DecodeJpeg(bytes, longestSide);
    // CheckPicture has already thrown for unknown types, so only a GIF is left.
    return DecodeGif(bytes, longestSide);
}

std::string EncodeJpeg(const Pixels& picture, int quality) {
    CheckPixels(picture);
    JpegFailure failure;
    jpeg_compress_struct codec{};
    failure.Install(codec.err);
    jpeg_create_compress(&codec);
    unsigned char* bytes = nullptr;
    unsigned long size = 0;
    const bool written = WriteJpeg(codec, failure, picture, quality, bytes, size);
    jpeg_destroy_compress(&codec);
    // The library got this memory from malloc and leaves it to the caller. The string returned
    // below is copied from it before release frees it.
    const std::unique_ptr<unsigned char, decltype(&std::free)> release(bytes, std::free);
    if (!written) throw Error(std::string("can't write a JPEG: ") + failure.message);
    return {reinterpret_cast<const char*>(bytes), size};
}

std::string EncodePng(const Pixels& picture) {
    CheckPixels(picture);
    png_image image{};
    image.version = PNG_IMAGE_VERSION;
    image.width = picture.Width;
    image.height = picture.Height;
    image.format = PNG_FORMAT_RGBA;
    // This is an upper bound for the file. The write call sets size to the length really used, and
    // the string is cut to that.
    png_alloc_size_t size = PNG_IMAGE_PNG_SIZE_MAX(image);
    std::string bytes(size, '\0');
    if (png_image_write_to_memory(&image, bytes.data(), &size, 0, picture.Bytes.data(), 0, nullptr) == 0)
        throw Error(std::string("can't write a PNG: ") + image.message);
    bytes.resize(size);
    return bytes;
}

}  // namespace engine
