#include "engine/scene/Motion.h"

#include <deque>

#include "engine/base/Random.h"
#include "engine/base/Recycled.h"
#include "engine/scene/Node.h"

namespace engine {

enum class MotionKind { Straight, Path, Swing, Number, Tint, Together };

struct MotionState {
    int id = 0;
    MotionKind kind = MotionKind::Straight;
    Object object;
    Motion::Property property = Motion::Property::Position;  // of the object
    bool needsObject = false;
    bool isPart = false;  // of a motion that joins several

    float seconds = 0, delay = 0;
    int loops = 1;
    LoopKind loopKind = LoopKind::Restart;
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
    int resolution = 1;

    Function<float()> getNumber;
    Function<void(float)> setNumber;
    Function<Color()> getColor;
    Function<void(const Color&)> setColor;
    Color fromColor, toColor;

    std::pmr::vector<int> parts{RecycledMemory()};
};

namespace {

struct Motions {
    std::deque<MotionState> states;
    std::vector<int> free, ended;
    struct Made {
        int place, id;
    };
    std::vector<Made> order;  // as they were made
    int lastId = 0;
    bool advancing = false;
};

Motions& All() {
    static Motions motions;
    return motions;
}

// Ends a motion. What it holds goes with the end of the step, since one of its own functions may be running.
void Free(int place) {
    MotionState& state = All().states[place];
    if (state.id == 0) return;
    state.id = 0;
    All().ended.push_back(place);
    for (const int part : state.parts) Free(part);
}

void CleanUp() {
    Motions& all = All();
    for (size_t i = 0; i < all.ended.size(); ++i) {
        all.states[all.ended[i]] = {};
        all.free.push_back(all.ended[i]);
    }
    all.ended.clear();
    std::erase_if(all.order, [&](const Motions::Made& made) { return all.states[made.place].id != made.id; });
}

Vector3 Read(const MotionState& state) {
    switch (state.property) {
        case Motion::Property::Position:
            return state.object.LocalPosition();
        case Motion::Property::Scale:
            return state.object.LocalScale();
        case Motion::Property::Rotation:
            return state.object.LocalAngles();
    }
    return {};
}

void Write(const MotionState& state, Vector3 value) {
    const Vector3 old = Read(state);
    if (!state.axes[0]) value.x = old.x;
    if (!state.axes[1]) value.y = old.y;
    if (!state.axes[2]) value.z = old.z;
    switch (state.property) {
        case Motion::Property::Position:
            return state.object.SetLocalPosition(value);
        case Motion::Property::Scale:
            return state.object.SetLocalScale(value);
        case Motion::Property::Rotation:
            return state.object.SetLocalAngles(value);
    }
}

// On a path, `place` counts points: 1.5 lies between the second and the third.
Vector3 OnPath(const MotionState& state, float place) {
    const auto& points = state.points;
    const int last = static_cast<int>(points.size()) - 1;
    const int i = std::clamp(static_cast<int>(place), 0, last - 1);
    const float t = place - i;
    const Vector3 &a = points[i], &b = points[i + 1];
    if (state.path == PathKind::Linear) return Lerp(a, b, t);
    const Vector3 before = i > 0 ? points[i - 1] : a * 2 - b;
    const Vector3 after = i + 2 <= last ? points[i + 2] : b * 2 - a;
    return (a * 2 + (b - before) * t + (before * 2 - a * 5 + b * 4 - after) * (t * t) +
            (a * 3 - before - b * 3 + after) * (t * t * t)) *
           0.5f;
}

void MeasurePath(MotionState& state) {
    const int pieces = state.path == PathKind::Linear ? 1 : std::max(state.resolution, 1);
    state.lengths.reserve((state.points.size() - 1) * pieces + 1);
    state.lengths.assign(1, 0.0f);
    Vector3 last = state.points.front();
    for (size_t i = 1; i <= (state.points.size() - 1) * pieces; ++i) {
        const Vector3 next = OnPath(state, static_cast<float>(i) / pieces);
        state.lengths.push_back(state.lengths.back() + (next - last).Length());
        last = next;
    }
}

Vector3 AlongPath(const MotionState& state, float part) {
    const auto& lengths = state.lengths;
    const float wanted = std::clamp(part, 0.0f, 1.0f) * lengths.back();
    const size_t next = std::clamp<size_t>(std::lower_bound(lengths.begin(), lengths.end(), wanted) - lengths.begin(),
                                           1, lengths.size() - 1);
    const float span = lengths[next] - lengths[next - 1];
    const float within = span > 0 ? (wanted - lengths[next - 1]) / span : 0;
    const float pieces = static_cast<float>(lengths.size() - 1) / (state.points.size() - 1);
    return OnPath(state, (next - 1 + within) / pieces);
}

// From the middle to each of the points in turn, at even times.
Vector3 Swing(const MotionState& state, float part) {
    const float place = std::clamp(part, 0.0f, 1.0f) * state.points.size();
    const size_t i = std::min(static_cast<size_t>(place), state.points.size() - 1);
    const float t = place - i;
    return Lerp(i == 0 ? Vector3() : state.points[i - 1], state.points[i], t * (2 - t));
}

float ShortWay(float from, float to) {
    return from + std::remainder(to - from, 360.0f);
}

// Takes the values that it starts from.
void Begin(MotionState& state) {
    if (state.begun) return;
    state.begun = true;
    switch (state.kind) {
        case MotionKind::Straight:
            state.from = Read(state);
            if (state.property == Motion::Property::Rotation && state.turn == TurnKind::Shortest)
                state.to = {ShortWay(state.from.x, state.to.x), ShortWay(state.from.y, state.to.y),
                            ShortWay(state.from.z, state.to.z)};
            break;
        case MotionKind::Path:
            state.points.insert(state.points.begin(), Read(state));
            MeasurePath(state);
            break;
        case MotionKind::Swing:
            state.from = Read(state);
            break;
        case MotionKind::Number:
            state.from.x = state.getNumber();
            break;
        case MotionKind::Tint:
            state.fromColor = state.getColor();
            break;
        case MotionKind::Together:
            break;
    }
}

// Shows the motion at a time between its start and its end.
void Show(MotionState& state, float time) {
    if (state.kind == MotionKind::Together) {
        for (const int place : state.parts) {
            MotionState& part = All().states[place];
            if (part.needsObject && !part.object) continue;
            if (time < part.delay && !part.begun) continue;
            Begin(part);
            Show(part, std::clamp(time - part.delay, 0.0f, part.seconds));
        }
        return;
    }
    const float part = state.ease.At(state.seconds > 0 ? time / state.seconds : 1);
    switch (state.kind) {
        case MotionKind::Straight:
            Write(state, Lerp(state.from, state.to, part));
            break;
        case MotionKind::Path:
            Write(state, AlongPath(state, part));
            break;
        case MotionKind::Swing:
            Write(state, state.from + Swing(state, part));
            break;
        case MotionKind::Number:
            state.setNumber(Lerp(state.from.x, state.to.x, part));
            break;
        case MotionKind::Tint:
            state.setColor(Lerp(state.fromColor, state.toColor, part));
            break;
        case MotionKind::Together:
            break;
    }
}

void Run(const Function<void()>& action, const char* where) {
    const Function<void()> kept = action;  // it may stop its own motion
    if (kept) Guard(where, kept);
}

void Advance(int place, float seconds) {
    MotionState& state = All().states[place];
    const int id = state.id;
    if (state.needsObject && !state.object) return Free(place);
    state.elapsed += seconds;
    if (state.elapsed < state.delay) return;
    if (!Guard("motion", [&] { Begin(state); })) return Free(place);
    if (!state.reported) {
        state.reported = true;
        Run(state.onStart, "start of a motion");
        if (state.id != id || !state.playing) return;
    }
    const float time = state.elapsed - state.delay;
    const bool complete = state.loops >= 0 && time >= state.seconds * state.loops;
    float rounds = state.seconds > 0 ? time / state.seconds : 1;
    if (complete) rounds = static_cast<float>(state.loops);
    float within = rounds - std::floor(rounds);
    if (complete || state.seconds == 0) within = 1;
    const int round = static_cast<int>(complete ? rounds - 1 : std::floor(rounds));
    if (state.loopKind == LoopKind::BackAndForth && round % 2 == 1) within = 1 - within;
    if (!Guard("motion", [&] { Show(state, within * state.seconds); })) return Free(place);
    if (!complete || state.id != id) return;
    const Function<void()> onComplete = std::move(state.onComplete);
    Free(place);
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
    state.id = ++all.lastId;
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
    if (m_place < 0 || All().states[m_place].id != m_id) return nullptr;
    return &All().states[m_place];
}

Motion Motion::Move(Object object, const Vector3& to, float seconds) {
    return Straight(object, Property::Position, to, seconds);
}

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
Motion Motion::MoveZ(Object object, float to, float seconds) {
    return OneAxis(Move(object, {0, 0, to}, seconds), 2);
}

Motion Motion::Path(Object object, const std::vector<Vector3>& points, float seconds, PathKind kind, int resolution) {
    if (points.empty()) throw Error("a path without points");
    const Motion motion = Make(object, Property::Position, seconds);
    MotionState& state = *motion.State();
    state.kind = MotionKind::Path;
    state.points.reserve(points.size() + 1);  // where it starts comes before them
    state.points.assign(points.begin(), points.end());
    state.path = kind;
    state.resolution = resolution;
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
                     float randomness, bool fadeOut) {
    const Motion motion = Make(object, property, seconds);
    MotionState& state = *motion.State();
    state.kind = MotionKind::Swing;
    const int swings = std::clamp(static_cast<int>(vibrato * seconds), 2, 1000);
    float angle = Random::Range(0.0f, 360.0f);
    for (int i = 0; i < swings - 1; ++i) {
        const float part = fadeOut ? 1 - static_cast<float>(i) / swings : 1;
        const float side = i % 2 == 0 ? 1.0f : -1.0f;
        state.points.push_back(Vector3{std::cos(ToRadians(angle)), std::sin(ToRadians(angle)), side}.Scaled(strength) *
                               part);
        angle += 180 + Random::Range(-randomness, randomness);
    }
    state.points.emplace_back();
    return motion;
}

Motion Motion::Punch(Object object, Property property, float seconds, const Vector3& punch, int vibrato,
                     float elasticity) {
    const Motion motion = Make(object, property, seconds);
    MotionState& state = *motion.State();
    state.kind = MotionKind::Swing;
    const int swings = std::clamp(static_cast<int>(vibrato * seconds), 2, 1000);
    for (int i = 0; i < swings - 1; ++i) {
        const float part = 1 - static_cast<float>(i) / swings;
        state.points.push_back(punch * (i % 2 == 0 ? part : -part * std::clamp(elasticity, 0.0f, 1.0f)));
    }
    state.points.emplace_back();
    return motion;
}

Motion Motion::Value(Function<float()> get, Function<void(float)> set, float to, float seconds) {
    const Motion motion = Make(seconds);
    MotionState& state = *motion.State();
    state.kind = MotionKind::Number;
    state.getNumber = std::move(get);
    state.setNumber = std::move(set);
    state.to.x = to;
    return motion;
}

Motion Motion::Value(Function<Color()> get, Function<void(const Color&)> set, const Color& to, float seconds) {
    const Motion motion = Make(seconds);
    MotionState& state = *motion.State();
    state.kind = MotionKind::Tint;
    state.getColor = std::move(get);
    state.setColor = std::move(set);
    state.toColor = to;
    return motion;
}

Motion Motion::Together(std::initializer_list<Motion> parts) {
    float seconds = 0;
    for (const Motion& part : parts)
        if (const MotionState* state = part.State()) seconds = std::max(seconds, state->delay + state->seconds);
    const Motion motion = Make(seconds);
    MotionState& state = *motion.State();
    state.kind = MotionKind::Together;
    for (const Motion& part : parts) {
        MotionState* inner = part.State();
        if (inner == nullptr) continue;
        inner->isPart = true;
        state.parts.push_back(part.m_place);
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

Motion& Motion::SetLoops(int count, LoopKind kind) {
    if (MotionState* state = State()) {
        state->loops = count == 0 ? 1 : count;
        state->loopKind = kind;
    }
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
        state->needsObject = true;
    }
    return *this;
}

Motion& Motion::Play() {
    if (MotionState* state = State()) state->playing = true;
    return *this;
}

Motion& Motion::Pause() {
    if (MotionState* state = State()) state->playing = false;
    return *this;
}

void Motion::Stop() {
    if (State() != nullptr) Free(m_place);
}

bool Motion::IsAlive() const {
    return State() != nullptr;
}
bool Motion::IsPlaying() const {
    return State() != nullptr && State()->playing;
}
bool Motion::IsEndless() const {
    return State() != nullptr && State()->loops < 0;
}
float Motion::Duration() const {
    return State() == nullptr ? 0 : State()->seconds;
}

void Motion::AdvanceAll(float seconds) {
    Motions& all = All();
    all.advancing = true;
    const size_t count = all.order.size();
    for (size_t i = 0; i < count; ++i) {
        const auto [place, id] = all.order[i];
        const MotionState& state = all.states[place];
        if (state.id != id || state.isPart) continue;
        // One that nobody ever plays ends with its object all the same.
        if (state.playing)
            Advance(place, seconds);
        else if (state.needsObject && !state.object)
            Free(place);
    }
    all.advancing = false;
    CleanUp();
}

int Motion::Count() {
    return static_cast<int>(All().states.size() - All().free.size() - All().ended.size());
}

void Motion::StopAll() {
    for (size_t i = 0; i < All().states.size(); ++i) Free(static_cast<int>(i));
    if (!All().advancing) CleanUp();
}

}  // namespace engine
