/*
 * Checks gzip, Base64 and MD5, and the reading and writing of pictures. Small pictures come from
 * encoded text or from Gradient, are decoded to four bytes a pixel, and are compared through
 * PixelAt. The later tests turn to bad input: headers that promise too much, changed bytes and cut
 * files. For those the rule is that the codec throws Error, so any other exception fails the test.
 */
#include <gtest/gtest.h>

#include "engine/base/Errors.h"
#include "engine/services/Codec.h"
#include "engine/services/Picture.h"
#include "engine/services/PictureFile.h"

using namespace engine;

namespace {

// Two by two pixels, interlaced, on a canvas of 3 x 2 from column 1 on; one pixel is transparent.
std::string SmallGif() {
    return Codec::FromBase64("R0lGODlhAwACAPEAAP8AAAD/AAAA/wAAACH5BAEAAAMALAEAAAACAAIAQAIDRKgVADs=");
}

// Four by two pixels of red, the right half of them half transparent.
std::string SmallWebp() {
    return Codec::FromBase64(
        "UklGRmQAAABXRUJQVlA4WAoAAAAQAAAAAwAAAQAAQUxQSAkAAAAA//+AgP//"
        "gIAAVlA4IDQAAAAwAgCdASoEAAIAAMASJaACdLoB+AH4AARoAAD+"
        "+iGX/3easNN39a3/9aOfron+tHP/WVgA");
}

std::vector<int> PixelAt(const Pixels& picture, int x, int y) {
    // Rows follow each other without gaps, four bytes a pixel. The cast comes first so that the
    // product is computed in size_t.
    const uint8_t* pixel = &picture.Bytes[(static_cast<size_t>(y) * picture.Width + x) * 4];
    return {pixel, pixel + 4};
}

// Red grows with x and green with y by 4 a step, so a width or height above 64 would wrap in the
// byte. The widest used here ends at 39 * 4 = 156.
Pixels Gradient(int width, int height) {
    Pixels picture{width, height, {}};
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x)
            for (const int value : {x * 4, y * 4, 128, 255}) picture.Bytes.push_back(static_cast<uint8_t>(value));
    return picture;
}

// Any change of the bytes gives a picture or an exception, never a crash.
void ReadDamaged(const std::string& bytes) {
    for (size_t i = 0; i < bytes.size(); ++i) {
        // Flips the lowest bit, the highest bit and then all bits of one byte, each time on a
        // fresh copy.
        for (const int change : {0x01, 0x80, 0xFF}) {
            std::string damaged = bytes;
            damaged[i] = static_cast<char>(damaged[i] ^ change);
            try {
                DecodePicture(damaged, 256);
            } catch (const Error&) {
            }
        }
        try {
            // Also tries every shorter beginning of the file, from no bytes up to all but the
            // last.
            DecodePicture(std::string_view(bytes).substr(0, i), 256);
        } catch (const Error&) {
        }
    }
}

}  // namespace

TEST(Codec, GzipComesBackAndIsCapped) {
    std::string bytes = "text with \xE4\xB8\xAD and a zero";
    // Added separately, because a string built from a literal would stop at the zero.
    bytes += '\0';
    EXPECT_EQ(Codec::Gunzip(Codec::Gzip(bytes)), bytes);
    EXPECT_EQ(Codec::Gunzip(Codec::Gzip("")), "");
    // Two gzip streams in a row are read as one text.
    EXPECT_EQ(Codec::Gunzip(Codec::Gzip("one ") + Codec::Gzip("two")), "one two");
    const std::string bomb = Codec::Gzip(std::string(1 << 20, 'a'));
    // The limit is inclusive: 1048576 bytes pass under a limit of 1048576 and fail under one less.
    EXPECT_EQ(Codec::Gunzip(bomb, 1 << 20).size(), size_t{1} << 20);
    EXPECT_THROW(Codec::Gunzip(bomb, (1 << 20) - 1), Error);
    // Without its last byte the stream's closing part is incomplete, which must count as an error
    // even though the data is there.
    EXPECT_THROW(Codec::Gunzip(bomb.substr(0, bomb.size() - 1)), Error);
    EXPECT_THROW(Codec::Gunzip("plain text"), Error);
    EXPECT_THROW(Codec::Gunzip(""), Error);
}

TEST(Codec, Base64AndMd5) {
    for (const auto& [bytes, text] :
         {std::pair("", ""), {"f", "Zg=="}, {"fo", "Zm8="}, {"foo", "Zm9v"}, {"\xFB\xFF", "+/8="}}) {
        EXPECT_EQ(Codec::ToBase64(bytes), text);
        EXPECT_EQ(Codec::FromBase64(text), bytes);
    }
    // White space between the letters is skipped, while the forms below fail: wrong length or
    // padding, text after the padding, and foreign characters.
    EXPECT_EQ(Codec::FromBase64(" Zm\r\n9v\n"), "foo");
    for (const char* text : {"Z", "Zg=", "Z===", "Zg==Zg==", "Z*==", "=Zm9", "Zm9v\xFFmm="})
        EXPECT_THROW(Codec::FromBase64(text), Error) << text;
    EXPECT_EQ(Codec::Md5(""), "d41d8cd98f00b204e9800998ecf8427e");
    EXPECT_EQ(Codec::Md5("abc"), "900150983cd24fb0d6963f7d28e17f72");
}

