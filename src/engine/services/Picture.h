// A picture in memory, and its file forms.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

struct Picture {
    int Width = 0;
    int Height = 0;
    std::vector<uint8_t> Pixels;  // red, green, blue, alpha (not multiplied in); rows from the top

    bool Empty() const { return Width == 0; }
};

// The longest side that is decoded: a small file may claim to be a huge picture.
constexpr int DefaultPictureLimit = 8192;

// Reads a PNG, a JPEG or the first frame of a GIF, whichever the bytes are. Throws on anything else.
Picture DecodePicture(std::string_view bytes, int longestSide = DefaultPictureLimit);

// Quality from 1 to 100. Transparent parts come out black.
std::string EncodeJpeg(const Picture& picture, int quality = 90);
std::string EncodePng(const Picture& picture);

}  // namespace engine
