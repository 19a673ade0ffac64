// What can be done to the picture that a camera and those before it have drawn. Centres are 0 to 1 from the bottom
// left; where the text says so, y is measured in screen widths from the middle (0.5), so that a circle stays one.
#pragma once

#include <variant>

#include "engine/base/Math.h"

namespace engine {

struct BlurEffect {
    int Iterations = 1;  // 1 to 3
    float Spread = 0.5f;

    bool operator==(const BlurEffect&) const = default;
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
struct BarsEffect {     // black bars above and below
    float Size = 0.8f;  // of what they leave open: 0.8 is all, less brings them in
};
struct ShakeEffect {  // amplitudes in tenths of the screen
    float Speed = 0, X = 0, Y = 0;
};
// For pictures of the game that others will see.
struct DepthOfFieldEffect {  // sharp in a band across the screen, softer the farther from it
    float Focus = 0.5f;      // the band's middle, 0 to 1 from the bottom
    float FocusSize = 0.25f;
    float Blur = 9;  // the largest, in logical units
};
struct VignetteEffect {
    float Intensity = 1.5f;  // how dark the corners are
    float Fringing = 3;      // how far colours part there, in logical units
};
struct BloomEffect {  // light spills over from bright places
    float Intensity = 1.5f, Threshold = 0.5f, Spread = 0.4f;
};
using CameraEffect = std::variant<BlurEffect, RadialBlurEffect, ShockWaveEffect, TwirlEffect, BarsEffect, ShakeEffect,
                                  DepthOfFieldEffect, VignetteEffect, BloomEffect>;

}  // namespace engine
