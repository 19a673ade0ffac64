/*
 * Converts between device pixels and logical units through one scale that SetSize works out and
 * the other functions read. Until it is called, a screen of 640 by 1136 at scale 1 holds.
 */
#include "engine/render/Screen.h"

#include "engine/base/Errors.h"

namespace engine {

namespace {

constexpr float WidestPhone = 0.64f;
constexpr int NarrowWidth = 640;
constexpr int WideHeight = 1136;

struct Size {
    int pixelWidth = 640, pixelHeight = 1136;
    int width = 640, height = 1136;
    float pixelsPerUnit = 1;
};
Size size;

}  // namespace

int Screen::PixelWidth() {
    return size.pixelWidth;
}
int Screen::PixelHeight() {
    return size.pixelHeight;
}
int Screen::Width() {
    return size.width;
}
int Screen::Height() {
    return size.height;
}
float Screen::PixelsPerUnit() {
    return size.pixelsPerUnit;
}

bool Screen::IsWide() {
    return static_cast<float>(size.pixelWidth) / size.pixelHeight > WidestPhone;
}

Vector2 Screen::ToWorld(Vector2 pixel) {
    // The world's origin is the screen's middle, so half the size comes off before scaling;
    // ToPixel undoes both in reverse.
    return (pixel - Vector2{size.pixelWidth * 0.5f, size.pixelHeight * 0.5f}) / size.pixelsPerUnit;
}

Vector2 Screen::ToPixel(Vector2 world) {
    return world * size.pixelsPerUnit + Vector2{size.pixelWidth * 0.5f, size.pixelHeight * 0.5f};
}

void Screen::SetSize(int pixelWidth, int pixelHeight) {
    if (pixelWidth <= 0 || pixelHeight <= 0) throw Error("a screen without size");
    size.pixelWidth = pixelWidth;
    size.pixelHeight = pixelHeight;
    // IsWide reads the pixel size, which therefore has to be stored first. 1080 by 1920 is 0.5625,
    // not wide: the scale is 1.6875 and the height 1137, rounded down.
    if (IsWide()) {
        size.pixelsPerUnit = static_cast<float>(pixelHeight) / WideHeight;
        size.width = static_cast<int>(pixelWidth / size.pixelsPerUnit);
        size.height = WideHeight;
    } else {
        size.pixelsPerUnit = static_cast<float>(pixelWidth) / NarrowWidth;
        size.width = NarrowWidth;
        size.height = static_cast<int>(pixelHeight / size.pixelsPerUnit);
    }
}

}  // namespace engine
