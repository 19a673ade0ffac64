/*
 * Works out what one motion shows. Begin must come first: it takes the start value and, for a
 * path, adds the start point and measures the lengths. Show then turns a time into an eased part
 * of the way and writes the matching value to the object or the setter; it changes nothing in the
 * state, so times may come in any order.
 */
#include "engine/scene/MotionState.h"

namespace engine {

namespace {

constexpr int PiecesOfCurve = 10;  // between two points: the length of a curved path is measured by them

float ShortWay(float from, float to) {
    // The remainder lies between -180 and 180: from 350 to 10 gives 370, a turn of 20 degrees
    // forwards.
    return from + std::remainder(to - from, 360.0f);
}

}  // namespace

Vector3 MotionState::Read() const {
    switch (property) {
        case Motion::Property::Position:
            return object.LocalPosition();
        case Motion::Property::Scale:
            return object.LocalScale();
        case Motion::Property::Rotation:
            return object.LocalAngles();
    }
    return {};
}

void MotionState::Write(Vector3 value) const {
    // Read at each write, so that motions on different axes of one object don't undo each other.
    const Vector3 old = Read();
    if (!axes[0]) value.x = old.x;
    if (!axes[1]) value.y = old.y;
    if (!axes[2]) value.z = old.z;
    switch (property) {
        case Motion::Property::Position:
            return object.SetLocalPosition(value);
        case Motion::Property::Scale:
            return object.SetLocalScale(value);
        case Motion::Property::Rotation:
            return object.SetLocalAngles(value);
    }
}

// On a path, `place` counts points: 1.5 lies between the second and the third.
Vector3 MotionState::OnPath(float place) const {
    const int last = static_cast<int>(points.size()) - 1;
    // Stops one short of the last point, so that i + 1 exists: of four points, place 3 gives i = 2
    // and t = 1.
    const int i = std::clamp(static_cast<int>(place), 0, last - 1);
    const float t = place - i;
    const Vector3 &a = points[i], &b = points[i + 1];
    if (path == PathKind::Linear) return Lerp(a, b, t);
    // At either end the absent neighbour is made by mirroring, which goes straight on from the two
    // points there.
    const Vector3 before = i > 0 ? points[i - 1] : a * 2 - b;
    const Vector3 after = i + 2 <= last ? points[i + 2] : b * 2 - a;
    return (a * 2 + (b - before) * t + (before * 2 - a * 5 + b * 4 - after) * (t * t) +
            (a * 3 - before - b * 3 + after) * (t * t * t)) *
           0.5f;
}

void MotionState::MeasurePath() {
    // A straight stretch needs no division to be measured exactly.
    const int pieces = path == PathKind::Linear ? 1 : PiecesOfCurve;
    lengths.reserve((points.size() - 1) * pieces + 1);
    // A running sum: straight stretches of 3 and 1 give 0, 3, 4.
    lengths.assign(1, 0.0f);
    Vector3 last = points.front();
    for (size_t i = 1; i <= (points.size() - 1) * pieces; ++i) {
        const Vector3 next = OnPath(static_cast<float>(i) / pieces);
        lengths.push_back(lengths.back() + (next - last).Length());
        last = next;
    }
}

Vector3 MotionState::AlongPath(float part) const {
    const float wanted = std::clamp(part, 0.0f, 1.0f) * lengths.back();
    // At least 1, since a wanted length of 0 finds the first entry, which has none before it. With
    // lengths 0, 3, 4, half the way is 2, two thirds into the first stretch.
    const size_t next = std::clamp<size_t>(std::lower_bound(lengths.begin(), lengths.end(), wanted) - lengths.begin(),
                                           1, lengths.size() - 1);
    const float span = lengths[next] - lengths[next - 1];
    // Points that coincide make a stretch without length, which mustn't be divided by.
    const float within = span > 0 ? (wanted - lengths[next - 1]) / span : 0;
    const float pieces = static_cast<float>(lengths.size() - 1) / (points.size() - 1);
    return OnPath((next - 1 + within) / pieces);
}

// From the middle to each of the points in turn, at even times.
Vector3 MotionState::Swing(float part) const {
    const float place = std::clamp(part, 0.0f, 1.0f) * points.size();
    const size_t i = std::min(static_cast<size_t>(place), points.size() - 1);
    const float t = place - i;
    // Each swing starts fast and slows towards its point. With five points, part 0.3 is place 1.5,
    // three quarters of the way from the first to the second.
    return Lerp(i == 0 ? Vector3() : points[i - 1], points[i], t * (2 - t));
}

void MotionState::Begin() {
    // A second run would put another start point before the path.
    if (begun) return;
    begun = true;
    switch (kind) {
        case Kind::Straight:
            from = Read();
            // Only now is the start angle known from which the shorter way can be chosen.
            if (property == Motion::Property::Rotation && turn == TurnKind::Shortest)
                to = {ShortWay(from.x, to.x), ShortWay(from.y, to.y), ShortWay(from.z, to.z)};
            break;
        case Kind::Path:
            points.insert(points.begin(), Read());
            MeasurePath();
            break;
        case Kind::Swing:
            from = Read();
            break;
        case Kind::Number:
            from.x = getNumber();
            break;
        case Kind::Tint:
            fromColor = getColor();
            break;
        case Kind::Together:
            break;
    }
}

void MotionState::Show(float time) const {
    // A motion of no length is shown at its end.
    const float part = ease.At(seconds > 0 ? time / seconds : 1);
    switch (kind) {
        case Kind::Straight:
            return Write(Lerp(from, to, part));
        case Kind::Path:
            return Write(AlongPath(part));
        case Kind::Swing:
            return Write(from + Swing(part));
        case Kind::Number:
            return setNumber(Lerp(from.x, to.x, part));
        case Kind::Tint:
            return setColor(Lerp(fromColor, toColor, part));
        case Kind::Together:
            return;
    }
}

}  // namespace engine
