// Stored movements of an object and those below it, and the component that plays them by name.
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/scene/Component.h"
#include "engine/scene/Curve.h"

namespace engine {

enum class ClipWrap { Once, Loop, PingPong, Hold };  // Hold stays at its end and goes on playing

class Clip {
public:
    enum class Property {
        X,
        Y,
        Z,
        ScaleX,
        ScaleY,
        ScaleZ,
        AngleX,
        AngleY,
        AngleZ,
        Red,
        Green,
        Blue,
        Alpha,
        Active,
        Sprite,
        Width,
        Height,
        Fill
    };
    struct Track {
        std::string Path;  // of the object, from the one that plays; empty for that one itself
        Property What = Property::X;
        Curve Values;
        // For sprites: each name from its time on.
        std::vector<std::pair<float, std::string>> Names;
    };

    std::string Name;
    float Length = 0;  // in seconds
    ClipWrap Wrap = ClipWrap::Once;
    std::vector<Track> Tracks;

    // From animations/NAME.xml, read once. None when missing or broken, which is logged once.
    static std::shared_ptr<const Clip> Get(const std::string& name);
    static std::shared_ptr<const Clip> Parse(std::string_view xml, const std::string& file);
};
using ClipPtr = std::shared_ptr<const Clip>;

class ClipPlayer : public Component {
public:
    ClipPtr Default;
    std::vector<ClipPtr> Clips;  // known by their own names
    bool PlayAtStart = true;     // plays the default clip when it starts

    void Add(ClipPtr clip, const std::string& name);  // under that name, in the place of the one it had
    bool Has(std::string_view name) const;

    // Plays from the clip's beginning. An unknown one plays nothing.
    void Play();
    void Play(std::string_view name);
    void Stop();                                     // where it stands; the next play begins at the beginning
    void Rewind();                                   // to the beginning, without stopping
    void Sample(std::string_view name, float time);  // shows the clip at that time
    bool IsPlaying() const { return m_playing != nullptr; }
    bool IsPlaying(std::string_view name) const;

    float Length() const;  // of the default clip, 0 without one
    float Length(std::string_view name) const;
    void SetSpeed(float speed);  // of every clip
    void SetSpeed(std::string_view name, float speed);

    static void Describe(Fields& fields);
    void OnStart() override;
    void OnEnable() override;
    void OnDisable() override;

private:
    friend class ClipRunner;
    struct State {
        std::string name;
        ClipPtr clip;
        float speed = 1;
        std::vector<Object> targets;  // one a track, found at the first play
        bool bound = false;
    };
    State* FindState(std::string_view name);
    const State* FindState(std::string_view name) const;
    void Collect();
    void PlayState(State* state);
    void Show(State& state, float time);
    void Advance(float seconds);

    std::vector<std::unique_ptr<State>> m_states;
    State* m_playing = nullptr;
    float m_time = 0;
    float m_speed = 1;
    bool m_collected = false;
    int m_runIndex = -1;
};

}  // namespace engine
