// Tween components: each moves one property of its object between two values. Templates place them, code adds them;
// an object may have several.
//
//     Ref<TweenScale> pop = star.GetOrAdd<TweenScale>();
//     pop->Set({0, 0, 1}, {1, 1, 1}, 0.3f);
//     pop->SetFinished([] { … });
//     pop->Restart();
//
// A tween advances while it is enabled and its object active. At its end it disables itself, then runs its finished
// actions; never inside the call that played it. Everything may be changed between plays and in a finished action.
#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "engine/scene/Component.h"
#include "engine/scene/Curve.h"
#include "engine/scene/ProgressBar.h"

namespace engine {

enum class TweenStyle { Once, Loop, PingPong };

class Tween : public Component {
public:
    float Duration = 1;  // in seconds
    float Delay = 0;     // before it moves, each time it is started or reset
    TweenStyle Style = TweenStyle::Once;
    Curve Ease;

    // From where it stands; it enables the tween.
    void PlayForward() { Play(true); }
    void PlayReverse() { Play(false); }
    void Play(bool forward);
    // To the beginning of the current direction, shown at once. It doesn't start or stop the tween.
    void ResetToBeginning();
    // From the beginning, forward.
    void Restart();
    void Stop() { SetEnabled(false); }

    // Shows a place between from (0) and to (1), by way of the curve, without playing.
    void Sample(float factor);
    // Where it stands. Sampling doesn't change that.
    float Factor() const { return m_factor; }
    void SetFactor(float factor);
    bool IsForward() const { return m_forward; }

    // The finished actions stay until cleared or replaced; they run at the end of either direction.
    void AddFinished(std::function<void()> action);
    void SetFinished(std::function<void()> action);  // in the place of all others
    void ClearFinished();

    static void Describe(Fields& fields);
    void OnEnable() override;
    void OnDisable() override;

    // Advances every tween that runs, or those below an object; the scene's steps call it.
    static void AdvanceAll(float seconds, Object below = {});

protected:
    // Shows the value at that part of the way; it may lie outside 0 to 1.
    virtual void Apply(float part) = 0;

private:
    static RunningList<Tween>& Running() { return RunningOf<Tween>(); }
    void Advance(float seconds);

    float m_factor = 0;
    float m_waited = 0;
    bool m_forward = true;
    bool m_fresh = true;  // its first step shows where it begins
    std::shared_ptr<std::vector<std::function<void()>>> m_finished;
};

// From and To, and the setter that most callers want.
template <typename Value>
class TweenOf : public Tween {
public:
    Value From{}, To{};

    void Set(const Value& from, const Value& to, float duration) {
        From = from;
        To = to;
        Duration = duration;
    }

    static void Describe(Fields& fields) {
        Tween::Describe(fields);
        fields.Add("from", &TweenOf::From).Add("to", &TweenOf::To);
    }
};

class TweenPosition : public TweenOf<Vector3> {  // local
protected:
    void Apply(float part) override;
};

class TweenScale : public TweenOf<Vector3> {
public:
    TweenScale() { From = To = {1, 1, 1}; }

protected:
    void Apply(float part) override;
};

class TweenRotation : public TweenOf<Vector3> {  // local angles, taken as they are: full turns are made
protected:
    void Apply(float part) override;
};

class TweenAlpha : public TweenOf<float> {  // of the object's widget, else of its panel
public:
    TweenAlpha() { From = To = 1; }

protected:
    void Apply(float part) override;

private:
    Ref<Widget> m_widget;
};

class TweenColor : public TweenOf<Color> {  // of the object's widget
protected:
    void Apply(float part) override;

private:
    Ref<Widget> m_widget;
};

class TweenBar : public TweenOf<float> {  // the value of a progress bar or slider
protected:
    void Apply(float part) override;

private:
    Ref<ProgressBar> m_bar;
};

}  // namespace engine
