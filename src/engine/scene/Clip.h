// Stored movements of an object and those below it, and the component that plays them by name.
//
//     <clip length="0.5" wrap="Loop">
//         <track property="Scale" keys="0 1; 0.25 1.2; 0.5 1"/>
//         <track object="Glow" property="Alpha" keys="0 0; 0.5 1"/>
//         <track object="Face" property="Sprite" names="0 Eye1; 0.3 Eye2"/>
//     </clip>
#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/scene/Component.h"
#include "engine/scene/Curve.h"
#include "engine/scene/Widget.h"

namespace engine {

enum class ClipWrap { Once, Loop, PingPong, Hold };  // Hold stays at its end and goes on playing

class Clip {
public:
    enum class Property {
        X,
        Y,
        Z,
        Scale,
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
        Curve Values;  // active where at least 0.5
        // For sprites: each name from its time on.
        std::vector<std::pair<float, std::string>> Names;
    };

    std::string Name;
    float Length = 0;  // in seconds
    ClipWrap Wrap = ClipWrap::Once;
    std::vector<Track> Tracks;

    // From animations/NAME.xml beside the folder of the templates, read once. None when missing or broken, which is
    // logged once.
    static std::shared_ptr<const Clip> Get(const std::string& name);
    // Throws an Error with file and line. The clip is named in the text, or else like the file.
    static std::shared_ptr<const Clip> Parse(std::string_view xml, const std::string& file);
};
using ClipPtr = std::shared_ptr<const Clip>;

class ClipPlayer : public Component {
public:
    ClipPtr Default;
    std::vector<ClipPtr> Clips;  // known by their own names
    bool PlayAtStart = true;     // the default clip, when the component starts

    void Add(ClipPtr clip, const std::string& name);  // under that name, in the place of the one it had
    bool Has(std::string_view name) const;

    // Plays from the clip's beginning. An unknown one plays nothing.
    void Play();
    void Play(std::string_view name);
    void Stop();                                     // where it stands; the next play begins at the beginning
    void Rewind();                                   // to the beginning, without stopping
    void Sample(std::string_view name, float time);  // shows the clip at that time
    bool IsPlaying() const { return m_playing != nullptr; }
    bool IsPlaying(std::string_view name) const { return IsPlaying() && m_playing->name == name; }

    float Length() const;  // of the default clip, 0 without one
    float Length(std::string_view name) const;
    void SetSpeed(float speed);  // of every clip; 1 plays it as it is
    void SetSpeed(std::string_view name, float speed);

    static void Describe(Fields& fields);
    void OnStart() override;
    void OnEnable() override { Running().Add(*this); }
    void OnDisable() override { Running().Remove(*this); }

    // Advances all that run, or those below an object; the scene's steps call it.
    static void AdvanceAll(float seconds, Object below = {});

private:
    struct Target {
        Object object;
        Ref<Widget> widget;
    };
    struct State {
        std::string name;
        ClipPtr clip;
        float speed = 1;
        std::vector<Target> targets;  // one a track, found when it is first shown
    };
    static RunningList<ClipPlayer>& Running() { return RunningOf<ClipPlayer>(); }
    State* Find(std::string_view name);
    // Makes states of the clips that came with the template.
    void Collect() const;
    void Show(State& state, float time);
    void Advance(float seconds);

    mutable std::vector<std::unique_ptr<State>> m_states;
    mutable bool m_collected = false;
    State* m_playing = nullptr;
    float m_time = 0;
    float m_speed = 1;  // of clips that are still to come
};

}  // namespace engine
