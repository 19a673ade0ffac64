#include "engine/base/Math.h"

namespace engine {

Transform3 Transform3::From(const Vector3& position, const Vector3& degrees, const Vector3& scale) {
    if (degrees.x == 0 && degrees.y == 0) {
        if (degrees.z == 0) return {{scale.x, 0, 0}, {0, scale.y, 0}, {0, 0, scale.z}, position};
        const float sine = std::sin(ToRadians(degrees.z)), cosine = std::cos(ToRadians(degrees.z));
        return {
            {cosine * scale.x, sine * scale.x, 0}, {-sine * scale.y, cosine * scale.y, 0}, {0, 0, scale.z}, position};
    }
    const float sx = std::sin(ToRadians(degrees.x)), cx = std::cos(ToRadians(degrees.x));
    const float sy = std::sin(ToRadians(degrees.y)), cy = std::cos(ToRadians(degrees.y));
    const float sz = std::sin(ToRadians(degrees.z)), cz = std::cos(ToRadians(degrees.z));
    const Vector3 x{cy * cz + sy * sx * sz, cx * sz, -sy * cz + cy * sx * sz};
    const Vector3 y{-cy * sz + sy * sx * cz, cx * cz, sy * sz + cy * sx * cz};
    const Vector3 z{sy * cx, -sx, cy * cx};
    return {x * scale.x, y * scale.y, z * scale.z, position};
}

Transform3 Transform3::Inverse() const {
    // A flat object without thickness is as good as one with.
    const Vector3 depth = z == Vector3{} ? Cross(x, y) : z;
    const Vector3 yz = Cross(y, depth), zx = Cross(depth, x), xy = Cross(x, y);
    const float determinant = Dot(x, yz);
    // A transform that is squeezed to a line or a point has no way back: everything lands in its middle.
    const float factor = determinant == 0 ? 0 : 1 / determinant;
    Transform3 inverse{
        Vector3{yz.x, zx.x, xy.x} * factor, Vector3{yz.y, zx.y, xy.y} * factor, Vector3{yz.z, zx.z, xy.z} * factor, {}};
    inverse.origin = -inverse.ApplyDirection(origin);
    return inverse;
}

}  // namespace engine
