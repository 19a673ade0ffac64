/*
 * Runs tweens from one pool of states. A handle holds a place in the pool and an id, and counts
 * only while both match. The factories take a place and describe the motion; AdvanceAll then steps
 * the playing ones in the order they were made, reading start values once the delay is over,
 * showing the value for the time and running the actions. Ending a motion only clears its id;
 * CleanUp empties the state and frees the place later, so that running functions and references
 * stay valid during a step.
 */
#include "engine/scene/Motion.h"

#include <deque>

#include "engine/base/Random.h"
#include "engine/scene/MotionState.h"

namespace engine {

namespace {

struct Motions {
    // A deque, because growing at the end leaves references to its elements valid: an action may
    // make new motions while Advance still holds its state.
    std::deque<MotionState> states;
    // Places ready for use, and places whose motion is over but whose contents still wait for
    // CleanUp.
    std::vector<int> free, ended;
    struct Made {
        int place, id;
    };
    std::vector<Made> order;  // as they were made
    // Counted up before use, so the first id is 1 and 0 can mark a place without a motion.
    int lastId = 0;
    bool advancing = false;
};

Motions& All() {
    static Motions motions;
    return motions;
}

// Ends a motion. What it holds goes with the end of the step, since one of its own functions may be running.
void FreeState(int place) {
    MotionState& state = All().states[place];
    // Keeps a place from entering the ended list twice, which would later hand it out to two
    // motions.
    if (state.id == 0) return;
    state.id = 0;
    All().ended.push_back(place);
    for (const int part : state.parts) FreeState(part);
}

void CleanUp() {
    Motions& all = All();
    // The size is read anew each round, so a place that ends while another state is being emptied
    // is handled too.
    for (size_t i = 0; i < all.ended.size(); ++i) {
        all.states[all.ended[i]] = {};
        all.free.push_back(all.ended[i]);
    }
    all.ended.clear();
    // An emptied place has id 0, which no entry carries, so the entries of ended motions go and
    // the others keep their order.
    std::erase_if(all.order, [&](const Motions::Made& made) { return all.states[made.place].id != made.id; });
}

// The parts of a motion begin when their own delays are over.
void Show(const MotionState& state, float time) {
    if (state.kind != MotionState::Kind::Together) return state.Show(time);
    for (const int place : state.parts) {
        MotionState& part = All().states[place];
        // A part that has begun is shown even before its delay, for when the whole repeats. With a
        // delay of 0.5, time 0.2 leaves it alone in the first round, but in the second puts it
        // back at its start.
        if (part.HasLostObject() || (time < part.delay && !part.begun)) continue;
        part.Begin();
        // A part that is over before the others stays at its end.
        Show(part, std::clamp(time - part.delay, 0.0f, part.seconds));
    }
}

void Run(const Function<void()>& action, const char* where) {
    const Function<void()> kept = action;  // it may stop its own motion
    if (kept) Guard(where, kept);
}

void Advance(int place, float seconds) {
    MotionState& state = All().states[place];
    // Kept to notice after each call into foreign code whether the motion was stopped meanwhile,
    // since its id is then 0.
    const int id = state.id;
    if (state.HasLostObject()) return FreeState(place);
    state.elapsed += seconds;
    if (state.elapsed < state.delay) return;
    if (!Guard("motion", [&] { state.Begin(); })) return FreeState(place);
    if (!state.reported) {
        state.reported = true;
        Run(state.onStart, "start of a motion");
        if (state.id != id) return;
    }
    // Time beyond the delay isn't lost: with a delay of 0.1, a first step of 0.25 already shows
    // 0.15.
    const float time = state.elapsed - state.delay;
    const bool isComplete = !state.isEndless && time >= state.seconds;
    float shown = state.seconds;
    // Wraps the time of an endless motion: 1.0 in one of 0.4 seconds shows 0.2. An unfinished time
    // stays as it is, and an endless motion of no length stays at its end, as there is nothing to
    // divide by.
    if (!isComplete && state.seconds > 0) shown = std::fmod(time, state.seconds);
    if (!Guard("motion", [&] { Show(state, shown); })) return FreeState(place);
    if (!isComplete || state.id != id) return;
    // Taken out first and run last: the final value is on show and the handle is no longer alive
    // when the action runs.
    const Function<void()> onComplete = std::move(state.onComplete);
    FreeState(place);
    if (onComplete) Guard("end of a motion", onComplete);
}

}  // namespace

Motion Motion::Make(float seconds) {
    Motions& all = All();
    int place;
    if (all.free.empty()) {
        place = static_cast<int>(all.states.size());
        all.states.emplace_back();
    } else {
        place = all.free.back();
        all.free.pop_back();
    }
    MotionState& state = all.states[place];
    // A new id for each use of a place makes handles to its earlier motions ineffective.
    state.id = ++all.lastId;
    // A negative length counts as none; such a motion completes in its first step after the delay.
    state.seconds = std::max(seconds, 0.0f);
    all.order.push_back({place, state.id});
    return Motion(place, state.id);
}

Motion Motion::Make(Object object, Property property, float seconds) {
    object.ToNode();  // an empty one throws here, where the mistake is
    Motion motion = Make(seconds);
    motion.State()->property = property;
    return motion.OwnedBy(object);
}

Motion Motion::Straight(Object object, Property property, const Vector3& to, float seconds) {
    const Motion motion = Make(object, property, seconds);
    motion.State()->to = to;
    return motion;
}

MotionState* Motion::State() const {
    // A default handle has place -1, and the id of an ended motion no longer matches.
    if (m_place < 0 || All().states[m_place].id != m_id) return nullptr;
    return &All().states[m_place];
}

Motion Motion::Move(Object object, const Vector3& to, float seconds) {
    return Straight(object, Property::Position, to, seconds);
}

// Write leaves the other axes of the object as they are, so the zeros that MoveX and its like pass
// for them are never used.
Motion Motion::OneAxis(Motion motion, int axis) {
    for (int i = 0; i < 3; ++i) motion.State()->axes[i] = i == axis;
    return motion;
}

Motion Motion::MoveX(Object object, float to, float seconds) {
    return OneAxis(Move(object, {to, 0, 0}, seconds), 0);
}
Motion Motion::MoveY(Object object, float to, float seconds) {
    return OneAxis(Move(object, {0, to, 0}, seconds), 1);
}

Motion Motion::Path(Object object, const std::vector<Vector3>& points, float seconds, PathKind kind) {
    // With the start put before them, even one point makes the two that OnPath needs.
    if (points.empty()) throw Error("a path without points");
    const Motion motion = Make(object, Property::Position, seconds);
    MotionState& state = *motion.State();
    state.kind = MotionState::Kind::Path;
    state.points.reserve(points.size() + 1);  // where it starts comes before them
    state.points.assign(points.begin(), points.end());
    state.path = kind;
    return motion;
}

Motion Motion::Scale(Object object, const Vector3& to, float seconds) {
    return Straight(object, Property::Scale, to, seconds);
}

Motion Motion::ScaleX(Object object, float to, float seconds) {
    return OneAxis(Scale(object, {to, 0, 0}, seconds), 0);
}
Motion Motion::ScaleY(Object object, float to, float seconds) {
    return OneAxis(Scale(object, {0, to, 0}, seconds), 1);
}

Motion Motion::Rotate(Object object, const Vector3& degrees, float seconds, TurnKind kind) {
    const Motion motion = Straight(object, Property::Rotation, degrees, seconds);
    motion.State()->turn = kind;
    return motion;
}

Motion Motion::Shake(Object object, Property property, float seconds, const Vector3& strength, int vibrato,
                     float randomness) {
    const Motion motion = Make(object, property, seconds);
    MotionState& state = *motion.State();
    state.kind = MotionState::Kind::Swing;
    // Half a second at 10 a second gives 5 swings: four points at strengths 1, 0.8, 0.6 and 0.4,
    // then the way back. Two is the least, one out and one back.
    const int swings = std::clamp(static_cast<int>(vibrato * seconds), 2, 1000);
    float angle = Random::Range(0.0f, 360.0f);
    for (int i = 0; i < swings - 1; ++i) {
        const float part = 1 - static_cast<float>(i) / swings;
        const float side = i % 2 == 0 ? 1.0f : -1.0f;
        state.points.push_back(Vector3{std::cos(ToRadians(angle)), std::sin(ToRadians(angle)), side}.Scaled(strength) *
                               part);
        // Roughly to the opposite side, off by at most the randomness.
        angle += 180 + Random::Range(-randomness, randomness);
    }
    // The zero offset at the end brings the object back to where it started.
    state.points.emplace_back();
    return motion;
}

Motion Motion::Punch(Object object, Property property, float seconds, const Vector3& punch, int vibrato,
                     float elasticity) {
    const Motion motion = Make(object, property, seconds);
    MotionState& state = *motion.State();
    state.kind = MotionState::Kind::Swing;
    const int swings = std::clamp(static_cast<int>(vibrato * seconds), 2, 1000);
    for (int i = 0; i < swings - 1; ++i) {
        const float part = 1 - static_cast<float>(i) / swings;
        // Even swings follow the punch, odd ones go against it, weakened by the elasticity. Five
        // swings at 0.5 give 1, -0.4, 0.6, -0.2 and the closing 0.
        state.points.push_back(punch * (i % 2 == 0 ? part : -part * std::clamp(elasticity, 0.0f, 1.0f)));
    }
    state.points.emplace_back();
    return motion;
}

// The getter isn't called here but in Begin, so the motion starts from the value after the delay.
Motion Motion::Value(Function<float()> get, Function<void(float)> set, float to, float seconds) {
    const Motion motion = Make(seconds);
    MotionState& state = *motion.State();
    state.kind = MotionState::Kind::Number;
    state.getNumber = std::move(get);
    state.setNumber = std::move(set);
    state.to.x = to;
    return motion;
}

Motion Motion::Value(Function<Color()> get, Function<void(const Color&)> set, const Color& to, float seconds) {
    const Motion motion = Make(seconds);
    MotionState& state = *motion.State();
    state.kind = MotionState::Kind::Tint;
    state.getColor = std::move(get);
    state.setColor = std::move(set);
    state.toColor = to;
    return motion;
}

Motion Motion::Together(std::initializer_list<Motion> parts) {
    float seconds = 0;
    // Delays of 0.2 and 0 with lengths of 0.5 and 0.6 give 0.7. It is worked out now, so a delay
    // given to a part later doesn't lengthen the whole.
    for (const Motion& part : parts)
        if (const MotionState* state = part.State()) seconds = std::max(seconds, state->delay + state->seconds);
    const Motion motion = Make(seconds);
    MotionState& state = *motion.State();
    state.kind = MotionState::Kind::Together;
    for (const Motion& part : parts) {
        MotionState* inner = part.State();
        if (inner == nullptr) continue;
        // AdvanceAll passes over parts; only the joining motion shows them.
        inner->isPart = true;
        state.parts.push_back(part.m_place);
        // The whole belongs to the first part's object that exists, and ends when that one is
        // destroyed.
        if (!state.object) {
            state.object = inner->object;
            state.needsObject = inner->needsObject;
        }
    }
    return motion;
}

Motion& Motion::SetDelay(float seconds) {
    if (MotionState* state = State()) state->delay = seconds;
    return *this;
}

Motion& Motion::Repeat() {
    if (MotionState* state = State()) state->isEndless = true;
    return *this;
}

Motion& Motion::SetEase(Curve ease) {
    if (MotionState* state = State()) state->ease = std::move(ease);
    return *this;
}

Motion& Motion::OnStart(Function<void()> action) {
    if (MotionState* state = State()) state->onStart = std::move(action);
    return *this;
}

Motion& Motion::OnComplete(Function<void()> action) {
    if (MotionState* state = State()) state->onComplete = std::move(action);
    return *this;
}

Motion& Motion::OwnedBy(Object object) {
    if (MotionState* state = State()) {
        state->object = object;
        // Tells a motion whose object is gone from one that never had any.
        state->needsObject = true;
    }
    return *this;
}

Motion& Motion::Play() {
    // Nothing is read or shown yet; that is left to AdvanceAll.
    if (MotionState* state = State()) state->playing = true;
    return *this;
}

void Motion::Stop() {
    if (State() != nullptr) FreeState(m_place);
}

bool Motion::IsAlive() const {
    return State() != nullptr;
}
bool Motion::IsEndless() const {
    return State() != nullptr && State()->isEndless;
}

void Motion::AdvanceAll(float seconds) {
    Motions& all = All();
    all.advancing = true;
    // Motions made during this step lie beyond the count and wait for the next one.
    const size_t count = all.order.size();
    for (size_t i = 0; i < count; ++i) {
        // A copy, since an action that makes a motion may move the list in memory.
        const auto [place, id] = all.order[i];
        const MotionState& state = all.states[place];
        if (state.id != id || state.isPart) continue;
        // A motion that nobody ever plays ends with its object all the same.
        if (state.playing)
            Advance(place, seconds);
        else if (state.HasLostObject())
            FreeState(place);
    }
    all.advancing = false;
    CleanUp();
}

// Paused motions and parts count too; ended ones that wait for CleanUp don't.
int Motion::Count() {
    return static_cast<int>(All().states.size() - All().free.size() - All().ended.size());
}

void Motion::StopAll() {
    for (size_t i = 0; i < All().states.size(); ++i) FreeState(static_cast<int>(i));
    // Inside a step AdvanceAll cleans up itself, once it no longer goes through the order and no
    // state is in use.
    if (!All().advancing) CleanUp();
}

}  // namespace engine
