// How a camera looks at the world, and what it does to the picture afterwards.
#pragma once

#include <array>
#include <variant>

#include "engine/base/Math.h"

namespace engine {

enum class ClearMode { Color, DepthOnly };

struct CameraView {
    Transform3 Place;  // looks along its z axis, y up, x to the right
    bool Perspective = false;
    float FieldOfView = 60;  // perspective: vertical, in degrees
    float Height = 0;        // otherwise: of what it sees, in world units; 0 for the screen's own height
    float Near = 0.3f, Far = 1000;
    Rect Region{0, 0, 1, 1};  // the part of the screen that it fills, from the bottom left
    ClearMode Clear = ClearMode::DepthOnly;
    Color Background{0, 0, 0, 1};

    // The world to the graphics card's space, column by column.
    std::array<float, 16> Matrix(float pixelWidth, float pixelHeight) const;
    // A world point in device pixels from the bottom left, and the ray from the camera through a pixel.
    Vector2 WorldToPixel(const Vector3& world) const;
    struct Ray {
        Vector3 Origin, Direction;
    };
    Ray PixelToRay(Vector2 pixel) const;
};

// Effects on the picture that a camera and those before it have drawn. Centres are 0 to 1 from the bottom left;
// where the text says so, y is measured in screen widths from the middle (0.5), so that a circle stays one.
struct BlurEffect {
    int Iterations = 1;  // 1 to 3
    float Spread = 0.5f;
};
struct RadialBlurEffect {  // y in screen widths
    float Intensity = 0;
    Vector2 Center{0.5f, 0.5f};
};
struct ShockWaveEffect {  // y in screen widths
    float Time = 0;       // seconds since it began; it lasts 0.7
    Vector2 Center{0.5f, 0.5f};
};
struct TwirlEffect {
    Vector2 Radius{0.3f, 0.3f};
    float Angle = 50;
    Vector2 Center{0.5f, 0.5f};
};
struct BarsEffect {  // black bars above and below
    float Size = 0.8f;  // of what they leave open: 0.8 is all, less brings them in
};
struct ShakeEffect {  // amplitudes in tenths of the screen
    float Speed = 0, X = 0, Y = 0;
};
// For pictures of the game that others will see.
struct DepthOfFieldEffect {  // sharp in a band across the screen, softer the farther from it
    float Focus = 0.5f;      // the band's middle, 0 to 1 from the bottom
    float FocusSize = 0.25f;
    float Blur = 9;          // the largest, in logical units
};
struct VignetteEffect {
    float Intensity = 1.5f;  // how dark the corners are
    float Fringing = 3;      // how far colours part there, in logical units
};
struct BloomEffect {         // light spills over from bright places
    float Intensity = 1.5f, Threshold = 0.5f, Spread = 0.4f;
};
using CameraEffect = std::variant<BlurEffect, RadialBlurEffect, ShockWaveEffect, TwirlEffect, BarsEffect, ShakeEffect,
                                  DepthOfFieldEffect, VignetteEffect, BloomEffect>;

}  // namespace engine
