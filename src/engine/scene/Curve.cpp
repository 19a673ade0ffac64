/*
 * Evaluates curves as cubic pieces between neighbouring keys and supplies the named easing shapes.
 * Without keys a curve is the straight line, held at 0 and 1 outside its range.
 */
#include "engine/scene/Curve.h"

#include <algorithm>

#include "engine/base/Errors.h"

namespace engine {

Curve::Curve(std::vector<CurveKey> keys) : m_keys(std::move(keys)) {
    const auto earlier = [](const CurveKey& a, const CurveKey& b) { return a.Time < b.Time; };
    // Two keys may share a time, which makes a jump: from that time on, the later one counts.
    if (!std::is_sorted(m_keys.begin(), m_keys.end(), earlier)) throw Error("the keys of a curve aren't in order");
}

float Curve::At(float time) const {
    if (m_keys.empty()) return std::clamp(time, 0.0f, 1.0f);
    if (time <= m_keys.front().Time) return m_keys.front().Value;
    if (time >= m_keys.back().Time) return m_keys.back().Value;
    size_t next = 1;
    while (m_keys[next].Time <= time) ++next;
    const CurveKey &a = m_keys[next - 1], &b = m_keys[next];
    // Never 0, as the search leaves a.Time <= time < b.Time.
    const float span = b.Time - a.Time;
    const float t = (time - a.Time) / span;
    const float t2 = t * t, t3 = t2 * t;
    // A cubic Hermite piece; slopes are per unit of time, hence the factor `span`. EaseIn at 0.5
    // gives 0.5 * 1 - 0.125 * 2 = 0.25.
    return (2 * t3 - 3 * t2 + 1) * a.Value + (t3 - 2 * t2 + t) * span * a.Out + (3 * t2 - 2 * t3) * b.Value +
           (t3 - t2) * span * b.In;
}

Curve Curve::Constant(float value) {
    return {{0, value, 0, 0}};
}
Curve Curve::EaseIn() {
    return {{0, 0, 0, 0}, {1, 1, 2, 2}};
}
Curve Curve::EaseOut() {
    return {{0, 0, 2, 2}, {1, 1, 0, 0}};
}
Curve Curve::EaseInOut() {
    return {{0, 0, 0, 0}, {1, 1, 0, 0}};
}
Curve Curve::OutBack() {
    return {{0, 0, 4.5f, 4.5f}, {0.6f, 1.1f, 0, 0}, {1, 1, 0, 0}};
}
Curve Curve::OutBounce() {
    return {{0, 0, 0, 0}, {0.36f, 1, 5.5f, -2.75f}, {0.73f, 1, 2.75f, -1.4f}, {0.91f, 1, 1.4f, -0.7f}, {1, 1, 0.7f, 0}};
}

}  // namespace engine
