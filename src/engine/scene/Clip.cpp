#include "engine/scene/Clip.h"

#include <unordered_map>

#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/scene/RecordFile.h"
#include "engine/scene/Sprite.h"
#include "engine/scene/Templates.h"

namespace engine {

namespace {

// What a clip file gives for a track, before it is taken apart.
struct TrackText {
    std::string object, names;
    Clip::Property property = Clip::Property::X;
    Curve keys = Curve::Constant(0);

    static void Describe(Fields& fields) {
        fields.Add("object", &TrackText::object)
            .Add("property", &TrackText::property,
                 {"X", "Y", "Z", "Scale", "ScaleX", "ScaleY", "ScaleZ", "AngleX", "AngleY", "AngleZ", "Red", "Green",
                  "Blue", "Alpha", "Active", "Sprite", "Width", "Height", "Fill"})
            .Add("keys", &TrackText::keys)
            .Add("names", &TrackText::names);
    }
};

struct ClipText {
    std::string name;
    float length = 0;
    ClipWrap wrap = ClipWrap::Once;
    std::vector<TrackText> tracks;

    static void Describe(Fields& fields) {
        fields.Add("name", &ClipText::name)
            .Add("length", &ClipText::length)
            .Add("wrap", &ClipText::wrap, {"Once", "Loop", "PingPong", "Hold"})
            .Add("track", &ClipText::tracks);
    }
};

// "0 Eye1; 0.3 Eye2"
std::vector<std::pair<float, std::string>> ToNames(std::string_view text) {
    std::vector<std::pair<float, std::string>> names;
    while (!text.empty()) {
        std::istringstream item{std::string(TakePart(text, ';'))};
        float time;
        std::string name;
        if (!(item >> time >> name)) throw Error("not a time and a name: \"" + item.str() + "\"");
        names.emplace_back(time, name);
    }
    return names;
}

void SetChannel(Widget* widget, float Color::*channel, float value) {
    if (widget == nullptr) return;
    Color color = widget->GetColor();
    color.*channel = value;
    widget->SetColor(color);
}

// `widget` is the object's, or null.
void Apply(Clip::Property property, Object object, Widget* widget, float value) {
    using Property = Clip::Property;
    switch (property) {
        case Property::X:
            return object.SetLocalX(value);
        case Property::Y:
            return object.SetLocalY(value);
        case Property::Z:
            return object.SetLocalZ(value);
        case Property::Scale:
            return object.SetLocalScale(value);
        case Property::ScaleX:
            return object.SetLocalScaleX(value);
        case Property::ScaleY:
            return object.SetLocalScaleY(value);
        case Property::ScaleZ:
            return object.SetLocalScaleZ(value);
        case Property::AngleX:
            return object.SetLocalAngleX(value);
        case Property::AngleY:
            return object.SetLocalAngleY(value);
        case Property::AngleZ:
            return object.SetLocalAngleZ(value);
        case Property::Red:
            return SetChannel(widget, &Color::r, value);
        case Property::Green:
            return SetChannel(widget, &Color::g, value);
        case Property::Blue:
            return SetChannel(widget, &Color::b, value);
        case Property::Alpha:
            return widget != nullptr ? widget->SetAlpha(value) : SetAlphaOf(object, value);
        case Property::Active:
            return object.SetActive(value >= 0.5f);
        case Property::Sprite:
            return;  // has names in place of values
        case Property::Width:
            if (widget != nullptr) widget->SetWidth(value);
            return;
        case Property::Height:
            if (widget != nullptr) widget->SetHeight(value);
            return;
        case Property::Fill:
            if (auto* sprite = dynamic_cast<BasicSprite*>(widget)) sprite->FillAmount = value;
            return;
    }
}

}  // namespace

ClipPtr Clip::Parse(std::string_view xml, const std::string& file) {
    ClipText text = ParseRecord<ClipText>(xml, file, "clip");
    auto clip = std::make_shared<Clip>();
    clip->Name = text.name.empty() ? std::filesystem::path(file).stem().string() : text.name;
    clip->Wrap = text.wrap;
    for (TrackText& track : text.tracks) {
        clip->Tracks.push_back({track.object, track.property, std::move(track.keys), ToNames(track.names)});
        const Track& made = clip->Tracks.back();
        clip->Length = std::max({clip->Length, made.Values.Length(), made.Names.empty() ? 0 : made.Names.back().first});
    }
    if (text.length > 0) clip->Length = text.length;
    return clip;
}

ClipPtr Clip::Get(const std::string& name) {
    static std::unordered_map<std::string, ClipPtr> clips;
    const std::filesystem::path file = Templates::Folder().parent_path() / "animations" / (name + ".xml");
    const auto [place, isNew] = clips.try_emplace(file.string());
    if (isNew)
        Guard("clip " + name, [&, place = place] { place->second = Parse(Files::ReadExisting(file), file.string()); });
    return place->second;
}

void ClipPlayer::AdvanceAll(float seconds, Object below) {
    Running().Each([&](ClipPlayer& player) {
        if (!below || player.Owner().IsBelow(below)) Guard("clip", [&] { player.Advance(seconds); });
    });
}

void ClipPlayer::Collect() const {
    if (m_collected) return;
    m_collected = true;
    const auto add = [&](const ClipPtr& clip) {
        const auto same = [&](const auto& state) { return state->name == clip->Name; };
        if (clip && std::none_of(m_states.begin(), m_states.end(), same))
            m_states.push_back(std::make_unique<State>(State{clip->Name, clip, m_speed, {}}));
    };
    for (const ClipPtr& clip : Clips) add(clip);
    add(Default);
}

ClipPlayer::State* ClipPlayer::Find(std::string_view name) {
    Collect();
    for (const auto& state : m_states)
        if (state->name == name) return state.get();
    return nullptr;
}

void ClipPlayer::Add(ClipPtr clip, const std::string& name) {
    if (!clip) return;
    State* state = Find(name);
    if (state == nullptr) {
        m_states.push_back(std::make_unique<State>());
        state = m_states.back().get();
        state->speed = m_speed;
    }
    state->name = name;
    state->clip = std::move(clip);
    state->targets.clear();
}

bool ClipPlayer::Has(std::string_view name) const {
    return const_cast<ClipPlayer*>(this)->Find(name) != nullptr;
}

void ClipPlayer::Play() {
    if (Default) Play(Default->Name);
}

void ClipPlayer::Play(std::string_view name) {
    State* state = Find(name);
    if (state == nullptr) return;
    m_playing = state;
    m_time = 0;
}

void ClipPlayer::Stop() {
    m_playing = nullptr;
}

void ClipPlayer::Rewind() {
    m_time = 0;
    if (m_playing != nullptr) Show(*m_playing, 0);
}

void ClipPlayer::Sample(std::string_view name, float time) {
    if (State* state = Find(name)) Show(*state, time);
}

float ClipPlayer::Length() const {
    return Default ? Default->Length : 0;
}

float ClipPlayer::Length(std::string_view name) const {
    const State* state = const_cast<ClipPlayer*>(this)->Find(name);
    return state == nullptr ? 0 : state->clip->Length;
}

void ClipPlayer::SetSpeed(float speed) {
    m_speed = speed;
    for (const auto& state : m_states) state->speed = speed;
}

void ClipPlayer::SetSpeed(std::string_view name, float speed) {
    if (State* state = Find(name)) state->speed = speed;
}

void ClipPlayer::OnStart() {
    if (PlayAtStart && !IsPlaying()) Play();
}

void ClipPlayer::Advance(float seconds) {
    if (m_playing == nullptr) return;
    State& state = *m_playing;
    const Clip& clip = *state.clip;
    // The first step shows the beginning.
    const float time = m_time;
    m_time += seconds * state.speed;
    if (clip.Length <= 0 || clip.Wrap == ClipWrap::Once || clip.Wrap == ClipWrap::Hold) {
        if (time >= clip.Length && clip.Wrap != ClipWrap::Hold) m_playing = nullptr;
        Show(state, std::min(time, clip.Length));
    } else if (clip.Wrap == ClipWrap::Loop) {
        Show(state, std::fmod(time, clip.Length));
    } else {
        const float there = std::fmod(time, 2 * clip.Length);
        Show(state, there <= clip.Length ? there : 2 * clip.Length - there);
    }
}

void ClipPlayer::Show(State& state, float time) {
    const ClipPtr clip = state.clip;
    if (state.targets.size() != clip->Tracks.size()) {
        state.targets.clear();
        for (const Clip::Track& track : clip->Tracks) {
            const Object object = track.Path.empty() ? Owner() : Owner().Child(track.Path);
            if (!object)
                Log::ErrorOnce("clip " + clip->Name + ": no object " + track.Path + " below " + Owner().Name());
            state.targets.push_back({object, object ? object.Get<Widget>() : Ref<Widget>()});
        }
    }
    // What a track switches on or off may change the targets.
    for (size_t i = 0; i < clip->Tracks.size() && i < state.targets.size(); ++i) {
        const Clip::Track& track = clip->Tracks[i];
        const Target target = state.targets[i];
        if (!target.object) continue;
        if (track.What != Clip::Property::Sprite) {
            Apply(track.What, target.object, target.widget.TryGet(), track.Values.At(time));
            continue;
        }
        auto* sprite = dynamic_cast<Sprite*>(target.widget.TryGet());
        for (size_t name = track.Names.size(); sprite != nullptr && name-- > 0;) {
            if (track.Names[name].first > time) continue;
            sprite->SetSprite(track.Names[name].second);
            break;
        }
    }
}

void ClipPlayer::Describe(Fields& fields) {
    fields.Add("default", &ClipPlayer::Default)
        .Add("clips", &ClipPlayer::Clips)
        .Add("playAtStart", &ClipPlayer::PlayAtStart);
}

}  // namespace engine
