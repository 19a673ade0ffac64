// What a picture's file says of it, without decoding it: a few bytes can ask for minutes of work and gigabytes of
// memory. Programs that only keep pictures need no more than this.
#pragma once

#include <string>
#include <string_view>
#include <utility>

namespace engine {

// The media type of a picture that can be read, such as "image/png"; empty for anything else.
std::string PictureType(std::string_view bytes);

// Width and height of a PNG or a WebP, from its first bytes. Throws on anything else.
constexpr size_t PictureHeadSize = 32;
std::pair<int, int> ReadPictureSize(std::string_view head);

// Throws where a side is longer, or where reading the picture would take much more than its pixels do.
void CheckPicture(std::string_view bytes, int longestSide);

}  // namespace engine
