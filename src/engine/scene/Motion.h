// Tweens made by code, for stored animations: they run on while their object is hidden, and end in silence when it is
// destroyed. A motion is made paused.
//
//     Motion::Move(coin, {0, 200, 0}, 0.4f).SetDelay(0.1f).OnComplete([] { … }).Play();
#pragma once

#include <initializer_list>
#include <vector>

#include "engine/base/Function.h"
#include "engine/scene/Curve.h"
#include "engine/scene/Object.h"

namespace engine {

enum class PathKind { Linear, CatmullRom };
enum class TurnKind { Shortest, Full };  // full turns keep angles beyond 360 degrees

struct MotionState;

// A handle; once the motion has completed or was stopped it does nothing.
class Motion {
public:
    Motion() = default;

    // From where the object stands when the motion starts, after its delay. Positions are local.
    static Motion Move(Object object, const Vector3& to, float seconds);
    static Motion MoveX(Object object, float to, float seconds);
    static Motion MoveY(Object object, float to, float seconds);
    // At even speed through the points.
    static Motion Path(Object object, const std::vector<Vector3>& points, float seconds,
                       PathKind kind = PathKind::CatmullRom);
    static Motion Scale(Object object, const Vector3& to, float seconds);
    static Motion ScaleX(Object object, float to, float seconds);
    static Motion ScaleY(Object object, float to, float seconds);
    static Motion Rotate(Object object, const Vector3& degrees, float seconds, TurnKind kind = TurnKind::Shortest);

    // About where the object stands, and back there at the end.
    enum class Property { Position, Scale, Rotation };
    // Its swings become weaker. `vibrato`: swings a second; `randomness`: 0 to 180 degrees off the line.
    static Motion Shake(Object object, Property property, float seconds, const Vector3& strength, int vibrato = 10,
                        float randomness = 90);
    // `elasticity`: 0 to 1, how far it swings back beyond the start.
    static Motion Punch(Object object, Property property, float seconds, const Vector3& punch, int vibrato = 10,
                        float elasticity = 1);

    static Motion Value(Function<float()> get, Function<void(float)> set, float to, float seconds);
    static Motion Value(Function<Color()> get, Function<void(const Color&)> set, const Color& to, float seconds);

    // All of them at once; it lasts as long as the longest. The parts keep their own delays and easing;
    // their repeats and actions don't count.
    static Motion Together(std::initializer_list<Motion> parts);

    Motion& SetDelay(float seconds);
    Motion& Repeat();  // again and again, until it is stopped
    Motion& SetEase(Curve ease);
    Motion& OnStart(Function<void()> action);     // once, after the delay
    Motion& OnComplete(Function<void()> action);  // once, never inside Play; not for an endless one
    Motion& OwnedBy(Object object);               // ends in silence with it; for Value

    Motion& Play();
    void Stop();           // in silence, where it stands
    bool IsAlive() const;  // neither completed nor stopped
    bool IsEndless() const;

    // Advances every playing motion; the scene's tween step calls it.
    static void AdvanceAll(float seconds);
    static int Count();
    static void StopAll();

private:
    explicit Motion(int place, int id) : m_place(place), m_id(id) {}
    static Motion Make(float seconds);
    static Motion Make(Object object, Property property, float seconds);
    static Motion Straight(Object object, Property property, const Vector3& to, float seconds);
    static Motion OneAxis(Motion motion, int axis);
    MotionState* State() const;

    int m_place = -1;
    int m_id = 0;
};

}  // namespace engine
