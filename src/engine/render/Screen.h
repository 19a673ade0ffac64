// The screen as the game sees it, the same for the whole run: resizing the window only scales the picture.
#pragma once

#include "engine/base/Math.h"

namespace engine::Screen {

// In device pixels.
int PixelWidth();
int PixelHeight();

// In logical units: a screen no wider than 0.64 of its height is 640 wide, a wider one 1136 high.
int Width();
int Height();
bool IsWide();
float PixelsPerUnit();

// Device pixels from the bottom left to logical units from the screen's middle, as the 2D cameras see them, and back.
Vector2 ToWorld(Vector2 pixel);
Vector2 ToPixel(Vector2 world);

// Called once, before the game starts. A test may call it at any time.
void SetSize(int pixelWidth, int pixelHeight);

}  // namespace engine::Screen
