// Points, colours and rectangles. x to the right, y up; angles in degrees.
#pragma once

#include <algorithm>
#include <cmath>

namespace engine {

struct Vector2 {
    float x = 0, y = 0;

    constexpr bool operator==(const Vector2&) const = default;
    constexpr Vector2 operator+(Vector2 o) const { return {x + o.x, y + o.y}; }
    constexpr Vector2 operator-(Vector2 o) const { return {x - o.x, y - o.y}; }
    constexpr Vector2 operator-() const { return {-x, -y}; }
    constexpr Vector2 operator*(float f) const { return {x * f, y * f}; }
    constexpr Vector2 operator/(float f) const { return {x / f, y / f}; }
    constexpr Vector2& operator+=(Vector2 o) { return *this = *this + o; }
    constexpr Vector2& operator-=(Vector2 o) { return *this = *this - o; }
    float Length() const { return std::sqrt(x * x + y * y); }
};

struct Vector3 {
    float x = 0, y = 0, z = 0;

    constexpr Vector3() = default;
    constexpr Vector3(float x, float y, float z = 0) : x(x), y(y), z(z) {}
    // A flat point turns into a spatial one by itself, but the way back must be written out, since
    // it drops z.
    constexpr Vector3(Vector2 v, float z = 0) : x(v.x), y(v.y), z(z) {}
    constexpr explicit operator Vector2() const { return {x, y}; }

    // Exact, without a tolerance: Transform3::Inverse takes an object as flat only if its z axis
    // equals zero in all three parts.
    constexpr bool operator==(const Vector3&) const = default;
    constexpr Vector3 operator+(const Vector3& o) const { return {x + o.x, y + o.y, z + o.z}; }
    constexpr Vector3 operator-(const Vector3& o) const { return {x - o.x, y - o.y, z - o.z}; }
    constexpr Vector3 operator-() const { return {-x, -y, -z}; }
    constexpr Vector3 operator*(float f) const { return {x * f, y * f, z * f}; }
    constexpr Vector3 operator/(float f) const { return {x / f, y / f, z / f}; }
    constexpr Vector3& operator+=(const Vector3& o) { return *this = *this + o; }
    constexpr Vector3& operator-=(const Vector3& o) { return *this = *this - o; }
    // Axis by axis.
    constexpr Vector3 Scaled(const Vector3& o) const { return {x * o.x, y * o.y, z * o.z}; }
    float Length() const { return std::sqrt(x * x + y * y + z * z); }

    static constexpr Vector3 One() { return {1, 1, 1}; }
};

constexpr float Dot(const Vector3& a, const Vector3& b) {
    return a.x * b.x + a.y * b.y + a.z * b.z;
}
// The order matters: x cross y gives z, y cross x gives -z. Parallel or zero vectors give zero,
// which is how a squeezed transform gets a determinant of 0 in Inverse.
constexpr Vector3 Cross(const Vector3& a, const Vector3& b) {
    return {a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x};
}

// Channels from 0 to 1, not premultiplied.
struct Color {
    // The default is opaque white, which leaves the other colour unchanged in a multiplication.
    float r = 1, g = 1, b = 1, a = 1;

    constexpr bool operator==(const Color&) const = default;
    constexpr Color operator*(const Color& o) const { return {r * o.r, g * o.g, b * o.b, a * o.a}; }
    constexpr Color WithAlpha(float alpha) const { return {r, g, b, alpha}; }

    // Channels from 0 to 255.
    static constexpr Color FromBytes(int r, int g, int b, int a = 255) {
        // Nothing is clamped: 255 gives 1, and 510 would give 2.
        return {r / 255.0f, g / 255.0f, b / 255.0f, a / 255.0f};
    }
    static constexpr Color White() { return {}; }
    static constexpr Color Black() { return {0, 0, 0, 1}; }
};

struct Rect {
    float x = 0, y = 0, width = 0, height = 0;

    constexpr bool operator==(const Rect&) const = default;
    // All four edges belong to it, so a point on the border of two adjoining rectangles is in
    // both. A negative width or height contains nothing.
    constexpr bool Contains(Vector2 p) const { return p.x >= x && p.y >= y && p.x <= x + width && p.y <= y + height; }
    constexpr Vector2 Center() const { return {x + width / 2, y + height / 2}; }
};

// The factor is not clamped: from 10 to 20, a factor of 0.25 gives 12.5 and 1.5 gives 25.
constexpr float Lerp(float from, float to, float factor) {
    return from + (to - from) * factor;
}
constexpr Vector2 Lerp(Vector2 from, Vector2 to, float factor) {
    return from + (to - from) * factor;
}
constexpr Vector3 Lerp(const Vector3& from, const Vector3& to, float factor) {
    return from + (to - from) * factor;
}
// Alpha is blended like the other channels and does not weight them: halfway from white to a black
// with alpha 0 is a half-transparent grey, not white.
constexpr Color Lerp(const Color& from, const Color& to, float factor) {
    return {Lerp(from.r, to.r, factor), Lerp(from.g, to.g, factor), Lerp(from.b, to.b, factor),
            Lerp(from.a, to.a, factor)};
}

constexpr float Pi = 3.14159265358979f;
constexpr float ToRadians(float degrees) {
    return degrees * (Pi / 180);
}
constexpr float ToDegrees(float radians) {
    return radians * (180 / Pi);
}

// A place, a turn and a scale as three axes and an origin: a point p lands at x * p.x + y * p.y + z * p.z + origin.
struct Transform3 {
    // The axes carry the scale in their lengths, so they need not be of length 1. The defaults
    // leave every point where it is.
    Vector3 x{1, 0, 0}, y{0, 1, 0}, z{0, 0, 1}, origin;

    constexpr bool operator==(const Transform3&) const = default;
    constexpr Vector3 Apply(const Vector3& p) const { return x * p.x + y * p.y + z * p.z + origin; }
    // Leaves out the origin, since moving an object does not change a direction; the length still
    // changes with the scale.
    constexpr Vector3 ApplyDirection(const Vector3& d) const { return x * d.x + y * d.y + z * d.z; }
    // First the child's, then this one's.
    constexpr Transform3 operator*(const Transform3& child) const {
        // The child's axes are directions and its origin is a point, hence the two calls. With a
        // parent scaled by 2 at x = 10 and a child at x = 3, the child's origin lands at 2 * 3 +
        // 10 = 16.
        return {ApplyDirection(child.x), ApplyDirection(child.y), ApplyDirection(child.z), Apply(child.origin)};
    }
    // Undoes Apply wherever the three axes span a space: for a scale of 2 and an origin at x = 10,
    // the inverse has a scale of 0.5 and an origin at x = -5, so 16 goes back to 3.
    Transform3 Inverse() const;

    // Scaled first, then turned about z, x and y in that order, then moved.
    static Transform3 From(const Vector3& position, const Vector3& degrees, const Vector3& scale);
};

}  // namespace engine
