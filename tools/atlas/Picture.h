#pragma once

#include <cstdint>
#include <filesystem>
#include <string>
#include <vector>

// Pixels with straight (not premultiplied) alpha, four bytes each: red, green, blue, alpha.
struct Picture {
    int width = 0, height = 0;
    std::vector<uint8_t> pixels;

    Picture() = default;
    Picture(int width, int height) : width(width), height(height), pixels(size_t(width) * height * 4) {}

    uint8_t* At(int x, int y) { return &pixels[(size_t(y) * width + x) * 4]; }
    const uint8_t* At(int x, int y) const { return &pixels[(size_t(y) * width + x) * 4]; }
};

// A drawing made into pixels, with its natural size in logical units.
struct DrawnPicture {
    Picture picture;
    double width = 0, height = 0;
};

// Draws the SVG text at `scale` pixels a unit. `file` is named when it can't be drawn.
DrawnPicture DrawSvg(const std::filesystem::path& file, const std::string& svg, double scale);

// The twin that is added to what lies below: same outline, half way to white. A flash is soft, so that half the
// pixels will do.
Picture AdditiveTwin(const Picture& picture);

// Copies `from` into `to` with its edge repeated `border` pixels around it, so that filtering finds no neighbour.
void PlaceWithBorder(const Picture& from, Picture& to, int x, int y, int border);

void WritePng(const std::filesystem::path& file, const Picture& picture);
// A fifth of the size, with colours that the eye takes for the same.
void WriteWebp(const std::filesystem::path& file, const Picture& picture);
