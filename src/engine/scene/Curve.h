// A curve through keys with tangents, for easing and for clips.
#pragma once

#include <initializer_list>
#include <vector>

namespace engine {

struct CurveKey {
    float Time = 0, Value = 0;
    float In = 0, Out = 0;  // slopes before and after the key
};

class Curve {
public:
    Curve() = default;  // the straight line from (0, 0) to (1, 1)
    Curve(std::initializer_list<CurveKey> keys) : Curve(std::vector<CurveKey>(keys)) {}
    explicit Curve(std::vector<CurveKey> keys);

    // Before its first key and after its last one it keeps their values.
    float At(float time) const;
    const std::vector<CurveKey>& Keys() const { return m_keys; }
    float Length() const { return m_keys.empty() ? 1 : m_keys.back().Time; }
    bool IsStraight() const { return m_keys.empty(); }

    static Curve Line() { return {}; }
    static Curve Constant(float value);
    static Curve EaseIn();
    static Curve EaseOut();
    static Curve EaseInOut();
    static Curve OutBack();  // shoots over its end and comes back
    static Curve OutBounce();

private:
    std::vector<CurveKey> m_keys;  // none for the straight line
};

}  // namespace engine
