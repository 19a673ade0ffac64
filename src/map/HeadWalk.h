// The way of the player's head from one place of the map to the next: a second at even speed, then a pause before what
// waits there begins.
#pragma once

#include <optional>

#include "engine/scene/Object.h"

class HeadWalk {
public:
    static constexpr double HeadMoveTime = 1;

    // The player has won a stage, and the head has yet to go on. At the end of the road it stays.
    static bool IsDue();

    // What the head walks to, or that the bird flies; taps, swipes and windows wait meanwhile.
    enum class MoveFlow { None, MoveToStage, MoveToBlocker, MoveToPortal, StartMapFtue, FlyBird };
    MoveFlow Flow = MoveFlow::None;
    int NewStageNumber = -1;  // the stage that opens at the end
    engine::Object From, To;

    void Prepare(MoveFlow flow, int stage, engine::Object from, engine::Object to);
    void Start();
    // The head stands still; its second begins anew.
    void Hold() {
        if (IsMoving()) Start();
    }
    bool IsMoving() const { return m_startTime.has_value(); }
    // Seconds since the start.
    double Passed() const;
    // True once, when the head sets out.
    bool TakeDeparture() { return IsMoving() && !std::exchange(m_hasLeft, true); }
    // True once, when the new stage is about to be reached.
    bool TakeStageEffect();

    // The head has arrived, and the walk's end comes after a pause.
    void Arrive(double pause);
    // True once, when that pause is over.
    bool TakeConclusion();
    void End() { *this = {}; }

private:
    std::optional<double> m_startTime;   // on the application clock
    std::optional<double> m_conclusion;  // on the engine's
    bool m_hasLeft = false, m_hasplayStageEffect = false;
};