TEST(Picture, PngKeepsEveryPixelAndJpegNearly) {
    Pixels picture = Gradient(40, 20);
    // Makes the first pixel almost transparent, so the PNG check covers alpha as well. The JPEG is
    // judged at (30, 10), which is opaque, within 8 of each channel.
    picture.Bytes[3] = 7;
    const Pixels png = DecodePicture(EncodePng(picture));
    EXPECT_EQ(png.Width, 40);
    EXPECT_EQ(png.Bytes, picture.Bytes);
    const Pixels jpeg = DecodePicture(EncodeJpeg(picture));
    ASSERT_EQ(jpeg.Bytes.size(), picture.Bytes.size());
    for (int channel = 0; channel < 4; ++channel)
        EXPECT_NEAR(PixelAt(jpeg, 30, 10)[channel], PixelAt(picture, 30, 10)[channel], 8);
    // The limit is on the side length: 40 pixels of width do not fit into 39.
    EXPECT_THROW(DecodePicture(EncodePng(picture), 39), Error);
    EXPECT_THROW(DecodePicture(EncodeJpeg(picture), 39), Error);
    EXPECT_THROW(EncodeJpeg(Pixels()), Error);
}

TEST(Picture, ReadsTheFirstFrameOfAGif) {
    const Pixels picture = DecodePicture(SmallGif());
    ASSERT_EQ(picture.Width, 3);
    ASSERT_EQ(picture.Height, 2);
    // Column 0 lies outside the frame, so it stays transparent. The pixel at (2, 1) is inside it
    // and is the transparent one.
    EXPECT_EQ(PixelAt(picture, 0, 0), (std::vector<int>{0, 0, 0, 0}));
    EXPECT_EQ(PixelAt(picture, 1, 0), (std::vector<int>{255, 0, 0, 255}));
    EXPECT_EQ(PixelAt(picture, 2, 0), (std::vector<int>{0, 255, 0, 255}));
    EXPECT_EQ(PixelAt(picture, 1, 1), (std::vector<int>{0, 0, 255, 255}));
    EXPECT_EQ(PixelAt(picture, 2, 1), (std::vector<int>{0, 0, 0, 0}));
}

TEST(Picture, ReadsWebpWithItsTransparency) {
    const Pixels picture = DecodePicture(SmallWebp());
    // The size is found from the first PictureHeadSize bytes, without decoding the picture.
    EXPECT_EQ(ReadPictureSize(SmallWebp().substr(0, PictureHeadSize)), std::pair(4, 2));
    ASSERT_EQ(picture.Bytes.size(), 4u * 2 * 4);
    // The colors are stored with loss, so green comes back as 1 instead of 0.
    EXPECT_EQ(PixelAt(picture, 0, 0), (std::vector<int>{255, 1, 0, 255}));
    EXPECT_EQ(PixelAt(picture, 3, 1), (std::vector<int>{255, 1, 0, 128}));
}

// A few bytes can ask for minutes of work, or for gigabytes.
TEST(Picture, RefusesWhatCostsMoreThanItShows) {
    const std::string jpeg = EncodeJpeg(Gradient(16, 8)), png = EncodePng(Gradient(16, 8));
    std::string scans = jpeg;
    // Adds sixty scan headers of ten bytes. The length is given because the bytes contain zeros.
    for (int i = 0; i < 60; ++i) scans += std::string("\xFF\xDA\0\x08\1\1\0\0\x3F\0", 10);
    std::string arithmetic = jpeg;
    // Swaps the marker of a baseline frame for that of arithmetic coding.
    arithmetic.replace(jpeg.find("\xFF\xC0"), 2, "\xFF\xC9");
    // 8 bytes of signature, then 4 of length, 4 of type, 13 of data and 4 of checksum make 33.
    constexpr size_t AfterSize = 33;  // the signature and the first chunk
    // The length reads 0x5000 = 20480, followed by the type, that many bytes of data and 4 more in
    // the place of the checksum.
    const std::string length("\0\0\x50\0", 4), text = length + "zTXt" + std::string((0x50 << 8) + 4, 'x');
    std::string frame = SmallGif();
    // The comma opens the frame's description. Behind it come left and top with two bytes each, so
    // at 5 the width and height begin, and both become 65535.
    frame.replace(frame.find(',') + 5, 4, "\xFF\xFF\xFF\xFF");
    for (const std::string& bytes : {scans, arithmetic, std::string(png).insert(AfterSize, text), frame}) {
        EXPECT_THROW(CheckPicture(bytes, 1024), Error) << PictureType(bytes);
        EXPECT_THROW(DecodePicture(bytes), Error) << PictureType(bytes);
    }
    // The same limit lets the four sound pictures through, so the refusals above are due to the
    // changes.
    for (const std::string& bytes : {jpeg, png, SmallGif(), SmallWebp()}) EXPECT_NO_THROW(CheckPicture(bytes, 1024));
}

TEST(Picture, SurvivesDamagedFiles) {
    ReadDamaged(SmallGif());
    ReadDamaged(SmallWebp());
    ReadDamaged(EncodePng(Gradient(16, 8)));
    ReadDamaged(EncodeJpeg(Gradient(16, 8)));
    EXPECT_THROW(DecodePicture(""), Error);
    EXPECT_THROW(DecodePicture("<html>"), Error);
}
