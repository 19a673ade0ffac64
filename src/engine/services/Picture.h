// The file forms of pictures.
#pragma once

#include <string>
#include <string_view>

#include "engine/base/Pixels.h"

namespace engine {

// The longest side that is decoded: a small file may claim to be a huge picture.
constexpr int DefaultPictureLimit = 8192;

// Reads a PNG, a WebP, a JPEG or the first frame of a GIF, whichever the bytes are. Throws on anything else, and on
// what CheckPicture refuses.
Pixels DecodePicture(std::string_view bytes, int longestSide = DefaultPictureLimit);

// Quality from 1 to 100. Transparent parts come out black.
std::string EncodeJpeg(const Pixels& picture, int quality = 90);
std::string EncodePng(const Pixels& picture);

}  // namespace engine
