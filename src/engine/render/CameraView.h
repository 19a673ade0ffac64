// How a camera looks at the world.
#pragma once

#include <array>

#include "engine/base/Math.h"

namespace engine {

enum class ClearMode { Color, DepthOnly };

// A part of a picture in pixels, from the bottom left.
struct PixelArea {
    int x = 0, y = 0, width = 0, height = 0;
};

struct CameraView {
    Transform3 Place;  // looks along its z axis, y up, x to the right
    bool Perspective = false;
    float FieldOfView = 60;  // perspective: vertical, in degrees
    float Height = 0;        // otherwise: of what it sees, in world units; 0 for the screen's own height
    float Near = 0.3f, Far = 1000;
    Rect Region{0, 0, 1, 1};  // the part of the screen that it fills, from the bottom left
    ClearMode Clear = ClearMode::DepthOnly;
    Color Background{0, 0, 0, 1};

    bool operator==(const CameraView&) const = default;
    // What it fills of a picture of that size.
    PixelArea AreaIn(int pictureWidth, int pictureHeight) const;
    // Whether its background hides all that was there.
    bool FillsPicture() const;
    // The world to the graphics card's space, column by column.
    std::array<float, 16> Matrix(float pixelWidth, float pixelHeight) const;
    // A world point in device pixels from the bottom left, and the ray from the camera through a pixel.
    Vector2 WorldToPixel(const Vector3& world) const;
    struct Ray {
        Vector3 Origin, Direction;
    };
    Ray PixelToRay(Vector2 pixel) const;
};

}  // namespace engine
