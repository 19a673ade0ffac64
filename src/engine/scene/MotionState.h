// One motion as it runs: what it moves, how, and where that stands at a part of its way. Only Motion.cpp uses it.
#pragma once

#include <memory_resource>
#include <vector>

#include "engine/base/Recycled.h"
#include "engine/scene/Motion.h"

namespace engine {

struct MotionState {
    enum class Kind { Straight, Path, Swing, Number, Tint, Together };

    int id = 0;
    Kind kind = Kind::Straight;
    Object object;
    Motion::Property property = Motion::Property::Position;  // of the object
    bool needsObject = false;
    bool isPart = false;  // of a motion that joins several

    float seconds = 0, delay = 0;
    bool isEndless = false;
    Curve ease;
    Function<void()> onStart, onComplete;

    bool playing = false, begun = false, reported = false;
    float elapsed = 0;  // with the delay

    bool axes[3] = {true, true, true};
    Vector3 from, to;
    TurnKind turn = TurnKind::Shortest;

    // A path's points, or how far each swing of a shake goes.
    std::pmr::vector<Vector3> points{RecycledMemory()};
    std::pmr::vector<float> lengths{RecycledMemory()};  // along a path, up to each measured place
    PathKind path = PathKind::Linear;

    Function<float()> getNumber;
    Function<void(float)> setNumber;
    Function<Color()> getColor;
    Function<void(const Color&)> setColor;
    Color fromColor, toColor;

    std::pmr::vector<int> parts{RecycledMemory()};  // of one that joins several: their places

    bool HasLostObject() const { return needsObject && !object; }
    // Takes the values that it starts from, once.
    void Begin();
    // Shows what it moves at a time between its start and its end. Parts are shown by themselves.
    void Show(float time) const;

private:
    Vector3 Read() const;
    void Write(Vector3 value) const;
    Vector3 OnPath(float place) const;
    void MeasurePath();
    Vector3 AlongPath(float part) const;
    Vector3 Swing(float part) const;
};

}  // namespace engine
