/*
 * Works out what a camera sees, for drawing and for finding what lies under a pixel. Matrix,
 * WorldToPixel and PixelToRay all build on HalfView, so they agree where the proportions are the
 * same. Matrix takes the picture's size from its caller, the other two the camera's region of the
 * screen.
 */
#include "engine/render/CameraView.h"

#include "engine/render/Screen.h"

namespace engine {

namespace {

// Half of what is seen, in world units; in perspective at distance 1.
Vector2 HalfView(const CameraView& view, float pixelWidth, float pixelHeight) {
    // The height decides and the width follows from the picture's shape: 90 degrees give a half
    // height of 1, and 200 by 100 pixels then a half width of 2.
    float half;
    if (view.Perspective)
        half = std::tan(ToRadians(view.FieldOfView) / 2);
    else
        half = (view.Height > 0 ? view.Height : Screen::PixelHeight() / Screen::PixelsPerUnit()) / 2;
    return {half * pixelWidth / pixelHeight, half};
}

Rect ScreenArea(const CameraView& view) {
    const float width = Screen::PixelWidth(), height = Screen::PixelHeight();
    return {view.Region.x * width, view.Region.y * height, view.Region.width * width, view.Region.height * height};
}

}  // namespace

PixelArea CameraView::AreaIn(int pictureWidth, int pictureHeight) const {
    const auto round = [](float pixels) { return static_cast<int>(std::lround(pixels)); };
    return {round(Region.x * pictureWidth), round(Region.y * pictureHeight), round(Region.width * pictureWidth),
            round(Region.height * pictureHeight)};
}

bool CameraView::FillsPicture() const {
    // Clearing depth alone keeps the colours that were there, and a smaller region keeps what lies
    // around it.
    return Clear == ClearMode::Color && Region == Rect{0, 0, 1, 1};
}

std::array<float, 16> CameraView::Matrix(float pixelWidth, float pixelHeight) const {
    const Transform3 toCamera = Place.Inverse();
    const Vector2 half = HalfView(*this, pixelWidth, pixelHeight);
    std::array<float, 16> matrix{};
    const Vector3 columns[4] = {toCamera.x, toCamera.y, toCamera.z, toCamera.origin};
    for (int column = 0; column < 4; ++column) {
        const Vector3& c = columns[column];
        // The bottom row of the placement, 0 0 0 1, which Transform3 doesn't hold.
        const float one = column == 3 ? 1 : 0;
        float* out = &matrix[column * 4];
        // Brings the edges of the view to -1 and 1.
        out[0] = c.x / half.x;
        out[1] = c.y / half.y;
        // A flat camera sees everything, however near or far it is.
        out[2] = Perspective ? (c.z * (Far + Near) - one * 2 * Far * Near) / (Far - Near) : 0;
        // The card divides by this value, so in perspective things shrink with distance. With the
        // depth above, a point at Near ends at -1 and one at Far at 1.
        out[3] = Perspective ? c.z : one;
    }
    return matrix;
}

Vector2 CameraView::WorldToPixel(const Vector3& world) const {
    const Rect area = ScreenArea(*this);
    const Vector2 half = HalfView(*this, area.width, area.height);
    const Vector3 seen = Place.Inverse().Apply(world);
    // A point beside or behind the camera counts as just in front of it; otherwise it would divide
    // by 0 or appear mirrored.
    const float distance = Perspective ? std::max(seen.z, 1e-4f) : 1;
    return {(seen.x / (half.x * distance) + 1) / 2 * area.width + area.x,
            (seen.y / (half.y * distance) + 1) / 2 * area.height + area.y};
}

CameraView::Ray CameraView::PixelToRay(Vector2 pixel) const {
    const Rect area = ScreenArea(*this);
    const Vector2 half = HalfView(*this, area.width, area.height);
    // Undoes WorldToPixel for distance 1: the area's left edge gives -half.x, its middle 0.
    const Vector3 seen{((pixel.x - area.x) / area.width * 2 - 1) * half.x,
                       ((pixel.y - area.y) / area.height * 2 - 1) * half.y, 1};
    // Rays of a flat camera are parallel, each from its own point on the camera's plane.
    if (!Perspective) return {Place.Apply({seen.x, seen.y, 0}), Place.ApplyDirection({0, 0, 1})};
    // In perspective all rays start at the camera and differ in direction, which is brought to
    // length 1.
    const Vector3 direction = Place.ApplyDirection(seen);
    return {Place.origin, direction / direction.Length()};
}

}  // namespace engine
